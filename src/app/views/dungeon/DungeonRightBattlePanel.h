/*
 * Declares the fight step's panel, which builds the common frame and then asks the model for
 * battle data.
 */
#pragma once
#include "app/views/dungeon/DungeonRightPanel.h"

namespace dungeon {

/// A step with a fight.
class DungeonRightBattlePanel : public DungeonRightPanel
{
public:
    using DungeonRightPanel::DungeonRightPanel;
    void build() override;

private:
    void show() override;
    void addSweepButton();
    void showFoes(int64_t group);
};

}
