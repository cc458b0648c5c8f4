/*
 * Shows reports of ladder battles, the player's own or those of the highest grade. A tab sends a
 * request through the model; the reply arrives as LADDER_FIGHT_RECORD_UPDATE, and show puts a new
 * list in place of the old. battleRow makes the rows, and also has a narrower form with just the
 * opponent.
 */
#include "app/views/ladder/LadderLeftScrollPanel.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/views/common/heads.h"
#include "app/views/common/lines.h"
#include "app/views/common/listWithPlaceholders.h"
#include "vz/GridView.h"

namespace ladder {

using vz::Size;

namespace {

constexpr Size WINDOW{800, 540}, ROW{590, 84};

enum Text : int64_t { TEXT_BEST = 990171, TEXT_OWN = 990172 };

}

static constexpr float MARGIN = 16; // above and below a head, together

// x is the centre of the head. In a row 84 high the head measures 68, and the name begins 68 / 2 +
// 10 = 44 away from x. A name on the left is anchored at its right end, so it grows away from the
// head, too.
static void showFighter(vz::Node& row, const msg::RealtimeFighter& who, float x, bool isNameOnRight, float nameWidth)
{
    float middle = row.size.h / 2, head = row.size.h - MARGIN, toName = head / 2 + 10;
    row.add({.at = {x, middle}},
            vz::make<PlayerHeadIcon>(PlayerHeadIcon::Data{who.avatar(), who.frame(), who.level()}, head));
    auto name = kit::label(
        row, {.at = {isNameOnRight ? x + toName : x - toName, middle}, .anchor = {isNameOnRight ? 0.f : 1.f, .5f}},
        who.name(), style::PAPER.sized(18));
    fitName(*name, nameWidth, 11);
}

/// Adds "victory" or "defeat" on a ribbon. The caller places it.
static vz::Node* addResult(vz::Node& row, bool isWin)
{
    auto result = row.add<vz::Sprite>({}, isWin ? "image/arenaView/arenaWinImg" : "image/arenaView/arenaLoseImg");
    result->size = {84, 44};
    kit::label(*result, {.at = {42, 18}}, text(isWin ? WORD_VICTORIES : WORD_DEFEATS), style::TITLE.sized(19));
    return result;
}

// fighters holds the player first and the opponent second. Either may be absent, so the size is
// checked before each access; the result is shown regardless.
vz::Ptr<vz::Node> battleRow(const msg::RealtimeProgress& battle, Size size, Shown shown)
{
    enum { PLAYER, OPPONENT };
    auto row = vz::make<vz::Node>(size);
    row->anchor = {.5f, .5f};
    kit::row(*row, {.at = row->center()}, size, battle.is_win() ? kit::Row::Gold : kit::Row::Plain);
    auto result = addResult(*row, battle.is_win());
    bool hasPlayer = battle.fighters_size() > PLAYER, hasOpponent = battle.fighters_size() > OPPONENT;
    if (shown == Shown::BothFighters) {
        constexpr float NAME = 132; // twelve letters at the smallest size
        if (hasPlayer)
            showFighter(*row, battle.fighters(PLAYER), 46, /*isNameOnRight=*/true, NAME);
        if (hasOpponent)
            showFighter(*row, battle.fighters(OPPONENT), size.w - 46, /*isNameOnRight=*/false, NAME);
        result->position = row->center();
    } else {
        // In a row of 300 by 64 the head is 48 and the name gets 148: it runs from 70 to 218, and
        // the ribbon, scaled to about 66, begins near 227. In rows lower than about 46 the two
        // could overlap.
        float head = size.h - MARGIN, nameWidth = size.w - head - 104; // what head and result leave
        if (hasOpponent)
            showFighter(*row, battle.fighters(OPPONENT), 36, /*isNameOnRight=*/true, nameWidth);
        result->position = {size.w - 40, size.h / 2};
        result->scale = {.78f, .78f};
    }
    return row;
}

// The model is held by reference, so it must outlive the panel.
LadderLeftScrollPanel::LadderLeftScrollPanel(LadderModel& model)
    : LayerDialog(text(WORD_REPORTS), WINDOW), model_(model)
{}

void LadderLeftScrollPanel::build()
{
    LayerDialog::build();
    // Precedes the tabs, so that no reply to their requests is missed.
    listen(app.events, LADDER_FIGHT_RECORD_UPDATE, &LadderLeftScrollPanel::show);
    // The order of the texts fixes what tab means: 0 is the player's own battles.
    kit::column(
        *bg, {.at = {18, 26}, .anchor = {0, 0}}, {150, WINDOW.h - 90}, {text(TEXT_OWN), text(TEXT_BEST)},
        [this](int tab) { model_.realtimeProgressReq(tab == 0 ? LadderModel::Own : LadderModel::HighestGrade); });
}

void LadderLeftScrollPanel::show(const msg::RealtimeProgressRes& reply)
{
    // list_ is either a grid or the label for an empty reply; whichever it is goes before the next
    // is added.
    if (list_)
        list_->remove();
    vz::Place at{.at = {WINDOW.w - 22, 26}, .anchor = {1, 0}};
    if (reply.progs().empty()) {
        list_ =
            kit::label(*bg, {.at = {WINDOW.w / 2 + 80, WINDOW.h / 2}}, text(WORD_NOBODY_YET), style::LABEL.sized(22));
        return;
    }
    // Turns the reply round, so that its last battle is at the top: A, B, C becomes C, B, A.
    std::vector<msg::RealtimeProgress> newest(reply.progs().rbegin(), reply.progs().rend());
    auto list = listWithPlaceholders<msg::RealtimeProgress>(
        *bg, at, vz::GridOptions{.view = {ROW.w, WINDOW.h - 90}, .cell = ROW, .gap = {0, 6}},
        [](auto& battle, int) { return battleRow(battle, ROW, Shown::BothFighters); });
    list->fill(newest);
    list_ = list;
}

}
