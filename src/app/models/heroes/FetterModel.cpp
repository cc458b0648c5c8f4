#include "app/models/heroes/FetterModel.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/constants/heroes.h"
#include "app/models/RoleBase.h"
#include "app/models/heroes/HeroModel.h"
#include "app/rules/attributes.h"
#include "table/bonds.pb.h"
#include "table/heroes.pb.h"
#include <set>

/// Lists the heroes of the collection book by quality, then by vocation, and the tiers: bonuses for owning many heroes.
FetterModel::FetterModel()
{
    constexpr int64_t BEST_QUALITY = 6;
    constexpr int64_t VOCATIONS[] = {ATTACK_HERO, DEFEND_HERO, CONTROL_HERO, SPELL_HERO};
    for (int64_t quality = 1; quality <= BEST_QUALITY; quality++)
        for (int64_t vocation : VOCATIONS)
            for (auto& row : app.configUtils->getPokedexHero())
                if (auto hero = app.configUtils->getHeroInfoByEntry(row.hero_entry());
                    hero && hero->quality() == quality && hero->vocation_id() == vocation)
                    heroes_.push_back(&row);
    for (auto& tier : app.configUtils->getTable<table::PokedexTotal>())
        tiers_.push_back(&tier);
}

const table::PokedexTotal* FetterModel::getPokedxTotalData() const
{
    for (auto tier : tiers_)
        if (tier->num() > app.role().getHeroCount())
            return tier;
    return nullptr;
}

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

static constexpr int64_t EVERYBODY = 0; // in place of a vocation

/// What the tiers of the collection, and some heroes in the book, add to all of the player's heroes.
static AttributeBonuses bonusesForEverybody(const std::vector<const table::PokedexTotal*>& tiers)
{
    AttributeBonuses everybody;
    for (auto tier : tiers)
        if (tier->num() <= app.role().getHeroCount())
            addBonuses(everybody, tier->attr_class(), tier->attr_value());
    for (auto& row : app.configUtils->getPokedexHero())
        if (row.vocation() == EVERYBODY && app.role().getHeroByHeroEntry(row.hero_entry()))
            addBonuses(everybody, row.attr_class(), row.attr_value());
    return everybody;
}

/// What everybody gets, as a list for each vocation. It has the attributes that the vocation's heroes in the book can
/// raise, and those that the tiers raise.
static std::map<int64_t, AttributeBonuses> commonBonuses(const std::vector<const table::PokedexTotal*>& tiers)
{
    auto everybody = bonusesForEverybody(tiers);
    auto addTo = [&everybody](AttributeBonuses& bonuses, const auto& row) {
        for (int64_t attribute : row.attr_class())
            if (attribute) // a row can have empty places
                bonuses.try_emplace(attribute, everybody[attribute]);
    };
    std::map<int64_t, AttributeBonuses> vocations;
    for (auto& row : app.configUtils->getPokedexHero()) {
        if (row.vocation() == EVERYBODY)
            continue;
        auto& bonuses = vocations[row.vocation()];
        addTo(bonuses, row);
        if (!tiers.empty())
            addTo(bonuses, *tiers[0]); // all tiers raise the same attributes
    }
    return vocations;
}

std::map<int64_t, std::map<int64_t, double>> FetterModel::bonuses() const
{
    auto vocations = commonBonuses(tiers_);
    for (auto& row : app.configUtils->getPokedexHero())
        if (row.vocation() != EVERYBODY && app.role().getHeroByHeroEntry(row.hero_entry()))
            addBonuses(vocations[row.vocation()], row.attr_class(), row.attr_value());
    return vocations;
}
