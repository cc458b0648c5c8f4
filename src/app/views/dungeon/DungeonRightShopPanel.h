#pragma once
#include "app/views/dungeon/DungeonRightPanel.h"

namespace dungeon {

/// A pedlar, whose prices rise with every purchase.
class DungeonRightShopPanel : public DungeonRightPanel
{
public:
    using DungeonRightPanel::DungeonRightPanel;
    void build() override;

private:
    void show() override;
};

}
