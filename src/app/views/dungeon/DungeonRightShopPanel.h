#pragma once
#include "app/views/dungeon/DungeonRightPanel.h"

namespace dungeon {

/// A step with a trader. The price rises with each purchase.
class DungeonRightShopPanel : public DungeonRightPanel
{
public:
    using DungeonRightPanel::DungeonRightPanel;
    void build() override;

private:
    void show() override;
    void showOffer(const DungeonOffer& offer);
};

}
