#include "app/manager/screens/bounty.h"
#include "Stop.h"
#include "message/bounty.pb.h"

static const Player::Options HUNTER{.level = 60, .prepare = [](server::Player& role) {
                                        role.state.get<msg::BountyEnterRes>().mutable_stats()->set_points(120);
                                    }};
static const Stop board{"bounty", HUNTER, [](Player& player) {
                            player.opens(BOUNTY_VIEW).waits(2);
                            player.changes([](server::Player& role) {
                                role.state.get<msg::BountyEnterRes>().mutable_enemy(0)->set_fighted(1);
                            });
                            player.goesBack().waits(1).opens(BOUNTY_VIEW).waits(2);
                        }};
static const Stop prizes{"bounty_rewards", HUNTER,
                         [](Player& player) { player.opens(BOUNTY_VIEW).waits(2).taps("積分獎勵").waits(1); }};
static const Stop ranking{"bounty_ranking", HUNTER,
                          [](Player& player) { player.opens(BOUNTY_VIEW).waits(2).taps("排行榜").waits(2); }};
