#pragma once
#include "app/views/heroes/GrowthPanel.h"

namespace heroes {

/// Bonds with other heroes. The grades of these heroes limit how far a bond can be raised.
class HeroFriendPanel : public GrowthPanel
{
public:
    HeroFriendPanel(int64_t hero, SlayersModel& model);

private:
    void show() override;
    void showFriends(const std::vector<msg::HeroFetterRecord>& bonds);
    vz::Ptr<Node> cellOf(const msg::HeroFetterRecord& bond);
    /// Shows the partners of a bond. Each needs a certain grade, and adds an attribute. Returns the first condition
    /// that isn't met, as text.
    std::string showPartners(Node& cell, const table::FetterUpgradeInfo& step);
};

}
