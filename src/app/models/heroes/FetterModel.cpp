#include "app/models/heroes/FetterModel.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/models/RoleBase.h"
#include "app/models/heroes/HeroModel.h"
#include "table/bonds.pb.h"
#include "table/heroes.pb.h"
#include <set>

/// By quality, within it by vocation.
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

std::map<int64_t, std::map<int64_t, double>> FetterModel::grants() const
{
    auto forEach = [](auto& row, auto call) {
        for (int i = 0; i < std::min(row.attr_class_size(), row.attr_value_size()); i++)
            if (row.attr_class(i))
                call(row.attr_class(i), row.attr_value(i));
    };
    std::map<int64_t, double> everybody;
    for (auto tier : tiers_)
        if (tier->num() <= app.role().getHeroCount())
            forEach(*tier, [&](int64_t kind, double value) { everybody[kind] += value; });
    std::map<int64_t, std::map<int64_t, double>> groups;
    for (auto& row : app.configUtils->getPokedexHero()) {
        bool isOwned = app.role().getHeroByHeroEntry(row.hero_entry());
        if (row.vocation() == 0 && isOwned)
            forEach(row, [&](int64_t kind, double value) { everybody[kind] += value; });
        if (row.vocation() == 0)
            continue;
        auto& group = groups[row.vocation()];
        forEach(row, [&](int64_t kind, double value) { group[kind] += isOwned ? value : 0; });
        if (!tiers_.empty())
            forEach(*tiers_[0], [&](int64_t kind, double) { group[kind] += 0; });
    }
    for (auto& [vocation, group] : groups)
        for (auto& [kind, value] : group)
            if (auto all = everybody.find(kind); all != everybody.end())
                value += all->second;
    return groups;
}
