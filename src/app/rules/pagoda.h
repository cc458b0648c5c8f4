#pragma once
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/items.h"
#include "app/rules/DailyPurchase.h"
#include "app/rules/stars.h"
#include "table/towers.pb.h"
#include "vz/Text.h"

// Rules of the tower of a thousand lamps that client and server share.

namespace paradise {

/// The state of a climb.
enum Status : int64_t {
    OUTSIDE,
    INSIDE,   // on a floor whose content is still ahead
    DEFEATED, // the player can revive or give up
    BOXES,    // after skipping floors: their boxes
    BUFFS,
    FIRST_TOP, // at the chapter's top for the first time
    TOP,
    GIVEN_UP, // after a defeat
};

/// The content of a floor.
enum Floor : int64_t { FIGHT, BUFF, BOX, BOSS };
inline bool isFight(int64_t floor)
{
    return floor == FIGHT || floor == BOSS;
}

/// The floors of a chapter, from the lowest to the top.
inline std::vector<const table::PagodaFloorInfo*> floorsOf(int64_t chapter)
{
    std::vector<const table::PagodaFloorInfo*> floors;
    for (auto& floor : tables().getPagodaFloorInfosByChapter(chapter))
        floors.push_back(&floor);
    std::ranges::sort(floors, {}, [](auto floor) { return floor->floor(); });
    return floors;
}

/// The value for a difficulty, from 1, in a list such as "20,30,40"; 0 if there is none.
inline int64_t valueFor(int64_t difficulty, std::string_view list)
{
    auto values = vz::split(list, ",");
    auto place = static_cast<size_t>(difficulty - 1);
    return place < values.size() ? static_cast<int64_t>(vz::toNumber(values[place]).value_or(0)) : 0;
}
inline int64_t dropOfFight(const table::PagodaFloorInfo& floor, int64_t difficulty)
{
    auto chapter = tables().row<table::PagodaChapterInfo>(floor.chapter());
    return chapter ? valueFor(difficulty, floor.catalog() == BOSS ? chapter->boss_drop() : chapter->fight_drop()) : 0;
}

/// The state of the box for completing a chapter for the first time: `can_get`.
enum FirstBox : int64_t { CLAIMED = 1, SHUT, READY };

/// Additional climbs a day.
inline constexpr DailyPurchase CLIMBS{PARADISE_VIP_ENTRY, "PAGODA_GO_COST"};

inline int64_t spellOfBuff(int64_t kind)
{
    for (auto& row : tables().getTable<table::PagodaBuffInfo>())
        if (row.catalog() == kind)
            return row.spell();
    return 0;
}

/// The price of the n-th purchase, from 1; 0 beyond the end of the list.
inline int64_t priceIn(const char* setting, int64_t purchase)
{
    return priceOf(tables().getVariable(setting).pairs(), purchase, BeyondPriceList::Free);
}
/// The price of the n-th revival in a climb, from 1: gold at first, then diamonds.
inline std::pair<int64_t, int64_t> priceOfRevival(int64_t number)
{
    return {number <= setting("PAGODA_RELIVE_GOLD_TIMES") ? ITEM_GOLD_ENTRY : ITEM_DIAMOND_ENTRY,
            priceIn("PAGODA_RELIVE_COST", number)};
}
/// The price of opening one box more, after `openings` earlier ones. Each of the `boxes` is opened once before any is
/// opened again. The first time is free; the second costs the first price of the list, and so on.
inline int64_t priceOfOpening(int64_t openings, int64_t boxes = 1)
{
    int64_t timesAllWereOpened = boxes > 0 ? openings / boxes : 0;
    bool isFree = timesAllWereOpened == 0;
    return isFree ? 0 : priceIn("PAGODA_PAY_BOX_COST", timesAllWereOpened);
}

}
