#pragma once
#include "app/views/dungeon/DungeonRightPanel.h"

namespace dungeon {

/// A box to open.
class DungeonRightRewardPanel : public DungeonRightPanel
{
public:
    using DungeonRightPanel::DungeonRightPanel;

private:
    void show() override;
};

}
