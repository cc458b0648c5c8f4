#include "../flip.h"
#include "Stop.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/notices.h"
#include "app/manager/constants/tasks.h"
#include "app/manager/screens/activity.h"
#include "app/models/home/Door.h"
#include "server/calendar.h"
#include "server/chat.h"
#include "server/tasks.h"

/// Evenings of the cards and of the eggs.
template<int64_t EVENING>
static const Player::Options GUEST{.has = {{ITEM_DIAMOND_ENTRY, 12480}, {FLIP_TICKET, 12}, {210, 2}},
                                   .level = 40,
                                   .prepare = [](server::Player& role) { role.server.setTime(EVENING); }};
constexpr int64_t JANUARY_21 = 1800558000, APRIL_21 = JANUARY_21 + 90 * vz::DAY; // 2027, at seven

static Player& visits(Player& player, int64_t function)
{
    Door::open(function);
    return player.waits(2);
}
static Player& plays(Player& player)
{
    return visits(player, FUNCTION_FLIP_CARDS);
}

static const Stop board{"flip", GUEST<JANUARY_21>, [](Player& player) { plays(player); }};
static const Stop won{"flip_won", GUEST<JANUARY_21>, [](Player& player) {
                          turnsPair(plays(player));
                          turns(player, firstDown(player));
                      }};
static const Stop miss{"flip_miss", GUEST<JANUARY_21>, [](Player& player) {
                           int first = firstDown(plays(player)), second = otherThan(player, first, false);
                           turns(player, first);
                           player.taps(cardAt(second)).waits(.5);
                       }};
static const Stop refresh{"flip_refresh", GUEST<JANUARY_21>,
                          [](Player& player) { plays(player).taps("重置").waits(1); }};
static const Stop buying{"flip_buying", GUEST<JANUARY_21>, [](Player& player) {
                             plays(player);
                             auto& stage = vz::Stage::get(); // the plus beside the tickets
                             stage.tap({stage.size.w / 2 - 354 * std::min(1.f, stage.size.w / 1136), 36});
                             player.waits(1);
                         }};
static const Stop over{"flip_over", GUEST<JANUARY_21>, [](Player& player) {
                           plays(player);
                           player.server->setTime(JANUARY_21 + 11 * vz::DAY);
                           vz::Clock::get().setServerTime(JANUARY_21 + 11 * vz::DAY);
                           player.waits(1.2);
                           vz::Stage::get().tap({330, 230});
                           player.waits(.5);
                       }};

static const Stop doubles{"activity_double",
                          {.level = 40,
                           .prepare =
                               [](server::Player& role) {
                                   constexpr int64_t JUNE_23 = 1782241200;
                                   role.server.setTime(JUNE_23);
                               }},
                          [](Player& player) { player.opens(ACTIVITY_VIEW, {}).waits(2).taps("退潮了").waits(2); }};

static Player& smashes(Player& player)
{
    return visits(player, FUNCTION_Egg);
}
static void pays(Player& player)
{
    player.changes([](server::Player& role) { server::count(role, TASK_RECHARGE, 1800); });
}

static const Stop eggs{"egg", GUEST<APRIL_21>, [](Player& player) { smashes(player); }};
static const Stop claim{"egg_claim", GUEST<APRIL_21>, [](Player& player) {
                            pays(player);
                            smashes(player);
                        }};
static const Stop swing{"egg_hit", GUEST<APRIL_21>, [](Player& player) {
                            smashes(player);
                            vz::Stage::get().tap({528, 165});
                            player.waits(.3);
                        }};
static const Stop prize{"egg_prize", GUEST<APRIL_21>, [](Player& player) {
                            player.changes([](server::Player& role) {
                                server::loadActivities(role.server,
                                                       "403\t砸金蛋\t4.3-4.4\teggs\town\tall\t-\t\t\n"
                                                       "\t210×1\t×10 100\t3×6\n\tRECHARGE 600\t5 daily\t210×1\n");
                            });
                            smashes(player);
                            vz::Stage::get().tap({528, 165});
                            player.waits(1.9);
                        }};
static const Stop broken{"egg_broken", GUEST<APRIL_21>, [](Player& player) {
                             smashes(player).tapsPicture("ui/egg_egg_golden").waits(3).taps("獲得").waits(2);
                         }};
static const Stop done{"egg_done", GUEST<APRIL_21>, [](Player& player) {
                           player.changes([](server::Player& role) { server::count(role, TASK_RECHARGE, 6000); });
                           smashes(player).taps("領取").waits(3);
                       }};
static const Stop winner{"egg_winner", GUEST<APRIL_21>, [](Player& player) {
                             smashes(player);
                             server::announce(*player.server, NOTICE_EGG, {"月下霜", "10", "20:3:6"});
                             player.waits(1);
                         }};
