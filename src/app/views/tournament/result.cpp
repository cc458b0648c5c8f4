#include "app/manager/colors.h"
#include "app/views/result/NewBattleResultPanel.h"

using result::NewBattleResultPanel;

/// The points of both sides, before and now.
static void showPoints(NewBattleResultPanel& panel)
{
    constexpr int64_t TEXT_MATCH_POINTS = 2623;
    float middle = panel.content().center().x;
    auto side = [&](const char* name, const char* base, const char* add, float x) {
        auto column = panel.staged(panel.content().add<vz::Node>({.at = {middle + x, 350}}));
        kit::label(*column, {.at = {0, 34}}, panel.shownText(name), style::LABEL.sized(22))->shrinkTo(210, 12);
        kit::label(*column, {.at = {0, -14}}, std::to_string(panel.shown(base) + panel.shown(add)),
                   style::TITLE.sized(36).colored(colors::GOLD));
    };
    panel.caption(TEXT_MATCH_POINTS, 430);
    side("attackName", "attackBaseNum", "attackAddNum", -125);
    panel.staged(
        kit::label(panel.content(), {.at = {middle, 350}}, "VS", style::TITLE.sized(26).colored(colors::GOLD)));
    side("defendName", "defendBaseNum", "defendAddNum", 125);
}

static const result::Page page{FIGHT_TYPE_MATCH, showPoints, result::Page::WonOrLost};
