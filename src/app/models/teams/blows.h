#pragma once
#include "app/models/teams/TeamPVEFieldModel.h"

namespace vz {
class Random;
}

/// One of the blows with which an already decided fight is animated. The player strikes first, then the sides
/// alternate, and the winner strikes last.
struct Blow
{
    bool isByPlayer = true;
    const char* skill = "skill0";
    float run = 0;           // distance towards the opponent before the blow
    const char* effect = ""; // shown on the target
    float height = 0;        // of `effect`
    float windUp = .2f, reaction = .5f, pause = .5f;
    bool isDodged = false, isLast = false;
    int64_t hp = 0, maxHp = 0; // the target's, after the blow
    bool isCrit() const { return maxHp - hp > 50000; }
};
/// The closer the two powers, the more blows. Without both powers each side strikes once.
std::vector<Blow> duelAnimation(const TeamPVEFieldModel::FightShowInfo& fight, int64_t power, int64_t otherPower,
                                vz::Random& random);
