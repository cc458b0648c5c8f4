#pragma once
#include <cstdint>
#include <map>
#include <vector>

class HeroModel;
namespace table {
class PokedexHero;
class PokedexTotal;
}

/// The collection book: its heroes, and the bonuses of the collection. Holds no part of the player's state.
class FetterModel
{
public:
    static constexpr int HEROES_PER_PAGE = 8;

    FetterModel();

    const std::vector<const table::PokedexHero*>& getPokedexHero() const { return heroes_; }
    /// The number of pages that the heroes fill.
    int getHeroCount() const { return (static_cast<int>(heroes_.size()) + HEROES_PER_PAGE - 1) / HEROES_PER_PAGE; }
    const std::vector<const table::PokedexTotal*>& getTotalData() const { return tiers_; }
    /// The next tier of the collection; null when all are reached.
    const table::PokedexTotal* getPokedxTotalData() const;
    /// The progress of the collection, 0 to 100; every tier has an equal share.
    float getPokedxShowPrecent() const;

    /// What the collection adds now to the heroes of each vocation, by attribute class. Includes what everybody gets.
    std::map<int64_t, std::map<int64_t, double>> bonuses() const;

private:
    std::vector<const table::PokedexHero*> heroes_;
    std::vector<const table::PokedexTotal*> tiers_;
};
