/*
 * Scenes of the festival, the activity hub and the return after a long absence. What a festival
 * scene shows depends on the date, so the server's clock is set by the options before the script
 * runs, and openFestival() counts some task progress before the screen opens. The comeback scenes
 * use default options and instead move the clock in the middle of the script, through comeBack().
 * chooseOldRole() continues from there for the scenes that need an old role.
 */
#include "app/manager/screens/festival.h"
#include "Stop.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/tasks.h"
#include "app/manager/screens/activity.h"
#include "app/manager/screens/comeback.h"
#include "server/tasks.h"
#include "vz/Date.h"

/// Sets the server's clock to an evening of the next year.
template<int DAY_OF_YEAR>
static void setDate(server::Player& role)
{
    constexpr int64_t NEW_YEAR = 1798761600, EVENING = 19 * 3600; // 2027, UTC
    // Rounds down to the start of the day before adding 19 hours, so the result is 19:00 by
    // whatever day boundary startOfDay() uses.
    role.server.setTime(vz::startOfDay(NEW_YEAR + DAY_OF_YEAR * vz::DAY) + EVENING);
}

template<int DAY_OF_YEAR>
static const Player::Options OPTIONS{
    .has = {{ITEM_DIAMOND_ENTRY, 12480}, {26005, 62}}, .level = 40, .prepare = setDate<DAY_OF_YEAR>};
constexpr int LAMPS = 39, SAVINGS = 175, SPRING = 85,
              LAST_NIGHT = 364; // days of festivals in February, June, March and December

static Player& openFestival(Player& player)
{
    // Done before the screen opens, so that it starts with this progress.
    player.changes([](server::Player& role) {
        server::count(role, TASK_STAGE, 8);
        server::count(role, TASK_EQUIP_STRONG, 12);
        server::count(role, TASK_STAR_UP, 5);
        server::count(role, TASK_RECHARGE_DAILY, 1000);
    });
    return player.opens(FESTIVAL_ACTIVITY_VIEW).waits(2);
}

static const Stop tasks{"festival", OPTIONS<LAMPS>, [](Player& player) { openFestival(player); }};
// Goes one tap further than the prizes scene below: it also closes the rewards and shows the list
// after claiming.
static const Stop claimed{"festival_claimed", OPTIONS<LAMPS>,
                          [](Player& player) { openFestival(player).taps("領取").waits(2).taps("獲得").waits(1); }};
static const Stop prizes{"festival_prizes", OPTIONS<LAMPS>,
                         [](Player& player) { openFestival(player).taps("領取").waits(2); }};
static const Stop exchange{"festival_exchange", OPTIONS<LAMPS>,
                           [](Player& player) { openFestival(player).taps("甜湯兌換").waits(2); }};
static const Stop stall{"festival_stall", OPTIONS<LAMPS>,
                        [](Player& player) { openFestival(player).taps("半價小攤").waits(2); }};
static const Stop buying{"festival_buying", OPTIONS<LAMPS>,
                         [](Player& player) { openFestival(player).taps("半價小攤").waits(2).taps("購買").waits(1); }};
static const Stop rules{"festival_rules", OPTIONS<LAMPS>,
                        [](Player& player) { openFestival(player).taps("?").waits(1); }};
static const Stop savings{"festival_recharge", OPTIONS<SAVINGS>,
                          [](Player& player) { openFestival(player).taps("滾桶存錢筒").waits(2); }};
static const Stop paid{"festival_recharge_paid", OPTIONS<SAVINGS>, [](Player& player) {
                           // Counted ahead of the 1000 that openFestival() counts for the same
                           // task.
                           player.changes([](server::Player& role) { server::count(role, TASK_RECHARGE_DAILY, 3000); });
                           openFestival(player).taps("滾桶存錢筒").waits(2);
                       }};
static const Stop nothing{"festival_nothing", OPTIONS<SPRING>, [](Player& player) { openFestival(player); }};
/// The festival ends while its screen is open.
static const Stop over{"festival_over", OPTIONS<LAST_NIGHT>, [](Player& player) {
                           openFestival(player);
                           // The evening starts at 19:00, five hours or 18000 seconds before
                           // midnight. These 17999 seconds and the 2 in openFestival() make 18001,
                           // just past it.
                           player.waits(4 * 3600 + 3599); // until midnight
                       }};

static const Stop hub{"activity_tasks", OPTIONS<SPRING>,
                      [](Player& player) { player.opens(ACTIVITY_VIEW, {}).waits(2).taps("隨堂考").waits(2); }};
static const Stop notice{"activity_notice", OPTIONS<SPRING>,
                         [](Player& player) { player.opens(ACTIVITY_VIEW, {}).waits(2).taps("全年節目單").waits(2); }};

/// The player returns after five weeks.
static Player& comeBack(Player& player)
{
    // The order matters. Connections are refused before the cut, so the game cannot reconnect
    // while the clock jumps, and they are allowed again before signsIn(), which needs one.
    player.server->refuseConnections(true);
    player.server->cut();
    player.waits(1);
    player.server->setTime(player.server->now() + 35 * vz::DAY);
    player.waits(2);
    player.server->refuseConnections(false);
    player.restartsGame().signsIn();
    return player.opens(CALL_BACK_VIEW).waits(2);
}
static Player& chooseOldRole(Player& player)
{
    return comeBack(player).taps("選老角色").waits(2).taps("晴城舊區").waits(2);
}
static const Stop nobody{"comeback", [](Player& player) { comeBack(player); }};
/// Some hours after the return.
static const Stop choosing{"comeback_roles",
                           [](Player& player) { comeBack(player).waits(17'000).taps("選老角色").waits(2); }};
static const Stop picked{"comeback_picked", [](Player& player) { chooseOldRole(player); }};
static const Stop bound{"comeback_bound",
                        [](Player& player) { chooseOldRole(player).taps("綁定").waits(2).taps("獲得").waits(1); }};
static const Stop cash{"comeback_cash", [](Player& player) {
                           chooseOldRole(player).taps("綁定").waits(2).taps("獲得").waits(1).taps("儲值回饋").waits(2);
                       }};
// The same page as in the scene above, but without choosing and binding an old role first.
static const Stop unbound{"comeback_cash_unbound", [](Player& player) { comeBack(player).taps("儲值回饋").waits(2); }};
static const Stop meals{"comeback_tasks", [](Player& player) { comeBack(player).taps("飯還熱著").waits(2); }};
static const Stop coins{"comeback_exchange", [](Player& player) {
                            // The items are added before the absence, so the player already has
                            // them on return.
                            player.changes([](server::Player& role) { role.add(48, 62); });
                            comeBack(player).taps("重逢兌換").waits(2);
                        }};
static const Stop levels{"comeback_level", [](Player& player) { comeBack(player).taps("等級好禮").waits(2); }};
