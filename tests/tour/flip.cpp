/*
 * Scenes of the card game, a hub activity and the golden eggs. As these depend on the date, the
 * options set the server's clock to a fitting evening, and openFunction() then enters the game
 * through Door. The card scenes ask helpers which cards are still hidden, so they do not rely on a
 * fixed layout of the board. The egg scenes mostly tap fixed points or pictures, after changing
 * payments or the activity table where needed.
 */
#include "../card_flip.h"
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

/// An evening of the card game, or of the golden eggs.
template<int64_t EVENING>
static const Player::Options OPTIONS{.has = {{ITEM_DIAMOND_ENTRY, 12480}, {FLIP_TICKET, 12}, {210, 2}},
                                     .level = 40,
                                     .prepare = [](server::Player& role) { role.server.setTime(EVENING); }};
// The 90 days are the 10 left in January, 28, 31 and 21 more. Adding whole days keeps the hour at
// 19:00.
constexpr int64_t JANUARY_21 = 1800558000, APRIL_21 = JANUARY_21 + 90 * vz::DAY; // 2027, at 19:00

static Player& openFunction(Player& player, int64_t function)
{
    // Door takes no player: it acts on the running game, and the player is only used to wait.
    Door::open(function);
    return player.waits(2);
}
static Player& openCards(Player& player)
{
    return openFunction(player, FUNCTION_FLIP_CARDS);
}

static const Stop board{"flip", OPTIONS<JANUARY_21>, [](Player& player) { openCards(player); }};
static const Stop won{"flip_won", OPTIONS<JANUARY_21>, [](Player& player) {
                          flipsPair(openCards(player));
                          // Looked up after the pair has been flipped, so that it finds a card
                          // which is still hidden.
                          flips(player, firstHiddenCard(player));
                      }};
static const Stop miss{"flip_miss", OPTIONS<JANUARY_21>, [](Player& player) {
                           // Both cards are chosen before any is flipped, and the search for the
                           // second needs the first.
                           int first = firstHiddenCard(openCards(player)),
                               second = findHiddenCard(player, first, false);
                           flips(player, first);
                           // Tapped directly and not through flips(), so the script decides how
                           // long to wait and stops after half a second.
                           player.taps(cardNodeAt(second)).waits(.5);
                       }};
static const Stop refresh{"flip_refresh", OPTIONS<JANUARY_21>,
                          [](Player& player) { openCards(player).taps("重置").waits(1); }};
static const Stop buying{"flip_buying", OPTIONS<JANUARY_21>, [](Player& player) {
                             openCards(player);
                             auto& stage = vz::Stage::get(); // taps the plus beside the tickets
                             // The offset from the middle shrinks on stages narrower than 1136 and
                             // is fixed above that: a width of 1136 gives 568 - 354 = 214, and
                             // 1420 gives 710 - 354 = 356.
                             stage.tap({stage.size.w / 2 - 354 * std::min(1.f, stage.size.w / 1136), 36});
                             player.waits(1);
                         }};
static const Stop over{"flip_over", OPTIONS<JANUARY_21>, [](Player& player) {
                           openCards(player);
                           player.server->setTime(JANUARY_21 + 11 * vz::DAY);
                           // The game keeps its own clock beside the server's. Both are moved by
                           // the same 11 days while the board is open, so that they agree.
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

static Player& openEggs(Player& player)
{
    return openFunction(player, FUNCTION_Egg);
}
static void countPayment(Player& player)
{
    player.changes([](server::Player& role) { server::count(role, TASK_RECHARGE, 1800); });
}

static const Stop eggs{"egg", OPTIONS<APRIL_21>, [](Player& player) { openEggs(player); }};
static const Stop claim{"egg_claim", OPTIONS<APRIL_21>, [](Player& player) {
                            // Counted before the screen opens, which is the only difference from
                            // the plain egg scene.
                            countPayment(player);
                            openEggs(player);
                        }};
static const Stop swing{"egg_hit", OPTIONS<APRIL_21>, [](Player& player) {
                            openEggs(player);
                            vz::Stage::get().tap({528, 165});
                            // Short enough to stop during the swing. The prize scene taps the same
                            // point and waits 1.9 seconds, so the two points should move together.
                            player.waits(.3);
                        }};
static const Stop prize{"egg_prize", OPTIONS<APRIL_21>, [](Player& player) {
                            player.changes([](server::Player& role) {
                                // Loads its own activity row before the screen opens. The literals
                                // join into one text in which tabs separate the columns and line
                                // breaks the rows, so both must be kept when editing.
                                server::loadActivities(role.server,
                                                       "403\t砸金蛋\t4.3-4.4\teggs\town\tall\t-\t\t\n"
                                                       "\t210×1\t×10 100\t3×6\n\tRECHARGE 600\t5 daily\t210×1\n");
                            });
                            openEggs(player);
                            vz::Stage::get().tap({528, 165});
                            player.waits(1.9);
                        }};
static const Stop broken{"egg_broken", OPTIONS<APRIL_21>, [](Player& player) {
                             // Finds the egg by its picture, then closes the rewards to show what
                             // is left of it.
                             openEggs(player).tapsPicture("ui/egg_egg_golden").waits(3).taps("獲得").waits(2);
                         }};
static const Stop done{"egg_done", OPTIONS<APRIL_21>, [](Player& player) {
                           player.changes([](server::Player& role) { server::count(role, TASK_RECHARGE, 6000); });
                           openEggs(player).taps("領取").waits(3);
                       }};
static const Stop winner{"egg_winner", OPTIONS<APRIL_21>, [](Player& player) {
                             openEggs(player);
                             // Announced by the server only after the screen is open, so the
                             // notice arrives while the player is looking at the eggs.
                             server::announce(*player.server, NOTICE_EGG, {"月下霜", "10", "20:3:6"});
                             player.waits(1);
                         }};
