/*
 * Pictures the tower: outside, on its various floors, during a sweep, after a defeat, and with its
 * store, ranking and older dialogs. atFloor builds the options for most stops by writing a whole
 * climb into the player's state before the game opens, and openTower then shows it. The status and
 * floor given to atFloor decide what the tower offers, so the labels a stop taps depend on them.
 * The older dialogs are created directly from made-up figures.
 */
#include "app/manager/screens/pagoda.h"
#include "../team_fight.h"
#include "Stop.h"
#include "app/config/texts.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/rankings.h"
#include "app/manager/screens/rankings.h"
#include "app/manager/screens/store.h"
#include "app/rules/pagoda.h"
#include "app/views/common/Role.h"
#include "app/views/pagoda/older.h"
#include "message/pagoda.pb.h"
#include "save/pagoda.pb.h"
#include "server/lineup.h"

/// A player who has finished four chapters of the tower and is inside the fifth.
static Player::Options atFloor(int64_t status, int64_t floor)
{
    // Both values are captured by copy, because the function runs after atFloor has returned.
    return {.level = 57, .prepare = [status, floor](server::Player& role) {
                // The line-up comes first; the wounds below are given to the heroes in it.
                fillEvenLineup(role, 55, 6);
                auto& info = role.state.change<msg::PagodaEnterRes>();
                // Gives the chapters a mix of rewards. Chapters 1 and 2 have 21 and 33 stars and
                // are claimed, chapter 3 has 33 and is ready to be claimed, and chapter 4 has 20
                // and is still shut.
                for (int64_t entry = 1; entry <= 4; entry++) {
                    auto& chapter = *info.add_chapters();
                    chapter.set_entry(entry);
                    chapter.set_stars(entry == 4 ? 20 : entry == 3 ? 33 : entry == 2 ? 33 : 21);
                    chapter.set_can_get(entry == 4 ? paradise::SHUT : entry == 3 ? paradise::READY : paradise::CLAIMED);
                }
                info.set_status(status);
                // A status of zero means that no climb is under way: the floor is 0, and buffs,
                // wounds and stars are left out.
                info.set_floor_entry(status ? floor : 0);
                if (!status)
                    return;
                auto& climb = *info.mutable_arg();
                climb.set_star_rest(13);
                // The values grow with the kind: 2 for kind 0, 8 for kind 3 and 10 for kind 4.
                for (int64_t kind : {0, 3, 4}) {
                    auto& buff = *climb.add_buffs();
                    buff.set_catalog(kind);
                    buff.set_buff_value(2 * kind + 2);
                }
                // Each hero has 30 less life than the one before: 90, 60, 30, and then 0 from the
                // fourth on, so the pictures show healthy, wounded and fallen heroes. max keeps it
                // from going below 0.
                int64_t life = 90;
                for (int64_t hero : role.info().units()) {
                    auto& wound = *climb.add_wounds();
                    wound.set_hero(hero);
                    wound.set_life(life);
                    life = std::max<int64_t>(0, life - 30);
                }
                // Three stars on each of the 28 floors from 35 to 62. The sweep stops start at
                // floor 35, the first of these.
                for (int64_t entry = 35; entry < 63; entry++)
                    (*role.state.change<save::Pagoda>().mutable_stars())[entry] = 3;
            }};
}

static Player& openTower(Player& player)
{
    return player.opens(PARADISE_VIEW).waits(2);
}

// Chapter 4 begins at floor 64.
static const Stop outside{"paradise", atFloor(paradise::OUTSIDE, 0), [](Player& player) { openTower(player); }};
static const Stop guard{"paradise_tower", atFloor(paradise::INSIDE, 72), [](Player& player) { openTower(player); }};
// The stops from here on depend on what their floor holds: foes to challenge on 70, buffs to
// choose on 67 and a box to open on 65. Another floor may lack the label that is tapped.
static const Stop foes{"paradise_foes", atFloor(paradise::INSIDE, 70),
                       [](Player& player) { openTower(player).taps("挑戰").waits(2); }};
static const Stop buffs{"paradise_buffs", atFloor(paradise::INSIDE, 67),
                        [](Player& player) { openTower(player).taps("選增益").waits(2); }};
static const Stop box{"paradise_box", atFloor(paradise::INSIDE, 65),
                      [](Player& player) { openTower(player).taps("開 箱").waits(2); }};
static const Stop sweep{"paradise_sweep", atFloor(paradise::INSIDE, 35),
                        [](Player& player) { openTower(player).taps("快速爬塔").waits(1).taps("出 發").waits(2); }};
static const Stop sweptBuffs{
    "paradise_sweep_buffs", atFloor(paradise::INSIDE, 35), [](Player& player) {
        // Repeats the steps of paradise_sweep and goes on to the buffs from its result.
        openTower(player).taps("快速爬塔").waits(1).taps("出 發").waits(2).taps("去選增益").waits(1);
    }};
static const Stop newLamp{"paradise_new_lamp", atFloor(paradise::FIRST_TOP, 92),
                          [](Player& player) { openTower(player); }};
static const Stop team{"paradise_enemy", atFloor(paradise::INSIDE, 70), [](Player& player) {
                           openTower(player).taps("挑戰").waits(2);
                           // The foes have no label to tap, so the top view is searched for a
                           // figure that reacts to clicks and whose parent is narrower than 300.
                           // The result is dereferenced at once, so the wait above must be long
                           // enough for the foes to appear.
                           player.taps(*app.scene->getTopView()->find([](vz::Node& node) {
                               auto role = dynamic_cast<Role*>(&node);
                               return role && role->onClick && role->parent()->size.w < 300;
                           }));
                           player.waits(1);
                       }};
static const Stop store{"paradise_store", {.has = {{ITEM_PAGODA_COIN_ENTRY, 2340}}, .level = 57}, [](Player& player) {
                            // Set on the server before the store opens, so the store is built for
                            // a player whose best floor is 72. The ranking below does the same.
                            player.role().state.change<save::Pagoda>().set_best(72);
                            player.opens(STORE_VIEW, STORE_QUENMARO_REWARD_ENTRY).waits(2);
                        }};
static const Stop ranking{"paradise_ranking", {.level = 57}, [](Player& player) {
                              player.role().state.change<save::Pagoda>().set_best(72);
                              player.opens(RANKING_VIEW, RANKING_PARADISE).waits(2);
                          }};
// Older screens.
static const Stop fast{"pagoda_fast", atFloor(paradise::OUTSIDE, 0), [](Player& player) {
                           // Filled with fixed figures, so this dialog needs no climb on the
                           // server: 9 floors, three heroes and a history of 14.
                           vz::make<pagoda::ParadiseFastFloorDialog>(
                               pagoda::ParadiseFastFloorDialog::FastFloorInfo{
                                   .fastFloor = 9, .todayRole = {3011, 4011, 4101}, .history = 14})
                               ->open();
                           player.waits(1);
                       }};
static const Stop more{"pagoda_boxes", atFloor(paradise::OUTSIDE, 0), [](Player& player) {
                           // An empty model is enough here. The dialog opens at 1, and the tap on
                           // +10 then raises the amount.
                           vz::make<pagoda::ExtraRewardsOpenDialog>(std::make_shared<PagodaModel>(), 1)->open();
                           player.waits(1).taps("+10").waits(1);
                       }};
// Uses a development world with a fixed seed, and only the best floor is set, without a climb from
// atFloor.
static const Stop older{"pagoda_older",
                        {.level = 57,
                         .prepare = [](server::Player& role) { role.state.change<save::Pagoda>().set_best(31); },
                         .world = {.isDevelopment = true, .seed = 7}},
                        [](Player& player) { player.opens(OLDER_TOWER_VIEW).waits(1); }};
static const Stop rules{"pagoda_rules", atFloor(paradise::OUTSIDE, 0), [](Player& player) {
                            vz::make<pagoda::ParadiseRuleDialog>(text(1505), text(1506))->open();
                            player.waits(1);
                        }};
static const Stop fallen{"paradise_revive", atFloor(paradise::DEFEATED, 70), [](Player& player) { openTower(player); }};
// Starts from the same defeat as paradise_revive, but gives up with 到此為止 to reach what follows.
static const Stop bargains{"paradise_bargains", atFloor(paradise::DEFEATED, 70),
                           [](Player& player) { openTower(player).taps("到此為止").waits(2); }};
