#include "app/manager/screens/powerrace.h"
#include "../field.h"
#include "Stop.h"

static const Player::Options RACER{.level = 24, .prepare = practised};

static const Stop places{"power", RACER,
                         [](Player& player) { player.opens(POWER_RANKING_VIEW, RankingReturn()).waits(2); }};
static const Stop goals{"power_goals", RACER, [](Player& player) {
                            player.opens(POWER_RANKING_VIEW, RankingReturn()).taps("戰力獎勵").waits(3);
                        }};
static const Stop hero{"power_hero", RACER, [](Player& player) {
                           player.opens(POWER_RANKING_VIEW, RankingReturn()).taps("大獎魔導士").waits(2);
                       }};
static const Stop rules{"power_rules", RACER, [](Player& player) {
                            player.opens(POWER_RANKING_VIEW, RankingReturn()).taps("規則").waits(1);
                        }};
