#include "app/views/dungeon/DungeonRightBattlePanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/stores.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/lineup.h"
#include "app/models/RoleBase.h"
#include "app/views/common/advisedPower.h"
#include "table/heroes.pb.h"
#include "table/monsters.pb.h"
#include "table/towers.pb.h"
#include "vz/Figure.h"

namespace dungeon {

namespace {

enum Text : int64_t { TEXT_LINE_UP = 990219, TEXT_PRIZES = 990231 };

}

void DungeonRightBattlePanel::build()
{
    DungeonRightPanel::build();
    model.queryBattleData();
}

void DungeonRightBattlePanel::show()
{
    showKitchenBackground({.potX = STAGE.w / 2, .glowAt = {STAGE.w / 2, 130}});
    showFoes(model.battleNpcGroup);
    addButton(WORD_CHALLENGE, [this] { model.reqBattle(); });
    if (model.canSweep)
        addSweepButton();
    addButton(TEXT_LINE_UP, [] { app.scene->pushView(LINE_VIEW, {.lineType = LINEUP_TYPE_DUNGEON}); });
    showRewards(model.row().award_info());
}

/// The prizes beside the buttons are those of a fight; a sweep brings a part of them.
void DungeonRightBattlePanel::addSweepButton()
{
    auto sweep = addButton(WORD_SWEEP, [this] { model.sweepBattle(); });
    int64_t percent = app.role().getVipTimes(VIP_DUNGEON_SWEEP);
    if (percent >= 100)
        return;
    vz::Vec2 middle = sweep->center();
    sweep->label()->position.y = middle.y + 10;
    kit::label(*sweep->face(), {.at = middle - vz::Vec2{0, 15}}, fmt::format("{}{}%", text(TEXT_PRIZES), percent),
               style::BLUE_BUTTON.sized(16));
}

/// Adds an enemy. The places 0 to 2 are the front row. Those behind it are smaller, so that the panel's title hides
/// none of their heads.
static void addFoe(vz::Node& stage, const table::NpcInfo& npc, int place)
{
    auto hero = app.configUtils->getHeroInfoByEntry(npc.hero_entry());
    if (!hero)
        return;
    bool isBehind = place >= 3;
    float zoom = isBehind ? .84f : 1;
    vz::Vec2 at{118 + 216 * static_cast<float>(place % 3) + (isBehind ? 100.f : 0.f), isBehind ? 116.f : 40.f};
    auto figure = stage.add<vz::Figure>({.at = at, .z = isBehind ? 0 : 5}, std::to_string(hero->image_id()));
    figure->scale = {-zoom, zoom}; // enemies look to the left
    figure->play("idle");
    auto name = fmt::format("Lv.{} {}", npc.level(), text(hero->name()));
    kit::label(stage, {.at = at - vz::Vec2{0, 14}, .z = 7}, name, style::LABEL.sized(15));
}

/// Shows the enemies as they stand in the fight, and the power that a team should have against them.
void DungeonRightBattlePanel::showFoes(int64_t entry)
{
    auto group = app.configUtils->getNpcGroupInfo(entry);
    if (!group)
        return;
    for (int place = 0; place < group->npc_size(); place++) {
        auto npc = group->npc(place) ? app.configUtils->getNpcInfoByNpcEntry(group->npc(place)) : nullptr;
        if (npc)
            addFoe(*stage, *npc, place);
    }
    showAdvisedPower(*stage, {.at = {18, STAGE.h - 22}, .z = 9}, group->ability());
}

}
