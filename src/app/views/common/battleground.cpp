#include "app/views/common/battleground.h"
#include "vz/Stage.h"

void addBattleground(vz::Node& on, const battle::BackgroundOptions& ground)
{
    constexpr int BEHIND = -5;
    constexpr float HIGHER = 152, ZOOM = .84f; // cards cover the lower part of the screen
    float left = (on.size.w - vz::Stage::get().size.w * ZOOM) / 2;
    on.add({.at = {left, HIGHER}, .anchor = {0, 0}, .z = BEHIND, .scale = ZOOM},
           vz::make<battle::BattleBGMultiLayer>(ground));
}
