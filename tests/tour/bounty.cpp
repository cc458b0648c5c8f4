/*
 * Puts the bounty board into a chosen state for the board, prize and ranking stops, and changes
 * the board repeatedly with a richer player in the last one.
 */
#include "app/manager/screens/bounty.h"
#include "Stop.h"
#include "app/manager/constants/items.h"
#include "message/bounty.pb.h"

static const Player::Options OPTIONS{.level = 60};

/// Opens the bounty board with some points.
static Player& openBoard(Player& player)
{
    // The first visit comes before the change because mutable_enemy(0) and mutable_enemy(2) need
    // at least three enemies in the state; protobuf does not add elements by index.
    player.opens(BOUNTY_VIEW, {}).waits(2);
    player.changes([](server::Player& role) {
        auto& board = role.state.change<msg::BountyEnterRes>();
        board.mutable_stats()->set_points(120);
        board.mutable_stats()->set_points_reward_stats(1);
        board.mutable_stats()->set_ss_num(3);
        board.mutable_enemy(0)->set_fighted(1);
        board.mutable_enemy(2)->set_quality(4);
    });
    // Leaves the view and enters it again, so that it opens with the changed values.
    return player.goesBack().waits(1).opens(BOUNTY_VIEW, {}).waits(2);
}

static const Stop board{"bounty", OPTIONS, [](Player& player) { openBoard(player); }};
static const Stop prizes{"bounty_prizes", OPTIONS, [](Player& player) { openBoard(player).taps("積分獎勵").waits(1); }};
static const Stop ranking{"bounty_ranking", OPTIONS, [](Player& player) { openBoard(player).taps("排行榜").waits(2); }};
static const Stop many{"bounty_many",
                       {.has = {{ITEM_DIAMOND_ENTRY, 2000}},
                        .level = 60,
                        .prepare = [](server::Player& role) { role.changeInfo().set_vip(12); }},
                       [](Player& player) {
                           player.opens(BOUNTY_VIEW, {}).waits(2).taps("連續換榜").waits(1);
                           // The yellow button is tapped only if the question is on screen, so the
                           // stop also works when no confirmation is asked for.
                           if (player.sees("確定嗎"))
                               player.tapsPicture("ui/btn_yellow").waits(1);
                       }};
