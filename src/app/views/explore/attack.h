#pragma once
#include "app/views/explore/boss.h"
#include <span>

namespace explore {

/// Shows what an attack costs, updated every second.
void showCost(vz::Node& on, const vz::Place& place, ExploreAttack attack, float size);
/// Where the player attacks a boss, and returns to after the fight.
enum class From { Stage, List };
/// Starts an attack. If it isn't possible, says why, or offers tickets.
void attack(ExploreModel& model, ExploreAttack attack, const Boss& boss, From from);

/// The player's tickets, with a button to get more.
class Tickets : public vz::Node
{
public:
    Tickets() : Node(vz::Size{160, 40}) {}
    void build() override;

private:
    void refresh();
    vz::Label* label_ = nullptr;
};

/// A button for the line-up, which opens it for the fight against a boss if there is one. Its red dot says that there
/// is room for another hero.
vz::Button* lineupButton(vz::Node& on, const vz::Place& place, const Boss* against = nullptr);

/// Places for three heroes of the line-up.
struct Stand
{
    vz::Vec2 at;
    float zoom;
    bool looksLeft = false;
};
std::vector<Role*> showTeam(vz::Node& on, std::span<const Stand> stands);

}
