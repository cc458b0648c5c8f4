#include "app/rules/equipment.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/constants/items.h"
#include "app/models/RoleModel.h"
#include "app/models/heroes/Artifact.h"
#include "app/models/heroes/HeroModel.h"
#include "table/equipment.pb.h"
#include "table/growth.pb.h"
#include "table/items.pb.h"
#include "vz/at.h"
#include "vz/zip.h"

// Whether the hero's equipment and artifacts can be improved now.

namespace {

bool isOpen(int64_t function)
{
    return app.roleModel->isOpen(function);
}

int64_t ownedAmount(int64_t item)
{
    return app.roleModel->getItemNum(item);
}

/// Whether the player has the level, the gold and the items that an upgrade requires. Item 0 stands for none.
template<class Row>
bool canPay(const Row& row)
{
    for (auto [item, amount] : vz::zip(row.item(), row.amount()))
        if (item && ownedAmount(item) < amount)
            return false;
    return row.gold() <= app.roleModel->getGold() && row.required_player_level() <= app.roleModel->getRoleLevel();
}

/// Awakening a weapon has its own price for each weapon. For other pieces the price depends on their position.
bool canPayAwakening(const HeroModel& hero, const msg::HeroEquipRecord& equip)
{
    int64_t next = equip.awaken_level() + 1;
    if (equip.position() != WEAPON_SLOT) {
        auto cost = app.configUtils->getEquipAwakenConfigByPosition(equip.position(), next);
        return cost && canPay(*cost);
    }
    if (hero.info().equip().empty())
        return false;
    int64_t weapon = hero.info().equip(0);
    auto cost = app.configUtils->getWeaponAwakenConfigByEntry(weapon, next);
    return cost && canPay(*cost);
}

/// The slot of the piece's red dot, from 1.
int placeOf(const msg::HeroEquipRecord& equip)
{
    return static_cast<int>(std::clamp<int64_t>(equip.position(), 0, EQUIP_SLOTS - 1)) + 1;
}

}

// --- equipment

/// Whether the player can afford an upgrade of the hero's equipment. Each test also sets the red dot of its upgrade, so
/// all of them are called.
bool HeroModel::updateEquipDots()
{
    if (!isHeroOwned() || !isOpen(FUNCTION_EQUIP_STRONG))
        return false;
    bool any = calEquipStrongRedStatus(); // all pieces at once, to the next ten levels
    for (auto& equip : record.equips()) {
        any |= canEquipStrong(equip); // this piece by one level
        any |= canEquipQuality(equip);
        any |= canEquipAwaken(equip);
    }
    return any;
}

bool HeroModel::canEquipStrong(const msg::HeroEquipRecord& equip)
{
    auto cost = app.configUtils->getEquipLevelUpCost(equip.position(), equip.level() + 1);
    return mark(HERO_EQUIP_STRONG_LV_UP, placeOf(equip),
                isHeroOwned() && isOpen(FUNCTION_EQUIP_STRONG) && cost &&
                    equip.level() < app.roleModel->getEquipUpLimitMaxLevelByPosition(equip.position()) &&
                    app.roleModel->getGold() >= cost->cost_value());
}

bool HeroModel::canEquipQuality(const msg::HeroEquipRecord& equip)
{
    auto cost = app.configUtils->getEquipQualityConfig(equip.position(), equip.quality());
    return mark(HERO_EQUIP_QUALITY_RED_POT, placeOf(equip),
                isHeroOwned() && isOpen(FUNCTION_EQUIP_QUAILITY) && cost && cost->next_quality() && canPay(*cost));
}

bool HeroModel::canEquipAwaken(const msg::HeroEquipRecord& equip)
{
    return mark(HERO_EQUIP_AWAKEN_RED_POT, placeOf(equip),
                isHeroOwned() && isOpen(FUNCTION_EQUIP_AWAKEN) && canPayAwakening(*this, equip));
}

bool HeroModel::calEquipStrongRedStatus()
{
    constexpr int64_t STEP = 10;
    if (!isHeroOwned() || !isOpen(FUNCTION_EQUIP_STRONG))
        return false;
    int64_t lowest = 9999;
    for (auto& equip : record.equips())
        lowest = std::min(lowest, equip.level());
    int64_t next = (lowest / STEP + 1) * STEP;
    bool canReach = next <= app.roleModel->getCommonEquipCurMaxLevel();
    if (canReach) {
        int64_t gold = 0;
        for (auto& equip : record.equips())
            for (int64_t level = equip.level() + 1; level <= next; level++)
                if (auto cost = app.configUtils->getEquipLevelUpCost(equip.position(), level))
                    gold += cost->cost_value();
        canReach = app.roleModel->getGold() >= gold;
    }
    for (auto& equip : record.equips())
        mark(HERO_EQUIP_STRONG_RED_POT, placeOf(equip), canReach && equip.level() < next);
    return canReach;
}

// --- artifacts

/// Whether the player can afford an upgrade of the hero's artifacts. Each test also sets the red dot of its upgrade, so
/// all of them are called.
bool HeroModel::updateArtifactDots()
{
    if (!isHeroOwned() || !isOpen(FUNCTION_ARTIFACT_ATTR))
        return false;
    bool any = false;
    for (int slot : {1, 2}) {
        any |= canArtifactReplace(slot);
        any |= canArtifactIntensify(slot);
        any |= canArtifactRefine(slot);
        any |= canArtifactFushi(slot); // gems
    }
    return any;
}

/// Whether the slot is empty, and the player has an artifact that fits.
bool HeroModel::canArtifactReplace(int slot)
{
    auto couldFill = [&] {
        auto other = artifactIn(slot == 1 ? 2 : 1);
        // A hero can't wear two artifacts of one catalog.
        int64_t unsuitable = other ? app.roleModel->getCatalogArtifactCount(other->info->catalog()) : 0;
        return app.roleModel->getAllArtifactCount() > unsuitable;
    };
    // Heroes can wear artifacts as soon as the player can strengthen them.
    return mark(HERO_ARTIFACT_ATTR_RED_POT, slot,
                isHeroOwned() && isOpen(FUNCTION_SPECIAL_EQUIP_STRONG) && !artifactIn(slot) && couldFill());
}

/// Whether the player has enough gold and spare artifacts to feed this one until it reaches the next level.
static bool canPayNextLevel(const Artifact& artifact)
{
    int64_t level = artifact.record.level();
    if (level >= app.configUtils->getArtifactLimitedLevel(app.roleModel->getRoleLevel()))
        return false;
    int64_t missing = RoleModel::artifactLevelCost(level + 1, artifact.info->quality()) - artifact.record.exp();
    int64_t food = 0;
    for (auto material : app.roleModel->chooseMaterials(missing)) // at least one, if there is any
        food += RoleModel::artifactMaterialExp(*material);
    // Even an artifact that misses no more experience has to be fed once to reach the next level.
    bool hasEnoughFood = food > 0 && food >= missing;
    double price = app.configUtils->getVariable("ARTIFACT_EXP_GOLD_RATIO").number();
    return hasEnoughFood && static_cast<double>(app.roleModel->getGold()) >= static_cast<double>(food) * price;
}

bool HeroModel::canArtifactIntensify(int slot)
{
    auto artifact = artifactIn(slot);
    return mark(HERO_ARTIFACT_STRONG_RED_POT, slot,
                isHeroOwned() && isOpen(FUNCTION_SPECIAL_EQUIP_STRONG) && artifact && canPayNextLevel(*artifact));
}

/// An artifact is refined in small steps, and after the last one it breaks through to the next level. Whether the
/// player can pay for all steps that are left, or else for the breakthrough.
bool HeroModel::canArtifactRefine(int slot)
{
    auto artifact = artifactIn(slot);
    auto afford = [&] {
        auto& worn = artifact->record;
        auto limit = app.roleModel->getArtifactRefineLimitMaxLevelByPosition(); // the same for both positions
        auto cost = app.configUtils->getArtifactRefineByLevel(worn.entry(), worn.refine_level());
        auto next = app.configUtils->getArtifactRefineByLevel(worn.entry(), worn.refine_level() + 1);
        if (worn.refine_level() >= limit.level || !next || !cost ||
            app.roleModel->getRoleLevel() < next->required_player_level())
            return false;
        int64_t stepsLeft = limit.steps - worn.refine_part();
        if (stepsLeft > 0)
            return ownedAmount(REFINE_ITEM_ENTRY) >= cost->micro_amount() * stepsLeft;
        auto copies = app.roleModel->getAllArtifactByHeroEntry(worn.entry()); // of this artifact, in spite of the name
        return ownedAmount(REFINE_ITEM_ENTRY) >= cost->break_amount() &&
               std::ssize(copies) >= cost->artifact_amount() && app.roleModel->getGold() >= cost->gold();
    };
    return mark(HERO_ARTIFACT_REFINE_RED_POT, slot,
                isHeroOwned() && isOpen(FUNCTION_SPECIAL_EQUIP_AWAKEN) && artifact && afford());
}

/// Whether the player has a gem of a new kind for an open socket, or a better one of a kind that the artifact has.
static bool hasGemFor(const Artifact& artifact)
{
    std::map<int64_t, int64_t> worn; // quality by kind
    bool hasRoom = false;
    for (int socket = 0; socket < GEM_SOCKETS; socket++) {
        int64_t gem = vz::at(artifact.record.gemstone(), socket);
        if (int64_t kind = kindOfGem(gem))
            worn[kind] = app.configUtils->getItemInfoByEntry(gem)->quality();
        hasRoom |= !gem && hasSocket(*artifact.info, socket);
    }
    auto gemsInBag = app.roleModel->getAllFuwen();
    return std::ranges::any_of(gemsInBag, [&](auto gem) {
        auto same = worn.find(kindOfGem(gem->entry));
        return same == worn.end() ? hasRoom : gem->info->quality() > same->second;
    });
}

/// Whether the player has a gem that improves the artifact.
bool HeroModel::canArtifactFushi(int slot)
{
    auto artifact = artifactIn(slot);
    return mark(HERO_ARTIFACT_FUSHI_RED_POT, slot,
                isHeroOwned() && isOpen(FUNCTION_SPECIAL_EQUIP_FUSHI) && artifact && hasGemFor(*artifact));
}
