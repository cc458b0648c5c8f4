#pragma once
#include "app/models/RoleModel.h"

/// Every hero that the player has or could call, in the order of the roster screen.
class HeroListModel
{
public:
    HeroListModel() { dealDatas(); }

    /// Owned, or to be called with soul stones.
    struct Entry
    {
        HeroModel* hero = nullptr;
        std::optional<RoleModel::GhostStone> stone;

        const table::HeroInfo& info() const;
    };
    using Entries = std::vector<Entry>;

    /// Takes up the present state: ready to be called, owned, and those whose stones don't suffice yet.
    void dealDatas();
    Entries getAllHerosData() const;
    struct Tab
    {
        Entries there; // owned or ready
        Entries lacking;
    };
    /// 0 holds everybody, 1 to 5 a vocation.
    Tab getHeroListByTab(int64_t vocation) const;
    static int64_t getActiveHeroCost(const Entry& entry);

private:
    Entries ready_, owned_, lacking_;
};
