/*
 * Calculates fame levels, the attributes they bring, and which heroes a letter suits. Levels count
 * from 0, and the row at a level's index holds the experience for the step to the next one. The
 * number of rows is therefore the highest level, which the loops and bonuses use as their limit.
 */
#include "app/rules/fame.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/constants/items.h"
#include "table/fame.pb.h"
#include "table/heroes.pb.h"
#include "table/items.pb.h"
#include "vz/at.h"

const table::FameInfo* fameInfo(int64_t level)
{
    auto rows = tables().getTable<table::FameInfo>();
    return rows.empty() ? nullptr : &rows[std::min<size_t>(static_cast<size_t>(level), rows.size() - 1)];
}

int64_t highestFame()
{
    return static_cast<int64_t>(tables().getTable<table::FameInfo>().size());
}

// With steps of 100 and 150 as the whole table, 300 experience at level 0 ends at level 2, and the
// last 50 are dropped.
Fame fameAfter(int64_t level, int64_t experience)
{
    int64_t highest = highestFame();
    // The level is checked first: with an empty table the highest is 0, and fameInfo would return
    // null.
    while (level < highest && experience >= fameInfo(level)->exp()) {
        experience -= fameInfo(level)->exp();
        level++;
    }
    return {level, level < highest ? experience : 0};
}

FameBonus nextFameBonus(int64_t level)
{
    if (level >= highestFame())
        return {};
    constexpr int64_t ATTRIBUTES = 5; // in each row
    auto row = fameInfo(level);
    // Level 7 reads the third attribute of row 7, as 7 % 5 is 2.
    int64_t turn = level % ATTRIBUTES;
    return {vz::at(row->attr_class(), turn), vz::at(row->attr_value(), turn)};
}

std::vector<FameBonus> fameBonuses(int64_t level)
{
    std::vector<FameBonus> bonuses;
    for (int64_t step = 0; step < level; step++) {
        auto bonus = nextFameBonus(step);
        auto found = std::ranges::find(bonuses, bonus.kind, &FameBonus::kind);
        // Steps that raise the same attribute are added up in one entry; a kind of 0 is left out.
        if (found != bonuses.end())
            found->value += bonus.value;
        else if (bonus.kind)
            bonuses.push_back(bonus);
    }
    return bonuses;
}

Addressee addresseeOf(int64_t hero)
{
    auto info = tables().getHeroInfoByEntry(hero);
    if (!info)
        return {};
    int64_t vocation = info->vocation_id();
    if (vocation != ATTACK_HERO && vocation != DEFEND_HERO)
        vocation = ASSISTANT_HERO;
    return {vocation, info->gender()};
}

Addressee addresseeOfLetter(int64_t item)
{
    auto info = tables().getItemInfoByEntry(item);
    if (!info || info->class_() != FAME_ITEM || info->arg_size() < 2)
        return {};
    return {info->arg(0), info->arg(1)};
}
