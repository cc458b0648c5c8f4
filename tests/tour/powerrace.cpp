/*
 * Defines four stops on the power ranking screen. Each opens it afresh, and three of them then tap
 * one label before a final wait.
 */
#include "app/manager/screens/powerrace.h"
#include "../copyBotHeroes.h"
#include "Stop.h"

// Defined above the stops because objects in one file are initialised from top to bottom, and each
// stop takes this one.
static const Player::Options OPTIONS{.level = 24, .prepare = copyBotHeroes};

static const Stop places{"power", OPTIONS,
                         [](Player& player) { player.opens(POWER_RANKING_VIEW, RankingReturn()).waits(2); }};
static const Stop goals{"power_goals", OPTIONS, [](Player& player) {
                            player.opens(POWER_RANKING_VIEW, RankingReturn()).taps("戰力獎勵").waits(3);
                        }};
static const Stop hero{"power_hero", OPTIONS, [](Player& player) {
                           player.opens(POWER_RANKING_VIEW, RankingReturn()).taps("大獎魔導士").waits(2);
                       }};
static const Stop rules{"power_rules", OPTIONS, [](Player& player) {
                            player.opens(POWER_RANKING_VIEW, RankingReturn()).taps("規則").waits(1);
                        }};
