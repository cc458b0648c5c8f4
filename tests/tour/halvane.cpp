/*
 * Leads through Halvane from its home screen over a room and a fight to the result, the reports
 * and the rankings. The helpers build on each other: openHalvane sets time and score and opens the
 * home screen, openRoom creates a room there, and startFight fills it with shadows and waits for
 * the battle. Each stop enters at the depth it needs. The options supply heroes, currency and
 * friends beforehand.
 */
#include "app/manager/screens/halvane.h"
#include "../advance_time.h"
#include "../copyBotHeroes.h"
#include "Stop.h"
#include "app/manager/constants/items.h"
#include "app/rules/friends.h"
#include "message/crossteam.pb.h"
#include "save/halvane.pb.h"
#include "save/save.pb.h"

static const Player::Options OPTIONS{
    .has = {{ITEM_DIAMOND_ENTRY, 12480}, {ITEM_HALVANE_COIN_ENTRY, 360}},
    .level = 57,
    .prepare = [](server::Player& role) {
        copyBotHeroes(role);
        // Writes the seven best matching bots into the player's friends, so that there is someone
        // to invite.
        for (auto& who : role.server.bots.bestMatches(role, 7))
            (*role.state.change<save::Friends>().mutable_people())[who->info().id()].set_status(Relation::Friend);
    }};

static Player& openHalvane(Player& player)
{
    advanceToNoon(player);
    // The score is set before the view opens, so that it is there when the view asks for it.
    player.changes([](server::Player& role) { role.state.change<save::HalvaneFighter>().set_score(1280); });
    return player.opens(HALVANE_VIEW, {}).waits(2);
}
static Player& openRoom(Player& player)
{
    return openHalvane(player).taps("建立房間").waits(7);
}
// Returns as soon as the battle is the top view, not after a fixed time. The waits of the callers
// thus count from the start of the fight: 1.7 shows its opening, 26 a later part.
static Player& startFight(Player& player)
{
    openRoom(player).taps("找影子幫忙").waits(1).taps("出發");
    return player.waitsFor([] { return app.scene->getTopViewName() == HALVANE_BATTLE_VIEW.name; });
}

static const Stop home{"halvane_home", OPTIONS, [](Player& player) { openHalvane(player); }};
static const Stop rooms{"halvane_rooms", OPTIONS, [](Player& player) {
                            // Built by hand, as no other player is there to send one. The long
                            // name tests how much room the row leaves for it.
                            msg::GeneralTeamInviteNotify invitation;
                            invitation.set_kind(1);
                            invitation.set_room_id("7");
                            invitation.mutable_leader()->set_name("名字很長很長的團長");
                            invitation.mutable_leader()->set_avatar(3131);
                            invitation.mutable_leader()->set_level(58);
                            invitation.mutable_leader()->set_ability(1284300);
                            // The screen is opened first, within the same expression, so the
                            // invitation reaches a player who is already there.
                            openHalvane(player).role().send(invitation);
                            player.waits(1).tapsPicture("ui/func_mail").waits(2);
                        }};
static const Stop room{"halvane", OPTIONS, [](Player& player) { openRoom(player); }};
static const Stop friends{"halvane_friends", OPTIONS,
                          [](Player& player) { openHalvane(player).taps("建立房間").waits(1).taps("邀請").waits(1); }};
// Repeats the taps of startFight instead of calling it, because that would wait until the battle
// has begun, and this stop shows the moment before.
static const Stop match{"halvane_match", OPTIONS,
                        [](Player& player) { openRoom(player).taps("找影子幫忙").waits(1).taps("出發").waits(2); }};
static const Stop first{"halvane_first", OPTIONS, [](Player& player) { startFight(player).waits(1.7); }};
static const Stop fight{"halvane_fight", OPTIONS,
                        [](Player& player) { startFight(player).taps("隊員資料").waits(3.4); }};
static const Stop later{"halvane_fight_later", OPTIONS, [](Player& player) { startFight(player).waits(26); }};
static const Stop result{"halvane_result", OPTIONS, [](Player& player) { startFight(player).taps("跳過").waits(3); }};
static const Stop kills{"halvane_log", OPTIONS,
                        [](Player& player) { startFight(player).taps("跳過").waits(3).taps("戰況").waits(1); }};
// A report needs a finished fight, so this skips one, leaves the result, goes back and confirms
// with "好" before it opens the reports.
static const Stop reports{
    "reports_halvane", OPTIONS, [](Player& player) {
        startFight(player).taps("跳過").waits(3).taps("繼續").waits(1).goesBack().taps("好").waits(1);
        player.tapsPicture("ui/func_replay").waits(2);
    }};
static const Stop ranking{"halvane_rank", OPTIONS, [](Player& player) { openHalvane(player).taps("排行榜").waits(2); }};
// The prizes are a side tab of the ranking, found by the picture of a tab that is not selected.
static const Stop prizes{"halvane_prizes", OPTIONS, [](Player& player) {
                             openHalvane(player).taps("排行榜").waits(2).tapsPicture("ui/tab_side_off").waits(1);
                         }};
