#pragma once
#include "app/views/dungeon/DungeonRightPanel.h"

namespace dungeon {

/// A piece of the treasure map, and the treasure for who has them all.
class DungeonRightTreasurePanel : public DungeonRightPanel
{
public:
    using DungeonRightPanel::DungeonRightPanel;
    void build() override;

private:
    void show() override;

    int64_t shown_ = -1; // pieces, before the last one was taken
};

}
