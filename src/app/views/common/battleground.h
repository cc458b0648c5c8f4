#pragma once
#include "app/views/battle/BattleBG.h"

/// Behind everything else on a node as large as the screen: where a fight takes place, as it looks when it begins. It
/// stands higher than there: the foot of the screen is full of cards.
void addBattleground(vz::Node& on, const battle::BackgroundOptions& ground);
