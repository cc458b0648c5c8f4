#pragma once
#include "vz/Node.h"
#include <string_view>

/// Behind everything else on a node as large as the screen: where a fight takes place, as it looks when it begins.
/// "ui/battle_", "ui/battle_mine_" and so on.
void addBattleground(vz::Node& on, std::string_view place);
