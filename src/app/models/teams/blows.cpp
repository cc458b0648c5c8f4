#include "app/models/teams/blows.h"
#include "vz/Random.h"

/// How many times both sides strike: the more even their powers, the more often.
static int exchangeCount(int64_t power, int64_t otherPower)
{
    if (power <= 0 || otherPower <= 0)
        return 1;
    double ratio = static_cast<double>(std::max(power, otherPower)) / static_cast<double>(std::min(power, otherPower));
    return ratio >= 2 ? 1 : ratio >= 1.5 ? 2 : 3;
}

/// Both strike in turn, the player first. His first blow in the first lane and his second one are special attacks; the
/// second misses, unless it decides the fight.
std::vector<Blow> duelAnimation(const TeamPVEFieldModel::FightShowInfo& fight, int64_t power, int64_t otherPower,
                                vz::Random& random)
{
    struct Side
    {
        int64_t now, end, most;
    };
    Side player{fight.leftHPMax, fight.leftHP, fight.leftHPMax};
    Side monster{fight.rightHPMax, fight.rightHP, fight.rightHPMax};
    int count = 2 * exchangeCount(power, otherPower) - (fight.isLeft ? 1 : 0); // so that the winner strikes last
    std::vector<Blow> blows;
    for (int step = 1; step <= count; step++) {
        Blow blow{.isByPlayer = step % 2 == 1, .isLast = step == count};
        if (!blow.isByPlayer) {
            blow.effect = "sh110020";
        } else if (step == 3 || (step == 1 && fight.npc_line == 0)) {
            blow.skill = "skill1";
            blow.windUp = blow.reaction = 1;
            blow.pause = 1.2f;
            blow.isDodged = step == 3 && !blow.isLast;
            blow.effect = blow.isDodged ? "" : "sh803111";
            blow.height = 100;
        } else {
            blow.run = 200;
        }
        auto& met = blow.isByPlayer ? monster : player;
        if (step >= count - 1 && !blow.isDodged)
            met.now = met.end;
        else if (!blow.isDodged)
            // At least a third of the loss is left for the end.
            met.now = random.between(met.end + (met.now - met.end) / 3, met.now);
        blow.hp = met.now;
        blow.maxHp = met.most;
        blows.push_back(blow);
    }
    return blows;
}
