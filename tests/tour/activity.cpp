/*
 * Opens activity pages for the tour, each by its hub and page id, and in some stops taps on to a
 * dialog or tab. What a page shows depends on the server's clock and the role's saved state, so
 * some stops wait for an hour of the day or bring options whose prepare function changes the role.
 * The last three stops open older screens by name instead of through a hub.
 */
#include "app/manager/screens/activity.h"
#include "Stop.h"
#include "app/manager/constants/activities.h"
#include "message/activity.pb.h"
#include "save/save.pb.h"
#include "vz/Date.h"

constexpr int ACTIVITY_HUB = 0; // beside WELFARE_HUB

static void openPage(Player& player, int type, int64_t page)
{
    // The two seconds let the page settle before a caller taps something on it or the stop ends.
    player.opens(ACTIVITY_VIEW, {.type = type, .activity_id = page}).waits(2);
}

static const Stop checkin{"checkin", [](Player& player) {
                              openPage(player, WELFARE_HUB, ACTIVITY_ID::CHECKIN);
                              player.taps("VIP").waits(1);
                          }};
static const Stop meals{"meals", [](Player& player) { openPage(player, WELFARE_HUB, ACTIVITY_ID::ENERGY); }};
/// At 13:00 lunch can be claimed; at 19:00 supper, and lunch too.
template<int HOURS>
static void openAtMealtime(Player& player)
{
    // Counts from the moment the stop begins, so 13 leads to 13:00 only while a new player's clock
    // starts at midnight.
    player.waits(HOURS * vz::HOUR);
    openPage(player, WELFARE_HUB, ACTIVITY_ID::ENERGY);
}
// The hour is a template argument because Stop::Open is a plain function pointer, which can't
// carry a captured value.
static const Stop lunch{"meals_lunch", openAtMealtime<13>};
static const Stop supper{"meals_supper", openAtMealtime<19>};
// Puts the time the role was last seen four days before the server's present time. It has to stand
// above the stops that use it: statics of one file are initialized from top to bottom, and each
// Stop takes its own copy of the options.
static const Player::Options AFTER_ABSENCE{.level = 40, .prepare = [](server::Player& role) {
                                               role.state.change<save::SignIn>().set_seen(role.server.now() -
                                                                                          4 * vz::DAY);
                                           }};
static const Stop recovery{"recovery", AFTER_ABSENCE,
                           [](Player& player) { openPage(player, WELFARE_HUB, ACTIVITY_ID::RESOURCE_REGAIN); }};
static const Stop gold{"pointing_gold", [](Player& player) { openPage(player, WELFARE_HUB, ACTIVITY_ID::GOLD); }};
static const Stop fund{"fund", [](Player& player) { openPage(player, WELFARE_HUB, ACTIVITY_ID::FUND); }};
static const Stop wish{
    "luck_wish", {.level = 40}, [](Player& player) { openPage(player, WELFARE_HUB, ACTIVITY_ID::LUCKWISH); }};
static const Stop wishPick{"luck_wish_pick", {.level = 40}, [](Player& player) {
                               openPage(player, WELFARE_HUB, ACTIVITY_ID::LUCKWISH);
                               // Picking happens on a second tab, so the tab is tapped first and
                               // then the plus sign on it.
                               player.taps("猜明日").taps("+").waits(1);
                           }};
static const Stop login{"login_prizes",
                        [](Player& player) { openPage(player, WELFARE_HUB, ACTIVITY_ID::LOGIN_AWARD2); }};
/// More than a week after the server was opened.
static const Player::Options AFTER_A_WEEK{
    .level = 40, .prepare = [](server::Player& role) { role.server.setTime(role.server.now() + 9 * vz::DAY); }};
// The options have moved the server's clock nine days on, which is past the first week.
static const Stop honor{"honor_sign", AFTER_A_WEEK,
                        [](Player& player) { openPage(player, ACTIVITY_HUB, ACTIVITY_ID::HONOR_SIGN); }};
static const Stop supreme{
    "supreme_sign", {.level = 40}, [](Player& player) { openPage(player, ACTIVITY_HUB, ACTIVITY_ID::ZZ_SIGN); }};

// Older pages, which only the developers' tools open.
static const Stop olderFund{"older_fund", {.level = 40}, [](Player& player) {
                                player.changes([](server::Player& role) {
                                    role.state.change<msg::FundQueryRes>().set_purchased(true);
                                    // Appends one entry to the list of award states, next to the
                                    // purchase set above.
                                    role.state.change<msg::FundQueryRes>().add_award_status(true);
                                });
                                // The running game signed in before the change, so it is restarted
                                // and signs in again before the page opens.
                                player.restartsGame().signsIn().opens(vz::Screen<>{"ActivityFundNew"}).waits(2);
                            }};
static const Stop olderMeals{"older_meals", [](Player& player) {
                                 openAtMealtime<19>(player);
                                 // The meal page opened on the way to 19:00 is left first, so that
                                 // the older screen doesn't open on top of it.
                                 player.goesBack().opens(vz::Screen<>{"ActivityMeal"}).waits(2);
                             }};
static const Stop olderRoom{"older_meal_room",
                            [](Player& player) { player.opens(vz::Screen<>{"ActivityMealRoom"}).waits(2); }};
