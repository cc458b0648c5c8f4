/*
 * Shows a list of fights from one reply of the server, or a short text if there are none. The
 * dialog loads nothing itself: it keeps its own copy of the reply, builds a row for each fight,
 * and hands the chosen fight to the callback it was given, which takes care of the playback.
 */
#include "app/views/teams/TeamLog.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/views/common/listWithPlaceholders.h"
#include "app/views/teams/texts.h"
#include "table/stages.pb.h"
#include "vz/Date.h"
#include "vz/GridView.h"

namespace teams {

using vz::Size;

TeamLog::TeamLog(const msg::TeamLogRes& log, Watch watch)
    : LayerDialog(text(TEXT_LOG), {700, 470}), log_(log), watch_(std::move(watch))
{}

// The list's width of 648 less a margin of 10 on both sides.
constexpr Size ROW{628, 78};

void TeamLog::build()
{
    LayerDialog::build();
    if (log_.logs().empty()) {
        kit::label(*bg, {.at = bg->center()}, text(TEXT_NO_LOG), style::LABEL.sized(21));
        return;
    }
    vz::GridOptions options{.view = {648, 390}, .cell = ROW, .gap = {0, 6}, .margin = {4, 10, 4, 10}};
    auto list =
        listWithPlaceholders<msg::TeamLogRow>(*bg, {.at = {bg->size.w / 2, 30}, .anchor = {.5f, 0}}, options,
                                              [this](const msg::TeamLogRow& fight, int) { return rowOf(fight); });
    fitHeightToRows(*list, log_.logs_size());
    list->fill(log_.logs());
}

// A stage that is missing from the configuration leaves the title empty, but the row still appears
// with its result, date and names.
vz::Ptr<vz::Node> TeamLog::rowOf(const msg::TeamLogRow& fight)
{
    auto cell = vz::make<Node>(ROW);
    constexpr auto GREYED = kit::Row::Done;
    auto row = kit::row(*cell, {.at = cell->center()}, ROW, fight.win() ? kit::Row::Plain : GREYED);
    auto stage = app.configUtils->getTeamStageInfo(fight.stage_entry());
    auto title = kit::label(*row, {.at = {22, 50}, .anchor = {0, .5f}}, stage ? text(stage->name()) : "",
                            style::PAPER.sized(21));
    // Follows the title at a distance of 10: a title 100 wide ends at 122, and the tag begins at
    // 132.
    kit::tag(*row, {.at = {32 + title->size.w, 52}, .anchor = {0, .5f}}, text(fight.win() ? TEXT_WON : TEXT_LOST),
             fight.win() ? "green" : "red");
    auto when = vz::dateText("%m-%d %H:%M", vz::localDate(fight.created()));
    // Long names shrink to a width of 500, so the line ends at 522 at the latest, before the
    // button that begins at 551.
    kit::label(*row, {.at = {22, 23}, .anchor = {0, .5f}}, fmt::format("{}　{}", when, fmt::join(fight.names(), "、")),
               style::PAPER.sized(17).colored(style::INK_LABEL))
        ->shrinkTo(500, 11);
    auto again = row->add<vz::Button>({.at = {ROW.w - 48, ROW.h / 2}},
                                      vz::Button::Options{.picture = "ui/func_replay", .size = {58, 58}});
    // Captures a copy of the fight, so that the tap doesn't depend on the reference passed to this
    // method.
    again->onClick = [this, fight] { watch_(fight); };
    return cell;
}

}
