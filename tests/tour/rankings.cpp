/*
 * Shows the rankings in two forms: as a full screen reached through opens, and as a dialog that
 * openPopUp builds by hand. The stops for the dialog call openPopUp first and then tap inside it.
 */
#include "app/manager/constants/rankings.h"
#include "Stop.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/screens/rankings.h"
#include "app/views/rankings/RankingDialog.h"

static const Stop best{
    "ranking", {.name = "夜行的貓", .level = 42}, [](Player& player) { player.opens(RANKING_VIEW, 0).waits(1.5); }};
static const Stop card{"ranking_card", {.name = "夜行的貓", .level = 42}, [](Player& player) {
                           player.opens(RANKING_VIEW, 0).waits(1).taps("查看").waits(1.5);
                       }};

/// The rankings as a pop-up, as modes open them.
static void openPopUp(Player& player)
{
    // The tabs are a copy, so cutting the list and setting a footer leave the model's own list
    // alone.
    auto tabs = RankingModel().getFuncs();
    // Keeps at most two tabs. The min matters for shorter lists: with one tab, resize(2) would add
    // an empty one. The next line needs at least one.
    tabs.resize(std::min<size_t>(tabs.size(), 2));
    tabs[0].footer = "積分達到100才能上榜";
    auto bands = rankings::PrizeTab::bandsOf(app.configUtils->getVariable("EXPLORE_PLAYER_RANK_PRIZE"));
    vz::make<rankings::RankingDialog>(
        rankings::RankingDialog::Options{.tabs = tabs, .prizes = {{4328, RANKING_ABILITY, bands}}})
        ->open();
    player.waits(1.5);
}
static const Stop popUp{"ranking_pop", {.name = "夜行的貓", .level = 42}, openPopUp};
static const Stop prizes{"ranking_prizes", {.name = "夜行的貓", .level = 42}, [](Player& player) {
                             openPopUp(player);
                             player.taps("積分獎勵").waits(1);
                         }};
static const Stop cardOver{"ranking_pop_card", {.name = "夜行的貓", .level = 42}, [](Player& player) {
                               openPopUp(player);
                               auto others = player.server->bots.all();
                               auto power = [](auto& who) { return who->info().ability(); };
                               // The first star gives the element, the second the bot it points
                               // to. On a tie max_element returns the first.
                               auto& best = **std::ranges::max_element(others, {}, power);
                               player.taps(best.info().nickname()).waits(1.5);
                           }};
