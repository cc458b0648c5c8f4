#include "app/views/arena/ArenaRulePanel.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/views/common/Item.h"
#include "vz/RichText.h"

namespace arena {

using vz::Size;
using vz::Vec2;

namespace {

constexpr Size WINDOW{720, 576}, PAGE{520, 480};

enum Text : int64_t {
    TEXT_TITLE = 1207,
    TEXT_TEXT = 1255,
    TEXT_RULES = 1290,
    TEXT_RANK = 1396,
    TEXT_DAILY = 1398,
    TEXT_ALL_RANKS = 1399,
};

}

ArenaRulePanel::ArenaRulePanel(ArenaModel& model) : LayerDialog(text(TEXT_TITLE), WINDOW), model_(model) {}

void ArenaRulePanel::build()
{
    LayerDialog::build();
    kit::card(*bg, {.at = {WINDOW.w - 22, 24}, .anchor = {1, 0}}, {PAGE.w + 16, PAGE.h + 16});
    kit::column(*bg, {.at = {18, 24}, .anchor = {0, 0}}, {144, PAGE.h}, {text(TEXT_RULES), text(WORD_PRIZES)},
                [this](int tab) {
                    if (page_)
                        page_->remove();
                    tab == 0 ? showRules() : showPrizes();
                });
}

void ArenaRulePanel::addPrizes(Node& on, Vec2 at, const Prizes& prizes)
{
    constexpr float ITEM = 58;
    for (auto& prize : prizes) {
        on.add({.at = at + Vec2{ITEM / 2, 0}}, itemOf(prize, ITEM));
        at.x += ITEM + 10;
    }
}

void ArenaRulePanel::showRules()
{
    auto view = bg->add<vz::ScrollView>({.at = {WINDOW.w - 30, 32}, .anchor = {1, 0}, .z = 1}, PAGE);
    page_ = view;
    auto& player = model_.getPalyerInfo();
    auto rules = vz::make<vz::RichText>(PAGE.w - 40, style::PAPER.sized(19));
    rules->setText(text(TEXT_TEXT));
    constexpr float HEAD = 176;
    float height = std::max(PAGE.h, HEAD + rules->size.h + 20);
    view->setContentSize({PAGE.w, height});
    auto& on = *view->content();
    auto line = [&](float under, const std::string& words) {
        kit::label(on, {.at = {20, height - under}, .anchor = {0, .5f}}, words, style::PAPER.sized(20));
    };
    line(26, text(TEXT_RANK, {player.rank()}));
    line(56, text(WORD_BEST_RANK) + std::to_string(player.snapshot_rank()));
    line(86, text(TEXT_DAILY) + "：");
    addPrizes(on, {20, height - 130}, ArenaModel::getDailyAwardsByRank(player.rank()));
    on.add({.at = {20, height - HEAD}, .anchor = {0, 1}}, rules);
}

void ArenaRulePanel::showPrizes()
{
    constexpr float HEAD = 50, ROW = 92;
    auto view = bg->add<vz::ScrollView>({.at = {WINDOW.w - 30, 32}, .anchor = {1, 0}, .z = 1}, PAGE);
    page_ = view;
    auto ranges = ArenaModel::getDayAwards(); // each range of ranks as [its last rank, the prizes' drop]
    float height = std::max(PAGE.h, HEAD + ROW * static_cast<float>(ranges.size()));
    view->setContentSize({PAGE.w, height});
    auto& on = *view->content();
    kit::label(on, {.at = {PAGE.w / 2, height - 24}}, text(TEXT_ALL_RANKS), style::PAPER.sized(22));
    float y = height - HEAD - ROW / 2;
    for (auto& range : ranges) {
        auto lastRank = static_cast<int64_t>(range[0]);
        kit::row(on, {.at = {PAGE.w / 2, y}}, {PAGE.w - 12, ROW - 8});
        kit::label(on, {.at = {26, y}, .anchor = {0, .5f}}, ArenaModel::getRuleTitleStrByRank(lastRank),
                   style::PAPER.sized(19));
        addPrizes(on, {230, y}, ArenaModel::getDailyAwardsByRank(lastRank));
        y -= ROW;
    }
}

}
