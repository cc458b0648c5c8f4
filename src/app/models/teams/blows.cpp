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

static Blow specialAttack(bool isDodged)
{
    return {.skill = "skill1",
            .effect = isDodged ? "" : "sh803111",
            .height = 100,
            .windUp = 1,
            .reaction = 1,
            .pause = 1.2f,
            .isDodged = isDodged};
}

/// Both strike in turn, the player first. His first blow in the first lane and his second one are special attacks; the
/// second misses, unless it decides the fight.
std::vector<Blow> duelAnimation(const TeamPVEFieldModel::FightShowInfo& fight, int64_t power, int64_t otherPower,
                                vz::Random& random)
{
    struct Side
    {
        int64_t hp, hpAtEnd, maxHp;
    };
    Side player{.hp = fight.leftHPMax, .hpAtEnd = fight.leftHP, .maxHp = fight.leftHPMax};
    Side monster{.hp = fight.rightHPMax, .hpAtEnd = fight.rightHP, .maxHp = fight.rightHPMax};
    int count = 2 * exchangeCount(power, otherPower) - (fight.isLeft ? 1 : 0); // so that the winner strikes last
    std::vector<Blow> blows;
    for (int step = 1; step <= count; step++) {
        bool isByPlayer = step % 2 == 1, isLast = step == count;
        bool isPlayersFirst = step == 1, isPlayersSecond = step == 3;
        Blow blow;
        if (!isByPlayer)
            blow.effect = "sh110020";
        else if (isPlayersSecond || (isPlayersFirst && fight.npc_line == 0))
            blow = specialAttack(isPlayersSecond && !isLast);
        else
            blow.run = 200;
        blow.isByPlayer = isByPlayer;
        blow.isLast = isLast;

        auto& target = isByPlayer ? monster : player;
        bool isLastOfItsSide = step >= count - 1;
        if (!blow.isDodged) // at least a third of the loss is left for the end
            target.hp = isLastOfItsSide ? target.hpAtEnd
                                        : random.between(target.hpAtEnd + (target.hp - target.hpAtEnd) / 3, target.hp);
        blow.hp = target.hp;
        blow.maxHp = target.maxHp;
        blows.push_back(blow);
    }
    return blows;
}
