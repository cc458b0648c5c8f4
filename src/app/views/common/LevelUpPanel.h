#pragma once
#include "app/views/common/Celebration.h"
#include "vz/Events.h"

/// The player has closed the celebration of a new level.
inline constexpr vz::Event<> TEAM_UP_SHOW_PANEL_CLOSE_EVENT{"TEAM_UP_SHOW_PANEL_CLOSE_EVENT"};

/// Celebrates the player's new level: level, energy and vitality before and now.
class LevelUpPanel : public Celebration
{
public:
    explicit LevelUpPanel(std::function<void()> closed);
    void build() override;
};
