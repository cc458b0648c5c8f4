#include "app/rules/equipment.h"
#include "app/config/tables.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/constants/items.h"
#include "app/models/RoleModel.h"
#include "app/models/role/RoleState.h"
#include "app/models/role/rows.h"
#include "app/rules/amounts.h"
#include "app/rules/costs.h"
#include "app/rules/relic.h"
#include "message/artifact.pb.h"
#include "message/hero.pb.h"
#include "message/rune.pb.h"
#include "table/growth.pb.h"
#include "table/items.pb.h"

namespace {

template<class Request>
Request slotRequest(int64_t hero, int64_t position)
{
    Request request;
    request.set_hero_entry(hero);
    request.set_position(position);
    return request;
}

}

const Artifact* RoleModel::getArtifactById(int64_t id) const
{
    auto found = state_.artifacts.find(id);
    return found == state_.artifacts.end() ? nullptr : &found->second;
}

RoleModel::Artifacts RoleModel::getArtifactByHeroEntry(int64_t hero) const
{
    Artifacts worn;
    if (auto ids = state_.wornArtifacts.find(hero); ids != state_.wornArtifacts.end())
        for (int64_t id : ids->second)
            if (auto artifact = getArtifactById(id)) // null only if the server has contradicted itself
                worn.push_back(artifact);
    return worn;
}

namespace {

/// A hero gets bonuses ("bonds") for wearing certain artifacts, and can wear one artifact of each catalog.
struct ArtifactBonds
{
    std::set<int64_t> missing;        // artifacts that would complete a bond
    std::set<int64_t> servedCatalogs; // in these the hero already wears an artifact that a bond needs
};

ArtifactBonds artifactBondsOf(const RoleModel& role, int64_t hero)
{
    ArtifactBonds bonds;
    auto worn = role.getArtifactByHeroEntry(hero);
    for (int64_t entry : app.configUtils->getFriendShipInfoByType(hero, FRIENDS_SHIP::ARTIFACT)) {
        auto same = std::ranges::find(worn, entry, [](auto artifact) { return artifact->record.entry(); });
        if (same == worn.end())
            bonds.missing.insert(entry);
        else
            bonds.servedCatalogs.insert((*same)->info->catalog());
    }
    return bonds;
}

}

RoleModel::Artifacts RoleModel::getArtifacts(int64_t hero) const
{
    auto bonds = hero ? artifactBondsOf(*this, hero) : ArtifactBonds();
    enum Group { COMPLETES_BOND, OTHER, WOULD_BREAK_BOND }; // in this order
    auto group = [&](const Artifact& artifact) {
        if (bonds.servedCatalogs.contains(artifact.info->catalog()))
            return WOULD_BREAK_BOND;
        return bonds.missing.contains(artifact.record.entry()) ? COMPLETES_BOND : OTHER;
    };
    Artifacts unequipped;
    for (auto& [id, artifact] : state_.artifacts)
        if (artifact.isUnequipped() && !artifact.isMaterial())
            unequipped.push_back(&artifact);
    std::ranges::stable_sort(unequipped, {}, [&](auto artifact) {
        auto& record = artifact->record;
        return std::tuple(group(*artifact), -record.refine_level(), -record.level(), -record.refine_part(),
                          -artifact->info->quality(), -record.entry());
    });
    return unequipped;
}

static bool canBeMaterial(const Artifact& artifact)
{
    return artifact.isUnequipped() && artifact.record.refine_level() < 1;
}

RoleModel::Artifacts RoleModel::getAllArtifactsBySort() const
{
    Artifacts materials;
    for (auto& [id, artifact] : state_.artifacts)
        if (canBeMaterial(artifact))
            materials.push_back(&artifact);
    // Those that are good for nothing else have the catalog 0, so they come first.
    std::ranges::stable_sort(materials, {}, [](auto artifact) {
        return std::tuple(artifact->info->catalog(), artifact->info->quality(), artifact->record.level());
    });
    return materials;
}

RoleModel::Artifacts RoleModel::chooseMaterials(int64_t experience) const
{
    constexpr int64_t MAX_QUALITY = 3; // better ones are only chosen if they are good for nothing else
    auto materials = getAllArtifactsBySort();
    std::erase_if(materials, [](const Artifact* artifact) {
        bool isOnlyMaterial = artifact->isMaterial(); // no hero can wear it
        return !isOnlyMaterial && artifact->info->quality() > MAX_QUALITY;
    });
    // Untrained artifacts stay in front, in their order. Trained ones follow, the least valuable first.
    std::ranges::stable_sort(materials, {}, [](auto artifact) {
        return isUntrained(artifact->record) ? 0 : artifactMaterialExp(*artifact);
    });
    Artifacts chosen;
    for (auto material : materials) {
        chosen.push_back(material);
        experience -= artifactMaterialExp(*material);
        if (experience <= 0)
            break;
    }
    return chosen;
}

/// Spare copies of an artifact: `entry` isn't a hero's, in spite of the name.
RoleModel::Artifacts RoleModel::getAllArtifactByHeroEntry(int64_t entry) const
{
    Artifacts same;
    for (auto& [id, artifact] : state_.artifacts)
        if (canBeMaterial(artifact) && artifact.record.entry() == entry)
            same.push_back(&artifact);
    return same;
}

/// Counts unworn artifacts, without those that are only used up for others.
static int64_t countUnequipped(const ById<Artifact>& artifacts, auto matches)
{
    return std::ranges::count_if(artifacts, [&](auto& each) {
        return each.second.isUnequipped() && !each.second.isMaterial() && matches(each.second);
    });
}

int64_t RoleModel::getArtifactCount(int64_t entry) const
{
    return countUnequipped(state_.artifacts, [&](auto& artifact) { return artifact.record.entry() == entry; });
}

int64_t RoleModel::getCatalogArtifactCount(int64_t catalog) const
{
    return countUnequipped(state_.artifacts, [&](auto& artifact) { return artifact.info->catalog() == catalog; });
}

int64_t RoleModel::getQualityArtifactCount(int64_t quality) const
{
    return countUnequipped(state_.artifacts, [&](auto& artifact) { return artifact.info->quality() == quality; });
}

int64_t RoleModel::getAllArtifactCount() const
{
    return countUnequipped(state_.artifacts, [](auto&) { return true; });
}

/// How many artifacts the player has that no hero wears, and how many of them he can keep.
RoleModel::ArtifactStorage RoleModel::getUnEquipArtifacts() const
{
    auto isStored = [](auto& each) { return each.second.isUnequipped(); };
    return {.unequipped = std::ranges::count_if(state_.artifacts, isStored), .limit = setting("ARTIFACT_NUM_LIMIT")};
}

/// Whether the player has each piece that the artifact is made of. A row has zeros after the last one.
static bool hasPieces(const RoleModel& role, const table::ArtifactInfo& info)
{
    return std::ranges::all_of(info.item(), [&](int64_t piece) { return piece == 0 || role.getItemNum(piece) > 0; });
}

bool RoleModel::isArtifactCanCompose(int64_t artifact) const
{
    auto info = app.configUtils->getArtifactInfo(artifact);
    return info && hasPieces(*this, *info);
}

bool RoleModel::isHaveArtifactCanCompose() const
{
    return std::ranges::any_of(app.configUtils->getTable<table::ArtifactInfo>(),
                               [&](auto& info) { return hasPieces(*this, info); });
}

std::vector<const OwnedItem*> RoleModel::getAllFuwen() const
{
    std::vector<const OwnedItem*> gems;
    for (auto& [entry, item] : state_.inventory)
        if (item.amount > 0 && item.info && item.info->class_() == ITEM_CLASS_RUNES)
            gems.push_back(&item);
    return gems;
}

RoleModel::ReachedLevel RoleModel::getMaxLevel(const Artifact& artifact, int64_t experience) const
{
    auto [level, exp] = levelAfter(artifact.record, *artifact.info, experience, getRoleLevel());
    return {level, exp};
}

int64_t RoleModel::artifactLevelCost(int64_t level, int64_t quality)
{
    auto levels = app.configUtils->getTable<table::ArtifactLevelup>();
    return level >= 1 && level <= static_cast<int64_t>(levels.size())
               ? artifactStepExp(levels[static_cast<size_t>(level - 1)], quality)
               : 0;
}

int64_t RoleModel::artifactMaterialExp(const Artifact& artifact)
{
    return artifact.info->exp() + investedExperience(artifact.record, *artifact.info);
}

int64_t RoleModel::getCommonEquipCurMaxLevel() const
{
    return static_cast<int64_t>(static_cast<double>(getRoleLevel()) *
                                app.configUtils->getVariable("EQUIP_LEVELUP_MAXLEVEL_MUL").number());
}

int64_t RoleModel::getEquipUpLimitMaxLevelByPosition(int64_t position) const
{
    constexpr int ANY_POSITION = 1; // all have equally many levels
    return position < SPECIAL_EQUIP_POSITION
               ? getCommonEquipCurMaxLevel()
               : static_cast<int64_t>(app.configUtils->getEquipIntensifyConfig(ANY_POSITION).size());
}

/// The highest level to which equipment can be refined. Special equipment rises in small steps, several to a level.
RoleModel::RefineLimit RoleModel::getEquipRefineLimitMaxLevelByPosition(int64_t position) const
{
    if (position < SPECIAL_EQUIP_POSITION) {
        auto levels = app.configUtils->getEquipNormalRefineConfig(WEAPON_SLOT); // other pieces have as many
        return {.level = static_cast<int64_t>(levels.size()), .steps = 0};
    }
    auto rows = app.configUtils->getTable<table::EquipRefineSpecialInfo>();
    if (rows.size() < 2)
        return {};
    auto& lastStep = rows[rows.size() - 2]; // the last row is the highest level, without steps
    return {.level = rows.last()->level(), .steps = lastStep.micro_level()};
}

RoleModel::RefineLimit RoleModel::getArtifactRefineLimitMaxLevelByPosition() const
{
    return {app.configUtils->getArtifactRefineMaxLevel(), setting("ARTIFACT_REFINE_MICRO_NUM")};
}

int64_t RoleModel::getEquipCanUpLevelTimes(int64_t position, int64_t level) const
{
    constexpr int64_t AT_ONCE = 5;
    int64_t gold = getGold(), times = 0;
    while (times < AT_ONCE) {
        auto step = app.configUtils->getEquipLevelUpCost(position, level + times + 1);
        if (!step || step->cost_value() > gold)
            break;
        gold -= step->cost_value();
        times++;
    }
    return times;
}

/// Strengthens a piece of equipment. `item` and `amount` name an item that is used up for it; at present only gold is.
void RoleModel::heroEquipUpLevelReq(int64_t hero, int64_t position, int64_t level, int64_t item, int64_t amount)
{
    upgradesAllPieces_ = level == ALL_PIECES;
    auto request = slotRequest<msg::HeroEquipUpLevelReq>(hero, position);
    request.set_level(level);
    request.set_item(item);
    request.set_amount(amount);
    // This message lets the player tap on before its reply. But a second one for all pieces would find nothing left.
    upgradesAllPieces_ ? sendOnce(request) : send(request);
    app.events.dispatch(GROWTH_REQUESTED, {AttrStyleTYPE::EQUIP_LV_UP, position});
}

void RoleModel::HeroEquipUpqualityReq(int64_t hero, int64_t position)
{
    send(slotRequest<msg::HeroEquipUpqualityReq>(hero, position));
}

void RoleModel::HeroEquipRefineReq(int64_t hero, int64_t position, int64_t item, int64_t amount)
{
    auto request = slotRequest<msg::HeroEquipRefineReq>(hero, position);
    request.set_item_entry(item);
    request.set_item_amount(amount);
    send(request);
}

void RoleModel::heroEquipUpgradeReq(int64_t hero, int64_t position)
{
    send(slotRequest<msg::HeroEquipUpgradeReq>(hero, position));
}

void RoleModel::heroEquipAwakenReq(int64_t hero, int64_t position)
{
    send(slotRequest<msg::HeroEquipAwakenReq>(hero, position));
}

void RoleModel::ArtifactRefineReq(int64_t artifact, const std::vector<int64_t>& materials)
{
    msg::ArtifactRefineReq request;
    request.set_id(artifact);
    request.mutable_eat_ids()->Add(materials.begin(), materials.end());
    send(request);
}

void RoleModel::setOneRuneData(int64_t id, const msg::RuneRecord* rune)
{
    if (rune)
        state_.runes[id] = *rune;
    else
        state_.runes.erase(id);
    app.events.dispatch(RUNE_REAL_CHANGED);
}
