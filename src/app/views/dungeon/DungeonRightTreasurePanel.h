#pragma once
#include "app/views/dungeon/DungeonRightPanel.h"

namespace dungeon {

/// A step with a piece of the treasure map, or with the treasure when the map is complete.
class DungeonRightTreasurePanel : public DungeonRightPanel
{
public:
    using DungeonRightPanel::DungeonRightPanel;
    void build() override;

private:
    void show() override;

    int64_t shown_ = -1; // number of pieces shown; -1: none yet
};

}
