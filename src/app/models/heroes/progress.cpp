#include "app/config/ConfigUtils.h"
#include "app/manager/constants/items.h"
#include "app/models/RoleModel.h"
#include "app/models/heroes/Artifact.h"
#include "app/models/heroes/HeroModel.h"
#include "app/rules/equipment.h"
#include "table/equipment.pb.h"
#include "table/growth.pb.h"
#include "table/items.pb.h"
#include "vz/zip.h"

// The progress of each upgrade, and the items for the next one.

using Progress = HeroModel::Progress;

namespace {

/// How far the player may raise his artifacts now. `openedAt` finds the highest step that opens at a level of the
/// player, but not every level opens one.
template<class Find>
int64_t highestOpenLevel(Find openedAt)
{
    for (int64_t playerLevel = app.roleModel->getRoleLevel(); playerLevel > 0; playerLevel--)
        if (auto step = openedAt(playerLevel))
            return step->level();
    return 0;
}

}

Progress HeroModel::getLevelProgressValue() const
{
    return {level(), app.roleModel->getRoleLevel()};
}

/// The hero's grade, and the highest grade that the player's level allows.
Progress HeroModel::getUpgradeProgressValue() const
{
    auto rows = app.configUtils->getHeroUpgradeByEntry(qualityInfo().sub_entry());
    auto open =
        std::ranges::count_if(rows, [](auto& row) { return row.require_level() <= app.roleModel->getRoleLevel(); });
    return {.now = grade(), .full = open - 1}; // the first row is that of grade 0
}

/// Counts the star levels that the hero has, and those that the player's level allows.
Progress HeroModel::getStarProgressValue() const
{
    Progress progress;
    for (auto& row : app.configUtils->getTable<table::HeroStarInfo>()) {
        bool hasReached = std::pair(row.star(), row.level()) <= std::pair(star(), starLevel());
        if (hasReached)
            progress.now++;
        bool isAllowed = row.require_level() <= app.roleModel->getRoleLevel();
        if (!isAllowed) // the hero can't have any higher one either
            break;
        progress.full++;
    }
    return progress;
}

Progress HeroModel::getAdvanceProgressValue() const
{
    return {record.advance_level(), static_cast<int64_t>(app.configUtils->getTable<table::HeroAdvanceInfo>().size())};
}

Progress HeroModel::getTalentProgressValue() const
{
    constexpr int64_t MAXIMUM = 10;
    return {record.talent_info().talent_skill_level(), MAXIMUM};
}

Progress HeroModel::getEquipIntensifyProgressValue() const
{
    Progress progress;
    for (int64_t position = 0; position < EQUIP_SLOTS; position++) {
        if (auto equip = getEquip(position))
            progress.now += equip->level();
        progress.full += app.roleModel->getEquipUpLimitMaxLevelByPosition(position);
    }
    return progress;
}

/// A quality such as 32 stands for the third colour and two steps. This adds up the colours of all pieces.
Progress HeroModel::getEquipUpgradeProgressValue() const
{
    constexpr int64_t ANY_POSITION = 1; // all have the same qualities
    auto colorOf = [](int64_t quality) { return quality / 10; };
    auto best = app.configUtils->getEquipQualityConfig(ANY_POSITION).last();
    Progress progress{.full = best ? EQUIP_SLOTS * colorOf(best->quality()) : 0};
    for (int64_t position = 0; position < EQUIP_SLOTS; position++)
        if (auto equip = getEquip(position))
            progress.now += colorOf(equip->quality());
    return progress;
}

/// The levels of both artifacts, and how high the player's level lets them become together.
Progress HeroModel::getArtifactStrongProgressValue() const
{
    int64_t highest =
        highestOpenLevel([](int64_t player) { return app.configUtils->getArtifactLevelUpInfoByPlayerLevel(player); });
    Progress progress{.full = ARTIFACT_SLOTS * highest};
    for (int slot : {1, 2})
        if (auto artifact = artifactIn(slot))
            progress.now += artifact->record.level();
    return progress;
}

/// How far both artifacts are refined, and how far the player's level lets them be refined together.
Progress HeroModel::getArtifactRefineProgressValue() const
{
    int64_t highest =
        highestOpenLevel([](int64_t player) { return app.configUtils->getArtifactRefineByPlayerLevel(player); });
    Progress progress{.full = ARTIFACT_SLOTS * highest};
    for (int slot : {1, 2})
        if (auto artifact = artifactIn(slot))
            progress.now += artifact->record.refine_level();
    return progress;
}

/// The levels of all gems ("fushi") in the hero's artifacts.
Progress HeroModel::getEquipFushiProgressValue() const
{
    constexpr int64_t FULL = 80; // fixed, whatever gems there are
    Progress progress{.now = 0, .full = FULL};
    for (int slot : {1, 2})
        if (auto artifact = artifactIn(slot))
            for (int64_t gem : artifact->record.gemstone())
                if (auto row = gem > 0 ? app.configUtils->getItemInfoByEntry(gem) : nullptr)
                    progress.now += row->level();
    return progress;
}

// --- needs

HeroModel::NeedItemMap HeroModel::getEquipUpQualityNeed() const
{
    NeedItemMap need;
    for (auto& equip : record.equips())
        if (auto row = app.configUtils->getEquipQualityConfig(equip.position(), equip.quality()))
            for (auto [item, amount] : vz::zip(row->item(), row->amount()))
                if (item)
                    need[item] += amount;
    return need;
}

HeroModel::NeedItemMap HeroModel::getHeroUpStarNeed() const
{
    NeedItemMap need;
    if (auto row = app.configUtils->getHeroStarInfo(star(), starLevel())) {
        need[ITEM_STAR_STONE_ENTRY] = row->star_stone();
        for (int64_t item : row->star_item())
            need[item]++;
    }
    return need;
}

std::optional<bool> HeroModel::isNeededItem(int64_t item) const
{
    auto cost = app.configUtils->getHeroStarInfo(star(), starLevel());
    bool isPartOfCost = cost && std::ranges::find(cost->star_item(), item) != cost->star_item().end();
    if (!isPartOfCost)
        return {};
    bool hasIt = app.roleModel->getItemNum(item) >= 1;
    return !hasIt;
}
