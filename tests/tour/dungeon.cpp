/*
 * Scenes of the dungeon screen at chosen steps of a run. before() makes a player whose stored
 * progress ends just short of a step, and openDungeon() shows it, either as the whole script or as
 * its start. Two scenes on step 1 set their own team first, and one of them plays a fight to its
 * end.
 */
#include "app/manager/screens/dungeon.h"
#include "Stop.h"
#include "app/manager/constants/items.h"
#include "drummer.h"
#include "message/dungeon.pb.h"
#include "save/save.pb.h"

/// A player before this step of the dungeon.
template<int64_t Step>
static Player::Options before()
{
    // Step is a template parameter, so the lambda can use it without a capture.
    return {
        .has = {{ITEM_DIAMOND_ENTRY, 3000}, {ITEM_GOLD_ENTRY, 8600}}, .level = 60, .prepare = [](server::Player& role) {
            addDrummer(role);
            auto& run = role.state.change<msg::DungeonBaseInfo>();
            // For step 11 this stores a progress of 10 and, by integer division, 5 fights, which
            // is the number of odd steps below 11. Step 1 gives 0 for both.
            run.set_current_progress(Step - 1);
            run.set_fight_progress(Step / 2);
            run.set_refresh_clean_fight_progress(9);
            run.set_can_clean_fight_progress(9);
            run.set_treasure_map_progress(4);
            auto& buff = *run.add_buff_list();
            buff.set_catalog(3);
            buff.set_value(10);
        }};
}

static void openDungeon(Player& player)
{
    player.opens(DUNGEON_VIEW).waits(2);
}

static const Stop fight{"dungeon", before<11>(), openDungeon};
static const Stop box{"dungeon_box", before<10>(), openDungeon};
static const Stop soup{"dungeon_soup", before<6>(), openDungeon};
static const Stop buffs{"dungeon_soup_buffs", before<6>(), [](Player& player) {
                            openDungeon(player);
                            player.taps("目前增益").waits(.5);
                        }};
static const Stop map{"dungeon_map", before<14>(), openDungeon};
static const Stop store{"dungeon_store", before<16>(), openDungeon};
static const Stop treasure{"dungeon_treasure", before<16>(), [](Player& player) {
                               openDungeon(player);
                               player.taps("地圖").waits(1);
                           }};
static const Stop reset{"dungeon_reset", before<16>(), [](Player& player) {
                            openDungeon(player);
                            player.taps("重置").waits(1);
                        }};
static const Stop won{"dungeon_won", before<1>(), [](Player& player) {
                          setTeam(player, OUR_HEROES);
                          player.changes([](server::Player& role) {
                              // Must be set before the fight starts, and so before the view is
                              // opened and the challenge tapped.
                              role.state.change<save::DungeonStep>().set_group(1001110); // weak enemies
                          });
                          player.opens(DUNGEON_VIEW).taps("挑戰").waits(3);
                          // The fight has no fixed length here, so the script waits for the button
                          // text to show up, then 3 seconds more.
                          player.waitsFor([&] { return player.sees("繼續"); }, 600).waits(3);
                      }};
static const Stop team{"dungeon_team", before<1>(), [](Player& player) {
                           setTeam(player, OUR_HEROES);
                           player.opens(DUNGEON_VIEW).taps("調整隊伍").waits(2);
                       }};
