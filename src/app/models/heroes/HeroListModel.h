#pragma once
#include "app/models/RoleModel.h"

/// All heroes that the player has or can get, in the order of the roster screen.
class HeroListModel
{
public:
    HeroListModel() { dealDatas(); }

    /// An owned hero, or one for soul stones.
    struct Entry
    {
        HeroModel* hero = nullptr;
        std::optional<RoleModel::GhostStone> stone;

        const table::HeroInfo& info() const;
    };
    using Entries = std::vector<Entry>;

    /// Loads the current state. The order is: heroes that can be called now, owned ones, those with too few soul
    /// stones.
    void dealDatas();
    Entries getAllHerosData() const;
    struct Tab
    {
        Entries available; // owned, or can be called now
        Entries lacking;
    };
    /// 0: all heroes; 1 to 5: a vocation.
    Tab getHeroListByTab(int64_t vocation) const;
    static int64_t getActiveHeroCost(const Entry& entry);

private:
    Entries ready_, owned_, lacking_;
};
