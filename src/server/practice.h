#pragma once
#include "app/rules/practice.h"
#include "server/Player.h"

namespace server {

/// What a hero's runes, training and spirit make him stronger by.
Gains practiced(Player& player, int64_t hero);
/// Levels of a spell, by its place from 0, beyond what his grade brings.
int64_t learnedLevels(Player& player, int64_t hero, int place);

}
