#pragma once
#include "app/views/heroes/GrowthPanel.h"

namespace table {
class FriendshipInfo;
}

namespace heroes {

/// A hero's friendships: goals that grant attributes, each activated once.
class HeroFetterPanel : public GrowthPanel
{
public:
    HeroFetterPanel(int64_t hero, SlayersModel& model) : GrowthPanel(hero, model) { cardHeight = SIZE.h; }

private:
    void show() override;
    vz::Ptr<Node> cellOf(const table::FriendshipInfo& row);
};

}
