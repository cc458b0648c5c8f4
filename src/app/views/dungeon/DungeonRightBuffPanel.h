#pragma once
#include "app/views/dungeon/DungeonRightPanel.h"

namespace dungeon {

/// A step with three bowls of soup; the player chooses one as a buff for the rest of the run.
class DungeonRightBuffPanel : public DungeonRightPanel
{
public:
    using DungeonRightPanel::DungeonRightPanel;
    void build() override;

private:
    void show() override;
    void addBowl(int64_t index, vz::Vec2 at);
    void onBuffTaken();

    std::vector<vz::Button*> bowls_;
    int64_t chosen_ = 0;
};

}
