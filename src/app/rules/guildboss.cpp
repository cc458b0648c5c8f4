/*
 * Derives the guild boss's stages, hit points, prize boxes and opening hours from the tables. A
 * stage leads to a group of monsters, and the first valid one in it is the boss, whose attributes
 * give the full health that isAlmostBeaten measures against. The box functions take the last hit
 * from the stage's own fields and the other boxes from its progress awards.
 */
#include "app/rules/guildboss.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/rules/prizeboxes.h"
#include "table/guild_instance.pb.h"
#include "table/monsters.pb.h"
#include "vz/Date.h"

namespace guildboss {

// After reaching stage 5, GO_BACK starts at 4; stage 1 is the lowest either way.
int64_t nextStartStage(int64_t reached, int64_t rule)
{
    return std::max<int64_t>(1, rule == GO_BACK ? reached - 1 : reached);
}

int64_t stageCount()
{
    return static_cast<int64_t>(tables().getTable<table::GveInfo>().size());
}

const table::NpcInfo* bossNpcOf(const table::GveInfo& stage)
{
    auto group = tables().getNpcGroupInfo(stage.npc_group());
    for (int i = 0; group && i < group->npc_size(); i++)
        if (group->npc(i) > 0)
            return tables().getNpcInfoByNpcEntry(group->npc(i));
    return nullptr;
}

int64_t healthOf(int64_t stage)
{
    constexpr int HEALTH = 2; // index in a monster's list of attributes
    auto row = tables().getGveInfo(stage);
    auto boss = row ? bossNpcOf(*row) : nullptr;
    return boss && boss->attr_base_size() > HEALTH ? static_cast<int64_t>(boss->attr_base(HEALTH)) : 0;
}

bool isAlmostBeaten(int64_t stage, int64_t hp)
{
    constexpr int64_t ALMOST_BEATEN = 10; // percent
    int64_t whole = healthOf(stage);
    // Of 5000 hit points, 500 or fewer count. Without the first check, a missing stage with 0 hp
    // would pass as almost beaten.
    return whole > 0 && 100 * hp <= ALMOST_BEATEN * whole;
}

static PrizeBox prizeBoxOf(const table::GveInfo& stage, int box)
{
    auto boxes = prizeBoxesOf(Setting(stage.progress_award()));
    // Boxes count from 1, the list from 0; a number outside the list gets an empty box.
    return box >= 1 && box <= static_cast<int>(boxes.size()) ? boxes[static_cast<size_t>(box - 1)] : PrizeBox{};
}

int64_t boxOpensAtPercent(const table::GveInfo& stage, int box)
{
    return box == LAST_HIT_BOX ? 100 : prizeBoxOf(stage, box).points;
}

int64_t boxPrizePool(const table::GveInfo& stage, int box)
{
    return box == LAST_HIT_BOX ? stage.kill_award_pool() : prizeBoxOf(stage, box).drop;
}

Hours hours()
{
    auto pair = tables().getVariable("GVE_FIGHT_LIMIT_HOUR").numbers();
    return pair.size() < 2 ? Hours{} : Hours{static_cast<int64_t>(pair[0]), static_cast<int64_t>(pair[1])};
}

bool isOpen(double serverTime)
{
    // Closing at 22 still includes 22:00:00 itself; the default of 24 never closes.
    return vz::localDate(static_cast<int64_t>(serverTime)).secondsOfDay() <= hours().to * vz::HOUR;
}

}
