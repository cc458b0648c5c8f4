#pragma once
#include "app/rules/practice.h"
#include "server/Player.h"

namespace server {

/// The attributes that a hero's runes, training and magic add.
AttributeBonuses practiceBonuses(Player& player, int64_t hero);
/// Levels of a spell, by its place from 0, that the hero has learned beyond those of the grade.
int64_t learnedLevels(Player& player, int64_t hero, int place);

}
