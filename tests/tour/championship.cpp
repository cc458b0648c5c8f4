/*
 * Shows the championship from the mountain view to prizes, rankings, matching, reports and the
 * review a week later. The stops go through openChampionship, which sets the clock, lets the bots
 * catch up and writes a fixed score into the server's save. From there they tap on, and those that
 * need an opponent wait for the match or the end of the fight.
 */
#include "app/manager/screens/championship.h"
#include "../advance_time.h"
#include "../copyBotHeroes.h"
#include "Stop.h"
#include "app/manager/constants/items.h"
#include "app/models/championship/TopFightModel.h"
#include "save/championship.pb.h"

static const Player::Options OPTIONS{.has = {{ITEM_DIAMOND_ENTRY, 12480}}, .level = 57, .prepare = copyBotHeroes};

/// Opens the championship in the middle of the ranks, after some fights.
static Player& openChampionship(Player& player, int64_t fights = 12)
{
    // The view is opened once and left before the save is edited, so the server has handled a
    // first visit by then and can't overwrite the values below with a fresh start.
    advanceToNoon(player).opens(TOP_FIGHT_VIEW).waits(1).goesBack().waits(1);
    // Lets the bots run six hours ahead of the server's time, so that there are other results to
    // rank the player among.
    player.server->bots.catchUp(player.server->now() + 6 * 3600);
    player.changes([fights](server::Player& role) {
        auto& own = role.state.change<save::Championship>();
        own.set_score(2180);
        own.set_rewarded_level(5);
        own.set_fights(fights);
        // Integer division rounds down: 12 fights give 8 wins, 16 give 10.
        own.set_wins(fights * 2 / 3);
        own.set_rest_fights(2);
        own.set_grown(8640 * 3600);
        // A bit mask with only bit 1 set, that is 2; bit 0 stays clear.
        own.set_prizes(1 << 1);
    });
    return player.opens(TOP_FIGHT_VIEW).waits(3);
}

static const Stop mountain{"topfight", OPTIONS, [](Player& player) { openChampionship(player); }};
// Differs from the topfight stop only in the 16 fights, which change what the prizes look like.
static const Stop prize{"topfight_prize", OPTIONS, [](Player& player) { openChampionship(player, 16); }};
static const Stop levels{"topfight_levels", OPTIONS,
                         [](Player& player) { openChampionship(player).opens(TOP_FIGHT_LEVEL_VIEW, false).waits(2); }};
// The short wait of .6 ends the stop while the search is still on screen.
static const Stop seeking{"topfight_seeking", OPTIONS,
                          [](Player& player) { openChampionship(player).taps("開始挑戰").waits(.6); }};
/// A level at which both players have less than a million power.
static const Player::Options LOWER_LEVEL{.level = 53, .prepare = copyBotHeroes};
static const Stop found{"topfight_found", LOWER_LEVEL, [](Player& player) {
                            openChampionship(player).taps("開始挑戰");
                            auto& team = app.topFightModel->matched().defenders();
                            // The list is filled only when the match arrives, so the test for
                            // empty has to come before team[0]. The opponent's name on screen then
                            // tells that the view has caught up with the model.
                            player.waitsFor([&] { return !team.empty() && player.sees(team[0].team_info().name()); });
                            player.waits(.6);
                        }};
static const Stop prizes{"topfight_prizes", OPTIONS,
                         [](Player& player) { openChampionship(player, 16).taps("獎勵").waits(1); }};
static const Stop ranking{"topfight_ranking", OPTIONS,
                          [](Player& player) { openChampionship(player).taps("排行榜").waits(2); }};
static const Stop rankPrizes{"topfight_rank_prizes", OPTIONS, [](Player& player) {
                                 openChampionship(player).taps("排行榜").waits(1).taps("本服獎勵").waits(1);
                             }};
static const Stop reports{"reports_topfight", OPTIONS, [](Player& player) {
                              openChampionship(player).taps("開始挑戰");
                              // The whole fight has to play out before the continue button
                              // appears, hence the limit of 600. Tapping it leads back to where
                              // the reports can be opened.
                              player.waitsFor([&] { return player.sees("繼續"); }, 600).waits(3).taps("繼續").waits(3);
                              player.taps("戰況").waits(2);
                          }};
static const Stop rules{"topfight_rules", OPTIONS, [](Player& player) { openChampionship(player).taps("?").waits(1); }};
static const Stop buying{"topfight_buying", OPTIONS,
                         [](Player& player) { openChampionship(player).tapsPicture("ui/plus").waits(1); }};
static const Stop review{"topfight_review", OPTIONS, [](Player& player) {
                             openChampionship(player).goesBack().waits(1);
                             int64_t next = player.server->now() + 7 * 24 * 3600;
                             // Server and client clock both jump by 7 * 24 * 3600 = 604800
                             // seconds; with only one of them moved, the two would disagree about
                             // the current week. The view is closed during the jump and opened
                             // afterwards, so that it starts in the new week.
                             player.server->setTime(next);
                             vz::Clock::get().setServerTime(static_cast<double>(next));
                             player.waits(2).opens(TOP_FIGHT_VIEW).waits(2);
                         }};
