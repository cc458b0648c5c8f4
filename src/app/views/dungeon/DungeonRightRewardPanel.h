#pragma once
#include "app/views/dungeon/DungeonRightPanel.h"

namespace dungeon {

/// A step with a prize box.
class DungeonRightRewardPanel : public DungeonRightPanel
{
public:
    using DungeonRightPanel::DungeonRightPanel;

private:
    void show() override;
};

}
