#include "app/views/ladder/LadderLeftScrollPanel.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/views/common/heads.h"
#include "app/views/common/listWithPlaceholders.h"
#include "vz/GridView.h"

namespace ladder {

using vz::Size;

namespace {

constexpr Size WINDOW{800, 540}, ROW{590, 84};

enum Text : int64_t { TEXT_BEST = 990171, TEXT_OWN = 990172 };

}

/// A row for one fight, with both fighters or only the opponent.
vz::Ptr<vz::Node> battleRow(const msg::RealtimeProgress& battle, Size size, Shown shown)
{
    bool isOfBoth = shown == Shown::BothFighters;
    auto row = vz::make<vz::Node>(size);
    row->anchor = {.5f, .5f};
    kit::row(*row, {.at = row->center()}, size, battle.is_win() ? kit::Row::Mine : kit::Row::Plain);
    float middle = size.h / 2, head = size.h - 16;
    enum { PLAYER, OPPONENT };
    enum { NAME_ON_LEFT = -1, NAME_ON_RIGHT = 1 };
    auto showFighter = [&](int index, float x, int nameSide) {
        if (index >= battle.fighters_size())
            return;
        auto& who = battle.fighters(index);
        row->add({.at = {x, middle}},
                 vz::make<PlayerHeadIcon>(PlayerHeadIcon::Data{who.avatar(), who.frame(), who.level()}, head));
        float nameX = x + static_cast<float>(nameSide) * (head / 2 + 10);
        kit::label(*row, {.at = {nameX, middle}, .anchor = {nameSide == NAME_ON_RIGHT ? 0.f : 1.f, .5f}}, who.name(),
                   style::PAPER.sized(18))
            ->shrinkTo(isOfBoth ? 130 : size.w - head - 104, 11);
    };
    auto result =
        row->add<vz::Sprite>({}, battle.is_win() ? "image/arenaView/arenaWinImg" : "image/arenaView/arenaLoseImg");
    result->size = {84, 44};
    kit::label(*result, {.at = {42, 18}}, text(battle.is_win() ? WORD_VICTORIES : WORD_DEFEATS),
               style::TITLE.sized(19));
    if (isOfBoth) {
        showFighter(PLAYER, 46, NAME_ON_RIGHT);
        showFighter(OPPONENT, size.w - 46, NAME_ON_LEFT);
        result->position = row->center();
    } else {
        showFighter(OPPONENT, 36, NAME_ON_RIGHT);
        result->position = {size.w - 40, middle};
        result->scale = {.78f, .78f};
    }
    return row;
}

LadderLeftScrollPanel::LadderLeftScrollPanel(LadderModel& model)
    : LayerDialog(text(WORD_REPORTS), WINDOW), model_(model)
{}

void LadderLeftScrollPanel::build()
{
    LayerDialog::build();
    listen(app.events, LADDER_FIGHT_RECORD_UPDATE, &LadderLeftScrollPanel::show);
    kit::column(
        *bg, {.at = {18, 26}, .anchor = {0, 0}}, {150, WINDOW.h - 90}, {text(TEXT_OWN), text(TEXT_BEST)},
        [this](int tab) { model_.realtimeProgressReq(tab == 0 ? LadderModel::Own : LadderModel::HighestGrade); });
}

void LadderLeftScrollPanel::show(const msg::RealtimeProgressRes& reply)
{
    if (list_)
        list_->remove();
    vz::Place at{.at = {WINDOW.w - 22, 26}, .anchor = {1, 0}};
    if (reply.progs().empty()) {
        list_ =
            kit::label(*bg, {.at = {WINDOW.w / 2 + 80, WINDOW.h / 2}}, text(WORD_NOBODY_YET), style::LABEL.sized(22));
        return;
    }
    std::vector<msg::RealtimeProgress> newest(reply.progs().rbegin(), reply.progs().rend());
    auto list = listWithPlaceholders<msg::RealtimeProgress>(
        *bg, at, vz::GridOptions{.view = {ROW.w, WINDOW.h - 90}, .cell = ROW, .gap = {0, 6}},
        [](auto& battle, int) { return battleRow(battle, ROW, Shown::BothFighters); });
    list->fill(newest);
    list_ = list;
}

}
