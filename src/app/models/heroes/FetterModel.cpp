#include "app/models/heroes/FetterModel.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/constants/heroes.h"
#include "app/models/RoleBase.h"
#include "app/models/heroes/HeroModel.h"
#include "table/bonds.pb.h"
#include "table/heroes.pb.h"
#include "vz/zip.h"
#include <set>

/// Sorts the heroes by quality, then by vocation.
FetterModel::FetterModel()
{
    constexpr int64_t VOCATIONS[] = {ATTACK_HERO, DEFEND_HERO, CONTROL_HERO, SPELL_HERO};
    for (int64_t quality = 1; quality <= 6; quality++)
        for (int64_t vocation : VOCATIONS)
            for (auto& row : app.configUtils->getPokedexHero())
                if (auto hero = app.configUtils->getHeroInfoByEntry(row.hero_entry());
                    hero && hero->quality() == quality && hero->vocation_id() == vocation)
                    heroes_.push_back(&row);
    for (auto& tier : app.configUtils->getTable<table::PokedexTotal>())
        tiers_.push_back(&tier);
}

/// The next tier, which needs more heroes than the player has; null after the last one.
const table::PokedexTotal* FetterModel::getPokedxTotalData() const
{
    for (auto tier : tiers_)
        if (tier->num() > app.role().getHeroCount())
            return tier;
    return nullptr;
}

/// The progress through the tiers, in percent. Each has an equal share of the bar.
float FetterModel::getPokedxShowPrecent() const
{
    float share = 100 / static_cast<float>(std::max<size_t>(tiers_.size(), 1));
    auto count = static_cast<float>(app.role().getHeroCount());
    float before = 0;
    for (size_t i = 0; i < tiers_.size(); i++) {
        auto wanted = static_cast<float>(tiers_[i]->num());
        if (wanted > count)
            return share * (static_cast<float>(i) + (count - before) / (wanted - before));
        before = wanted;
    }
    return 100;
}

using Sums = std::map<int64_t, double>; // by kind of attribute

static constexpr bool REACHED = true, NOT_REACHED = false;

/// Adds the bonuses of a row. Those that aren't reached yet are listed with 0.
static void addTo(Sums& sums, const auto& row, bool isReached)
{
    for (auto [kind, value] : vz::zip(row.attr_class(), row.attr_value()))
        if (kind)
            sums[kind] += isReached ? value : 0;
}

static constexpr int64_t EVERYBODY = 0; // in place of a vocation

/// What the tiers of the collection, and some heroes in the book, add to all of the player's heroes.
static Sums bonusesForEverybody(const std::vector<const table::PokedexTotal*>& tiers)
{
    Sums everybody;
    for (auto tier : tiers)
        if (tier->num() <= app.role().getHeroCount())
            addTo(everybody, *tier, REACHED);
    for (auto& row : app.configUtils->getPokedexHero())
        if (row.vocation() == EVERYBODY && app.role().getHeroByHeroEntry(row.hero_entry()))
            addTo(everybody, row, REACHED);
    return everybody;
}

/// What the collection adds to the heroes of each vocation, together with what everybody gets. Lists only attributes
/// that the tiers or heroes for this vocation raise: a bonus for everybody on another attribute isn't shown.
std::map<int64_t, std::map<int64_t, double>> FetterModel::bonuses() const
{
    std::map<int64_t, Sums> groups;
    for (auto& row : app.configUtils->getPokedexHero()) {
        if (row.vocation() == EVERYBODY)
            continue;
        auto& group = groups[row.vocation()];
        bool isOwned = app.role().getHeroByHeroEntry(row.hero_entry());
        addTo(group, row, isOwned);
        if (!tiers_.empty()) // the attributes that tiers raise are listed even before the first tier is reached
            addTo(group, *tiers_[0], NOT_REACHED);
    }
    auto everybody = bonusesForEverybody(tiers_);
    for (auto& [vocation, group] : groups)
        for (auto& [kind, value] : group)
            value += everybody[kind];
    return groups;
}
