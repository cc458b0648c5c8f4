/*
 * Scenes of the exploration, on both the current and the older screen. playerOptions() supplies
 * the heroes, the items and the world's seed. From there a script either calls openExploration(),
 * which stores four bosses and some points before the screen opens, or explores by tapping and
 * meets what the world holds. Server state is changed before the screen that shows it is opened,
 * except where a scene is about a change that happens later.
 */
#include "app/manager/screens/explore.h"
#include "Stop.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/stores.h"
#include "app/manager/screens/collection.h"
#include "app/manager/screens/store.h"
#include "app/views/result/older.h"
#include "save/explore.pb.h"
#include "server/lineup.h"
#include "vz/Stage.h"

/// A player with three upgraded heroes.
static Player::Options playerOptions(uint64_t seed = 7)
{
    // The seed goes into the world, and the scenes depend on it: those that tap an attack use 7,
    // the two bag scenes use 8. Another seed may lead the same taps to another find.
    return {.has = {{ITEM_VITALITY_ENTRY, 48}, {ITEM_EXPLORE_FIGHT, 12}, {ITEM_EXPLORE_ACTION, 9}},
            .level = 57,
            .prepare =
                [](server::Player& role) {
                    auto& units = *server::lineupOf(role, 0).mutable_units();
                    int place = 0;
                    for (int64_t entry : {3011, 2091, 3201}) {
                        // Changes the hero if the player already owns it, so that no second one
                        // with the same entry is added.
                        auto& hero = role.hero(entry) ? *role.changeHero(entry) : role.addHero(entry);
                        hero.set_level(57);
                        hero.set_grade(7);
                        // Set() replaces an existing element and does not grow the list, so the
                        // lineup must already have at least three places.
                        units.Set(place++, entry);
                    }
                    *role.changeInfo().mutable_units() = units;
                },
            .world = {.seed = seed}};
}

// Input for addBoss(). Time is relative to the server's clock, and health is a share from 0 to 1
// of the maximum that addBoss() works out from the level.
struct FoundBoss
{
    int64_t entry, level;
    double health;   // the share that is left
    int64_t minutes; // until it leaves
    bool isOwn;      // found by the player, not by a bot
};

// Stores a boss in three places that must agree on its number: the server's counter, the boss's
// own record and the player's list of bosses. The player is also added as a guest, whoever owns
// the boss.
static void addBoss(Player& player, const FoundBoss& found)
{
    auto& bosses = player.server->state.change<save::ExploreBosses>();
    // Raised first, because the new value is the number under which the boss is stored below.
    bosses.set_last(bosses.last() + 1);
    auto& boss = player.server->state.change<save::ExploreBoss>(bosses.last());
    boss.add_guests(player.role().info().id());
    player.role().state.change<save::Explorer>().add_bosses(bosses.last());
    auto& info = *boss.mutable_info();
    info.set_boss_id(bosses.last());
    info.set_boss_entry(found.entry);
    info.set_boss_level(found.level);
    info.set_boss_owner(found.isOwn ? player.role().info().id() : server::Bots::FIRST_ID);
    info.set_boss_owner_name("小滿");
    // Later bosses get earlier times: number 1 was found a minute ago, number 4 four minutes ago.
    info.set_boss_create_time(player.server->now() - 60 * bosses.last());
    info.set_boss_boss_dateline(player.server->now() + 60 * found.minutes);
    auto& unit = *info.mutable_boss_npc_hp()->add_deltas();
    unit.set_pos(2);
    // Level 42 gives a maximum of 840000, and a share of .6 leaves 504000. The cast drops any
    // fraction.
    unit.set_max_hp(20000 * found.level);
    unit.set_hp(static_cast<int64_t>(static_cast<double>(unit.max_hp()) * found.health));
}

/// Opens the exploration with some bosses and points.
static Player& openExploration(Player& player, const vz::Screen<ExploreReturn>& screen = EXPLORE_VIEW)
{
    // The four differ in what a list has to show: owned or found by a bot, untouched, damaged, 4
    // minutes from leaving, and with no health left.
    addBoss(player, {.entry = 3, .level = 42, .health = .6, .minutes = 84, .isOwn = true});
    addBoss(player, {.entry = 9, .level = 38, .health = 1, .minutes = 185, .isOwn = false});
    addBoss(player, {.entry = 5, .level = 35, .health = .4, .minutes = 4, .isOwn = true});
    addBoss(player, {.entry = 12, .level = 44, .health = 0, .minutes = 200, .isOwn = false});
    player.changes([](server::Player& role) {
        auto& own = role.state.change<save::Explorer>();
        own.set_points(9500);
        own.set_level(role.level());
        own.mutable_today()->set_points(8000);
        own.mutable_today()->set_damage(3200000);
    });
    return player.opens(screen, {}).waits(2);
}

static const Stop land{"explore", playerOptions(), [](Player& player) { openExploration(player); }};
static const Stop bosses{"explore_bosses", playerOptions(),
                         [](Player& player) { openExploration(player).taps("大傢伙").waits(1); }};
// Skips openExploration(), so the boss is one met by exploring and not one of the four prepared
// ones.
static const Stop boss{"explore_boss", playerOptions(), [](Player& player) {
                           player.opens(EXPLORE_VIEW, {}).waits(1).tapsPicture("ui/func_explore").waits(5);
                       }};
// Apart from the seed, this differs from the boss scene in the stored step count of 1 and in the
// shorter wait.
static const Stop bag{"explore_bag", playerOptions(8), [](Player& player) {
                          player.changes(
                              [](server::Player& role) { role.state.change<save::Explorer>().set_steps(1); });
                          player.opens(EXPLORE_VIEW, {}).waits(1).tapsPicture("ui/func_explore").waits(2.6);
                      }};
// The same tap as in the boss scene, but stopped after .2 seconds, while the walk has only begun.
static const Stop walk{"explore_walk", playerOptions(), [](Player& player) {
                           player.opens(EXPLORE_VIEW, {}).waits(1).tapsPicture("ui/func_explore").waits(.2);
                       }};
static const Stop prizes{"explore_prizes", playerOptions(),
                         [](Player& player) { openExploration(player).taps("積分獎勵").waits(1); }};
static const Stop ranking{"explore_ranking", playerOptions(),
                          [](Player& player) { openExploration(player).taps("排行榜").waits(2); }};
static const Stop tickets{"explore_tickets", playerOptions(), [](Player& player) {
                              player.opens(EXPLORE_VIEW, {}).waits(1).tapsPicture("ui/func_explore").waits(5);
                              // Takes all 12 that playerOptions() gave, so the attack is tapped
                              // with none left. The two numbers must stay equal.
                              player.changes([](server::Player& role) { role.pay({{ITEM_EXPLORE_FIGHT, 12}}); });
                              player.taps("普通攻擊").waits(1);
                          }};
static const Stop fight{
    "explore_fight", playerOptions(), [](Player& player) {
        player.opens(EXPLORE_VIEW, {}).waits(1).tapsPicture("ui/func_explore").waits(5).taps("普通攻擊").waits(8);
    }};
static const Stop fought{
    "explore_result", playerOptions(), [](Player& player) {
        player.opens(EXPLORE_VIEW, {}).waits(1).tapsPicture("ui/func_explore").waits(5).taps("普通攻擊").waits(6);
        // Taps the picture that skips the fight, then leaves time for the result to appear.
        player.tapsPicture("fight_btn_text_pass.png").waits(4);
    }};
static const Stop detail{"explore_detail", playerOptions(),
                         [](Player& player) { player.opens(BOSS_DETAIL_VIEW, 9111).waits(1); }};
static const Stop hour{"explore_hour", playerOptions(), [](Player& player) {
                           openExploration(player);
                           // Only the beginning of a touch is sent, so the finger is still down
                           // when the script ends.
                           vz::Stage::get().touch(vz::Touch::Began, {60, 40});
                           player.waits(.2);
                       }};
/// A friend has shared a boss.
static const Stop news{"explore_news", playerOptions(), [](Player& player) {
                           // Lets the game run for a while before the message arrives. Fields of
                           // the boss that are not set below keep their protobuf defaults.
                           player.waits(3);
                           msg::ExploreBossIsSharedNotify notice;
                           notice.mutable_boss_info()->set_boss_entry(9);
                           notice.mutable_boss_info()->set_boss_level(38);
                           notice.mutable_boss_info()->set_boss_owner_name("小滿");
                           player.role().send(notice);
                           player.waits(2);
                       }};
static const Stop store{"explore_store", playerOptions(),
                        [](Player& player) { player.opens(STORE_VIEW, STORE_MI_JING_REWARD_ENTRY).waits(1); }};

static const Stop olderLand{"explore_older", playerOptions(),
                            [](Player& player) { openExploration(player, OLDER_EXPLORE_VIEW); }};
static const Stop olderWay{"explore_older_way", playerOptions(),
                           [](Player& player) { openExploration(player, OLDER_EXPLORE_VIEW).taps("出發").waits(1); }};
static const Stop olderBoss{"explore_older_boss", playerOptions(), [](Player& player) {
                                player.opens(OLDER_EXPLORE_VIEW, {}).waits(1).taps("出發").taps("探索").waits(4);
                            }};
static const Stop olderBag{"explore_older_bag", playerOptions(8), [](Player& player) {
                               player.changes(
                                   [](server::Player& role) { role.state.change<save::Explorer>().set_steps(1); });
                               player.opens(OLDER_EXPLORE_VIEW, {}).waits(1).taps("出發").taps("探索").waits(3);
                           }};
static const Stop olderRules{"explore_older_rules", playerOptions(),
                             [](Player& player) { openExploration(player, OLDER_EXPLORE_VIEW).taps("規則").waits(1); }};
static const Stop olderSteps{"explore_older_steps", playerOptions(), [](Player& player) {
                                 player.changes([](server::Player& role) {
                                     // Uses up the 9 actions from playerOptions() and adds 3 of
                                     // another item in their place, before the screen opens.
                                     role.pay({{ITEM_EXPLORE_ACTION, 9}});
                                     role.add(ITEM_EXPLORE_ACTION_PAPER, 3);
                                 });
                                 openExploration(player, OLDER_EXPLORE_VIEW).taps("出發").waits(1);
                             }};
static const Stop olderResult{"result_older_explore", playerOptions(), [](Player& player) {
                                  // Called before the fight begins, since it affects the result
                                  // panel that opens at its end.
                                  result::useOlderPanelNext();
                                  player.opens(OLDER_EXPLORE_VIEW, {}).waits(1).taps("出發").taps("探索").waits(4);
                                  player.taps("普通攻擊").waits(6).tapsPicture("fight_btn_text_pass.png").waits(4);
                              }};
