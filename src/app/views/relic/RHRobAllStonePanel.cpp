/*
 * Offers three ways to explore, with the cost of one attempt above and the choice to drink tea
 * below. It starts nothing while it is open: a tap stores a call of `begin_` with the chosen run
 * and the state of the check, then closes the panel.
 */
#include "app/views/relic/RHRobAllStonePanel.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"

namespace relic {

namespace {

enum Text : int64_t {
    TEXT_ONCE = 9504407,
    TEXT_FIVE,
    TEXT_UNTIL_WHOLE,
    TEXT_DRINKS,
    TEXT_EACH_COSTS = 9504433,
};

constexpr vz::Color PALE{0xb9c8ff};

}

RHRobAllStonePanel::RHRobAllStonePanel(Begin begin)
    : LayerDialog(text(WORD_RELIC_EXPLORE), {460, 420}), begin_(std::move(begin))
{}

void RHRobAllStonePanel::build()
{
    LayerDialog::build();
    auto cost = kit::label(*bg, {.at = {210, 356}}, text(TEXT_EACH_COSTS), style::LABEL.sized(19).colored(PALE));
    // Starts from half the width of the text, so the price follows it in any language: a text 200
    // wide puts it at 210 + 100 + 34 = 344.
    kit::price(*bg, {.at = {210 + cost->size.w / 2 + 34, 356}}, "ui/res_vitality",
               std::to_string(RobHolyEquipModel::costOfAttempt()), style::LABEL.sized(20),
               {ITEM_VITALITY_ENTRY, RobHolyEquipModel::costOfAttempt()});
    struct
    {
        int64_t words;
        RHRecordPanel::Run run;
    } ways[] = {{TEXT_ONCE, RHRecordPanel::ONCE},
                {TEXT_FIVE, RHRecordPanel::FIVE},
                {TEXT_UNTIL_WHOLE, RHRecordPanel::UNTIL_WHOLE}};
    // The buttons stand at 296, 218 and 140. One more step would reach 62, where the check is, so
    // a fourth way needs a new layout.
    float y = 296;
    for (auto [words, run] : ways) {
        kit::button(
            *bg, {.at = {230, y}}, text(words),
            run == RHRecordPanel::UNTIL_WHOLE ? kit::ButtonKind::Yellow : kit::ButtonKind::Blue,
            [this, run] { // begins once this panel has made room for the next
                // Has to be set before `close`. The values are copied at the tap, so the call does
                // not reach into a panel that has closed.
                setClosedCall([begin = begin_, run, usesPellets = usesPellets_] { begin(run, usesPellets); });
                close();
            },
            320);
        y -= 78;
    }
    kit::check( // the pellets are tea, which restores vitality
        *bg, {.at = {70, 62}}, text(TEXT_DRINKS), usesPellets_,
        [this](bool usesPellets) { usesPellets_ = usesPellets; }, style::LABEL.sized(18));
}

}
