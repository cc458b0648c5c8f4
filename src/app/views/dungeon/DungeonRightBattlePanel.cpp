#include "app/views/dungeon/DungeonRightBattlePanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/lineup.h"
#include "app/views/common/advisedPower.h"
#include "table/heroes.pb.h"
#include "table/monsters.pb.h"
#include "table/towers.pb.h"
#include "vz/Figure.h"

namespace dungeon {

namespace {

constexpr int64_t TEXT_LINE_UP = 990219;

}

void DungeonRightBattlePanel::build()
{
    DungeonRightPanel::build();
    model.queryBattleData();
}

void DungeonRightBattlePanel::show()
{
    showKitchen(STAGE.w / 2, {STAGE.w / 2, 130});
    showFoes(model.battleNpcGroup);
    addButton(WORD_CHALLENGE, [this] { model.reqBattle(); });
    if (model.canSweep)
        addButton(WORD_SWEEP, [this] { model.sweepBattle(); });
    addButton(TEXT_LINE_UP, [] { app.scene->pushView(LINE_VIEW, {.lineType = LINEUP_TYPE_DUNGEON}); });
    showRewards(model.row().award_info());
}

/// The enemies as in the fight: three in front, three behind. Those are smaller, so that the title hides no heads.
void DungeonRightBattlePanel::showFoes(int64_t entry)
{
    auto group = app.configUtils->getNpcGroupInfo(entry);
    if (!group)
        return;
    constexpr float BEHIND = .84f;
    for (int place = 0; place < group->npc_size(); place++) {
        auto npc = group->npc(place) ? app.configUtils->getNpcInfoByNpcEntry(group->npc(place)) : nullptr;
        auto hero = npc ? app.configUtils->getHeroInfoByEntry(npc->hero_entry()) : nullptr;
        if (!hero)
            continue;
        bool isBehind = place >= 3;
        vz::Vec2 at{118 + 216 * static_cast<float>(place % 3) + (isBehind ? 100.f : 0.f), isBehind ? 116.f : 40.f};
        auto figure = stage->add<vz::Figure>({.at = at, .z = isBehind ? 0 : 5}, std::to_string(hero->image_id()));
        figure->scale = isBehind ? vz::Vec2{-BEHIND, BEHIND} : vz::Vec2{-1, 1};
        figure->play("idle");
        auto name = fmt::format("Lv.{} {}", npc->level(), text(hero->name()));
        kit::label(*stage, {.at = at - vz::Vec2{0, 14}, .z = 7}, name, style::LABEL.sized(15));
    }
    showAdvisedPower(*stage, {.at = {18, STAGE.h - 22}, .z = 9}, group->ability());
}

}
