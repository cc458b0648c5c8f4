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

/// Most of the player's blows are plain ones, for which he runs to the monster. For variety, his second blow is a
/// special attack and misses, unless it ends the fight. In the first lane his first blow is a special attack, too.
static Blow playersBlow(int number, bool isInFirstLane, bool isLast)
{
    bool isSecond = number == 2;
    bool isSpecial = isSecond || (number == 1 && isInFirstLane);
    bool isDodged = isSecond && !isLast;
    return isSpecial ? specialAttack(isDodged) : Blow{.run = 200};
}

std::vector<Blow> duelAnimation(const TeamPVEFieldModel::FightShowInfo& fight, int64_t power, int64_t otherPower,
                                vz::Random& random)
{
    struct Side
    {
        int64_t hp, hpAtEnd, maxHp;
    };
    Side player{.hp = fight.leftHPMax, .hpAtEnd = fight.leftHP, .maxHp = fight.leftHPMax};
    Side monster{.hp = fight.rightHPMax, .hpAtEnd = fight.rightHP, .maxHp = fight.rightHPMax};
    int count = 2 * exchangeCount(power, otherPower);
    if (fight.isLeft) // the player wins, so the monster doesn't strike back at the end
        count--;
    std::vector<Blow> blows;
    for (int step = 1; step <= count; step++) {
        bool isByPlayer = step % 2 == 1, isLast = step == count;
        Blow blow = isByPlayer ? playersBlow((step + 1) / 2, fight.npc_line == 0, isLast) : Blow{.effect = "sh110020"};
        blow.isByPlayer = isByPlayer;
        blow.isLast = isLast;

        auto& target = isByPlayer ? monster : player;
        // If the loser's last blow misses, the winner keeps more health than in the result, which does no harm.
        bool isLastOfItsSide = step >= count - 1;
        if (!blow.isDodged && isLastOfItsSide) {
            target.hp = target.hpAtEnd;
        } else if (!blow.isDodged) {
            int64_t loss = target.hp - target.hpAtEnd;
            int64_t leftForLater = loss / 3; // at least
            target.hp = random.between(target.hpAtEnd + leftForLater, target.hp);
        }
        blow.hp = target.hp;
        blow.maxHp = target.maxHp;
        blows.push_back(blow);
    }
    return blows;
}
