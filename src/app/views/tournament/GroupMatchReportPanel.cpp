/*
 * Shows the report of one match: both players with their totals at the top, and below them a row
 * for each fight with the teams' heroes. The panel keeps its own report and adds up the totals
 * from the fights, but takes the winner from the report. Watching is left to the caller, whose
 * play_ gets the chosen fight.
 */
#include "app/views/tournament/GroupMatchReportPanel.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"

namespace tournament {

namespace {

enum Text : int64_t { TEXT_PLAY = 9506070, TEXT_DECIDING };

/// The text for the teams that fight: both players' first ones, their second ones, or the winners of these two fights.
int64_t nameOf(msg::MatchReport::Fight::Teams teams)
{
    if (teams == msg::MatchReport::Fight::A)
        return WORD_MATCH_TEAM_A;
    if (teams == msg::MatchReport::Fight::B)
        return WORD_MATCH_TEAM_B;
    return TEXT_DECIDING;
}

}

// The base class is initialised first, so the height is read from `report` before it is moved into
// report_. It uses the same test for a third fight as build(), and the two have to agree.
GroupMatchReportPanel::GroupMatchReportPanel(msg::MatchReport report, Play play)
    : LayerDialog(text(WORD_MATCH_REPORT), {840, report.fights_size() > 2 ? 590.f : 484.f}), report_(std::move(report)),
      play_(std::move(play))
{}

void GroupMatchReportPanel::build()
{
    LayerDialog::build();
    bg->position.y -= 14; // with three fights, the window's ribbon would touch the screen's upper edge
    showSide(LEFT);
    showSide(RIGHT);
    kit::label(*bg, {.at = {420, bg->size.h - 98}}, ":", style::TITLE.sized(44));
    // With two fights the rows' centres are at 260 and 118, with three at 382, 250 and 118, so the
    // last row keeps the same distance from the lower edge.
    float y = bg->size.h - 224;
    bool hasDecider = report_.fights_size() > 2; // a third fight, for which the rows stand closer
    for (auto& fight : report_.fights()) {
        showFight(fight, hasDecider ? y + 16 : y);
        y -= hasDecider ? 132 : 142;
    }
}

void GroupMatchReportPanel::showSide(Side side)
{
    constexpr Size CARD{330, 104};
    auto& fighter = side == LEFT ? report_.left() : report_.right();
    int64_t points = 0, bonus = 0; // the playoff has no points: there, `points` counts the fights won
    for (auto& fight : report_.fights()) {
        auto& team = side == LEFT ? fight.left() : fight.right();
        points += team.base();
        bonus += team.more();
    }
    // If the winner's id is neither player's, both cards stay blue.
    bool hasWon = report_.winner() == fighter.id();
    float x = side == LEFT ? 195 : 645, top = bg->size.h - 100;
    auto card = kit::row(*bg, {.at = {x, top}}, CARD, hasWon ? kit::Row::Gold : kit::Row::Blue);
    card->add<PlayerHeadIcon>({.at = {side == LEFT ? 56.f : CARD.w - 56, CARD.h / 2}},
                              PlayerHeadIcon::Data{fighter.avatar(), fighter.frame(), fighter.level()}, 84.f);
    // Icon and text are mirrored: on either card the text begins 112 from the outer edge and runs
    // inwards.
    float edge = side == LEFT ? 112 : CARD.w - 112;
    auto line = [&](const std::string& words, float y, float size) {
        kit::label(*card, {.at = {edge, y}, .anchor = {side == LEFT ? 0.f : 1.f, .5f}}, words, style::LABEL.sized(size))
            ->shrinkTo(200, 12);
    };
    line(fighter.name(), 70, 22);
    line(report_.has_points() ? fmt::format("{} + {}", points, bonus) : powerText(fighter.ability()), 36, 18);
    auto look =
        style::TITLE.sized(report_.has_points() ? 40 : 54).colored(hasWon ? vz::Color(0xffe27a) : vz::Color(0xc6cdf0));
    look.outline = 5;
    constexpr float MIDDLE = 420, COLON = 14;
    // The totals grow away from the colon: the left one ends at 406, the right one starts at 434.
    // A width of 44 keeps them off the cards, which end at 360 and begin at 480.
    kit::label(
        *bg, {.at = {MIDDLE + (side == LEFT ? -COLON : COLON), top}, .anchor = {side == LEFT ? 1.f : 0.f, .5f}, .z = 2},
        std::to_string(points + bonus), look)
        ->shrinkTo(44);
}

void GroupMatchReportPanel::showFight(const msg::MatchReport::Fight& fight, float y)
{
    constexpr Size ROW{780, 126};
    constexpr float HEAD = 72, STEP = 80;
    auto row = kit::row(*bg, {.at = {420, y}}, ROW);
    auto name = row->add<vz::NinePatch>({.at = {ROW.w / 2, 100}}, "ui/name", Size{120, 28});
    kit::label(*name, {.at = name->center()}, text(nameOf(fight.teams())), style::LABEL.colored(GOLD));
    for (auto side : {LEFT, RIGHT}) {
        auto& team = side == LEFT ? fight.left() : fight.right();
        // is_won is told from the left player's view. When it is false, the comparison fails for
        // LEFT and holds for RIGHT, so exactly one side has won.
        bool hasWon = fight.is_won() == (side == LEFT);
        auto look = style::TITLE.sized(42).colored(hasWon ? vz::Color(0xffe27a) : vz::Color(0xb9bfe0));
        look.outlineColor = hasWon ? vz::Color(0x8a2a1c) : vz::Color(0x3a3a60);
        kit::label(*row, {.at = {side == LEFT ? 42.f : ROW.w - 42, ROW.h / 2}}, text(hasWon ? WORD_WON : WORD_LOST),
                   look)
            ->rotation = -8;
        for (int i = 0; i < team.heroes_size(); i++) {
            // The first hero stands outermost on both sides, at 114, 194, 274 and so on from the
            // row's edge, with gaps of 8 between the icons.
            float x = 114 + STEP * static_cast<float>(i);
            auto head = row->add<HeroIcon>(
                {.at = {side == LEFT ? x : ROW.w - x, ROW.h / 2}},
                HeroIcon::Data{.entry = team.heroes(i).entry(), .quality = team.heroes(i).quality()}, HEAD);
            // Heroes who fell in the fight are shown in gray.
            head->gray = !team.heroes(i).stands();
        }
    }
    // The button holds a copy of the fight, so its tap doesn't depend on the reference passed in.
    kit::button(*row, {.at = {ROW.w / 2, 46}}, text(TEXT_PLAY), kit::ButtonKind::Small, [this, fight] {
        // Without a report id there is nothing to play, so play_ isn't called.
        if (fight.report_id().empty())
            return toast(WORD_NOT_RECORDED);
        play_(fight);
    });
}

}
