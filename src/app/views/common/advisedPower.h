#pragma once
#include "vz/Node.h"

enum class Ground { Dark, Parchment };

/// Shows the power that the game advises for a fight. The number is green when the player has it, otherwise red.
void showAdvisedPower(vz::Node& on, vz::Place place, int64_t power, Ground ground = Ground::Dark);
