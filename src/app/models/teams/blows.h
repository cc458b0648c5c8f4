#pragma once
#include "app/models/teams/TeamPVEFieldModel.h"

namespace vz {
class Random;
}

/// One of the blows into which a decided fight is spread out for show. The player strikes first, then they take turns,
/// and the last blow is the winner's.
struct Blow
{
    bool isByPlayer = true;
    const char* skill = "skill0";
    float run = 0;           // towards the other, before it
    const char* effect = ""; // on whom it meets
    float height = 0;        // of the effect
    float windUp = .2f, reaction = .5f, pause = .5f;
    bool isDodged = false, isLast = false;
    int64_t hp = 0, maxHp = 0; // of whom it meets, afterwards
    bool isCrit() const { return maxHp - hp > 50000; }
};
/// Evenly matched sides exchange more of them; without both powers there is one exchange.
std::vector<Blow> blowsOf(const TeamPVEFieldModel::FightShowInfo& fight, int64_t power, int64_t otherPower,
                          vz::Random& random);
