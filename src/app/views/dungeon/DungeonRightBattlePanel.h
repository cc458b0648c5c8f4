#pragma once
#include "app/views/dungeon/DungeonRightPanel.h"

namespace dungeon {

/// Who bars the way, and the fight with them.
class DungeonRightBattlePanel : public DungeonRightPanel
{
public:
    using DungeonRightPanel::DungeonRightPanel;
    void build() override;

private:
    void show() override;
    void showFoes(int64_t group);
};

}
