#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/colors.h"
#include "app/models/RoleBase.h"
#include "app/views/common/Role.h"
#include "app/views/result/NewBattleResultPanel.h"
#include "app/views/result/TeamAfterFight.h"

using result::NewBattleResultPanel;
using vz::Vec2;

namespace {

constexpr int64_t TEXT_MATCH_POINTS = 2623;
constexpr float COUNTS = .5f; // seconds in which the points count up

struct Side
{
    std::string name;
    int64_t before, added;
    const std::vector<FightUnit>& team;
    Vec2 feet;
    float numberX;

    int64_t points() const { return before + added; }
};

/// The player who is ahead stands higher, and in the light.
void showFighter(NewBattleResultPanel& panel, const Side& side, bool isAhead)
{
    constexpr float STEP = 126, TOP = 194;       // the step's middle, and where the fighter on it stands
    constexpr float WINNER = .87f, LOSER = .77f; // sizes of the figures
    constexpr float PLATE = 46;                  // height of the plate with the name
    auto& stage = panel.stage();
    Vec2 feet = side.feet;
    if (isAhead) {
        result::addLight(stage, feet + Vec2{0, 170}, {860, 600}, .9f);
        stage.add<vz::Sprite>({.at = {feet.x, STEP}, .z = -1}, "ui/melee_step_1")->size = {300, 189};
        result::addConfetti(stage, feet + Vec2{0, 200}, {520, 360});
        feet.y = TOP;
    }
    if (!side.team.empty()) {
        bool looksLeft = feet.x > stage.center().x;
        stage
            .add<result::Fighter>({.at = feet}, imageOfHero(side.team.front().hero_entry), isAhead ? WINNER : LOSER,
                                  looksLeft)
            ->play(isAhead ? "cheer" : "idle");
    }
    auto words = vz::make<vz::Label>(side.name, style::LABEL.sized(22));
    words->shrinkTo(200, 12);
    vz::Size size{std::max(190.f, words->size.w + 70), PLATE};
    auto plate = panel.withFadeIn(stage.add<vz::Node>({.at = {side.feet.x, 124}, .anchor = {.5f, .5f}, .z = 2}, size));
    kit::row(*plate, {.at = plate->center()}, size, isAhead ? kit::Row::Gold : kit::Row::Blue);
    plate->add({.at = plate->center()}, words);
}

/// The side's points count up from those that it had before the fight.
void showNumber(NewBattleResultPanel& panel, const Side& side, bool isAhead)
{
    auto& stage = panel.stage();
    auto number = kit::label(stage, {.at = {side.numberX, 320}}, std::to_string(side.points()),
                             {.size = 92,
                              .color = isAhead ? vz::Color(0xffe98a) : vz::Color(0xe8ecff),
                              .face = vz::Face::Serif,
                              .outline = 7,
                              .outlineColor = isAhead ? vz::Color(0x7a1734) : vz::Color(0x1b2a6a)});
    number->shrinkTo(130, 30);
    panel.withFadeIn(number, [number, before = side.before, now = side.points()] {
        if (before != now)
            kit::countTo(*number, before, now, COUNTS);
    });
}

void showPoints(NewBattleResultPanel& panel)
{
    auto& end = panel.end();
    const Side sides[] = {{.name = panel.resultText("attackName"),
                           .before = panel.resultNumber("attackBaseNum"),
                           .added = panel.resultNumber("attackAddNum"),
                           .team = end.teams[0],
                           .feet = {300, 160},
                           .numberX = 478},
                          {.name = panel.resultText("defendName"),
                           .before = panel.resultNumber("defendBaseNum"),
                           .added = panel.resultNumber("defendAddNum"),
                           .team = end.teams[1],
                           .feet = {828, 160},
                           .numberX = 658}};
    auto& own = app.role().getNickName();
    bool isReplay = end.isReporter;
    bool isOthersMatch = isReplay && own != sides[0].name && own != sides[1].name;
    if (isOthersMatch) // neither won nor lost
        panel.setOutcome(NewBattleResultPanel::Over);

    auto& stage = panel.stage();
    float middle = stage.center().x;
    auto title = panel.withFadeIn(stage.add<vz::NinePatch>({.at = {middle, 409}}, "ui/name", vz::Size{200, 34}));
    kit::label(*title, {.at = title->center()}, text(TEXT_MATCH_POINTS), style::LABEL.sized(20));
    title->gray = panel.isLost();
    panel.withFadeIn(kit::label(stage, {.at = {middle, 320}}, "VS", style::TITLE.sized(34).colored(colors::GOLD)));
    for (int i : {0, 1}) {
        bool isAhead = sides[i].points() > sides[1 - i].points();
        showFighter(panel, sides[i], isAhead);
        showNumber(panel, sides[i], isAhead);
    }
}

const result::Page page{FIGHT_TYPE_MATCH, showPoints, result::Page::WonOrLost, result::Page::OwnLayout};

}
