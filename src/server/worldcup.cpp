#include "app/rules/worldcup.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/functions.h"
#include "app/rules/protocol.h"
#include "message/recruit.pb.h"
#include "save/save.pb.h"
#include "save/worldcup.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/days.h"
#include "server/prices.h"
#include "server/prizeboxes.h"
#include "table/rewards.pb.h"
#include "vz/Random.h"
#include <fmt/format.h>

namespace server {

namespace {

constexpr int64_t WEEK = 7;                // days
constexpr int STAGES[] = {16, 8, 4, 2, 1}; // sides in each; one is played a day

/// This week's cup: the sides in each stage, and how each match ends. It is settled from the start, by a number that
/// only this server knows.
struct Cup
{
    int64_t from = 0, today = 0; // the midnight that began it; days since
    struct Side
    {
        int64_t hero = 0, goals = 0;
    };
    std::vector<std::vector<Side>> stages;

    bool isPlayed(size_t stage) const { return static_cast<int64_t>(stage) < today; }
    /// Neighbours meet: 0 and 1, 2 and 3, and so on.
    const Side& opponentOf(size_t stage, size_t place) const { return stages[stage][place ^ 1]; }
    bool hasWon(size_t stage, size_t place) const
    {
        return stages[stage][place].goals > opponentOf(stage, place).goals;
    }
};

int64_t secretOf(Server& server)
{
    auto& cups = server.state.change<save::WorldCup>();
    if (!cups.secret())
        cups.set_secret(server.random.between(1, INT64_MAX));
    return cups.secret();
}

/// Draws the goals of a stage. Returns the sides that go on to the next one.
std::vector<Cup::Side> playStage(std::vector<Cup::Side>& sides, vz::Random& random)
{
    std::vector<Cup::Side> winners;
    for (size_t i = 0; i + 1 < sides.size(); i += 2) {
        sides[i].goals = random.between(0, 4);
        sides[i + 1].goals = random.between(0, 4);
        if (sides[i].goals == sides[i + 1].goals) // no match ends in a draw
            sides[i + static_cast<size_t>(random.between(0, 1))].goals++;
        winners.push_back({sides[i].goals > sides[i + 1].goals ? sides[i].hero : sides[i + 1].hero, 0});
    }
    return winners;
}

std::vector<Cup::Side> shuffledSides(vz::Random& random)
{
    std::vector<Cup::Side> sides;
    for (double hero : tables().getVariable("WORLDCAP_TEAMS").numbers())
        sides.push_back({static_cast<int64_t>(hero), 0});
    for (size_t i = sides.size(); i > 1; i--)
        std::swap(sides[i - 1], sides[static_cast<size_t>(random.between(0, static_cast<int64_t>(i) - 1))]);
    return sides;
}

/// Draws all matches of this week's cup. The cup isn't saved: the seed follows from the week, so each call draws the
/// same matches.
Cup cupOf(Server& server)
{
    Cup cup;
    int64_t day = server.openDays() - 1;
    cup.today = day % WEEK;
    cup.from = dayAfter(server.now(), -cup.today);
    vz::Random random(static_cast<uint64_t>(secretOf(server)) ^ static_cast<uint64_t>(cup.from));
    auto sides = shuffledSides(random);
    if (sides.size() != STAGES[0]) // the setting is wrong: a cup without matches
        return cup;
    while (!sides.empty()) { // the last stage is the winner alone, whom nobody follows
        auto winners = playStage(sides, random);
        cup.stages.push_back(std::exchange(sides, winners));
    }
    return cup;
}

bool isOpen(Player& player)
{
    auto times = tables().getVariable("WORLDCAP_OPEN_TIME").numbers();
    auto now = static_cast<double>(player.server.now());
    return times.size() == 2 && times[0] <= now && now <= times[1];
}

/// The client's number for a side in a stage: 1601 is the first of the sixteen.
int64_t idOf(size_t stage, size_t place)
{
    return STAGES[stage] * 100 + static_cast<int64_t>(place) + 1;
}

save::Stakes& ownState(Player& player)
{
    return player.state.change<save::Stakes>();
}

const table::MatchBetInfo* betOf(size_t stage)
{
    return tables().row<table::MatchBetInfo>(stage + 1);
}

int query(Player& player, const msg::WorldcapConfigQueryReq&, msg::WorldcapConfigQueryRes& reply)
{
    auto cup = cupOf(player.server);
    for (size_t stage = 0; stage < cup.stages.size() && static_cast<int64_t>(stage) <= cup.today; stage++)
        for (size_t place = 0; place < cup.stages[stage].size(); place++) {
            auto& side = cup.stages[stage][place];
            auto& slot = *reply.add_list();
            slot.set_id(idOf(stage, place));
            slot.set_pos(fmt::format("{}-{}", STAGES[stage], place + 1));
            slot.set_icon(std::to_string(side.hero));
            bool isWinnerAlone = cup.stages[stage].size() == 1; // the last stage, without a match
            if (cup.isPlayed(stage) && !isWinnerAlone)
                slot.set_result(std::to_string(side.goals));
        }
    return 0;
}

/// Once all boxes are open, the row of boxes begins anew, at midnight or when the player signs in again. Points beyond
/// the last box count for the next row.
void resetOpenedBoxes(Player& player)
{
    auto& mine = ownState(player);
    auto boxes = prizeBoxesOf("WORLDCAP_BOXES");
    int64_t allOpened = (int64_t{1} << boxes.size()) - 1; // a bit for each
    if (boxes.empty() || mine.boxes() != allOpened)
        return;
    mine.set_points(std::max<int64_t>(0, mine.points() - boxes.back().points));
    mine.set_boxes(0);
}

/// Pays for the player's bets on matches that are over by now.
void settleBets(Player& player)
{
    auto cup = cupOf(player.server);
    for (auto& stake : *ownState(player).mutable_all()) {
        auto stage = static_cast<size_t>(stake.stage());
        bool isMatchOver = stake.cup() != cup.from || cup.isPlayed(stage); // earlier cups are over as a whole
        if (stake.state() != BET_OPEN || !isMatchOver)
            continue;
        auto bet = betOf(stage); // the table's row with the prizes for this stage
        if (!bet)
            continue;
        stake.set_state(stake.will_win() ? BET_WON : BET_LOST);
        auto gain = prizesOf(Setting(stake.will_win() ? bet->win_gain() : bet->fail_gain()));
        if (!gain.empty()) // a row has at most one prize
            stake.set_gain(gain.back().amount());
        player.give(gain);
    }
}

/// Notes a bet on a side of today's stage. How the match ends is settled already, so `settleBets` only has to pay.
void addStake(Player& player, const Cup& cup, size_t place, int64_t cost)
{
    constexpr int KEPT = 30;
    auto stage = static_cast<size_t>(cup.today);
    auto& all = *ownState(player).mutable_all();
    if (all.size() >= KEPT)
        all.erase(all.begin());
    auto& stake = *all.Add();
    stake.set_cup(cup.from);
    stake.set_stage(cup.today);
    stake.set_place(static_cast<int64_t>(place));
    stake.set_hero(cup.stages[stage][place].hero);
    stake.set_foe(cup.opponentOf(stage, place).hero);
    stake.set_cost(cost);
    stake.set_will_win(cup.hasWon(stage, place));
}

/// 0, or why the player can't bet on this match: there is one bet for each match, and at most `most` a day.
int betLimitError(Player& player, const Cup& cup, size_t place, int64_t most)
{
    int64_t made = 0;
    for (auto& stake : ownState(player).all()) {
        bool isOfToday = stake.cup() == cup.from && stake.stage() == cup.today;
        if (!isOfToday)
            continue;
        made++;
        bool isSameMatch = static_cast<size_t>(stake.place()) / 2 == place / 2;
        if (isSameMatch)
            return proto::ALREADY_DONE;
    }
    return made >= most ? proto::LIMIT_REACHED : 0;
}

/// Bets on one side of a match that is played today. What it costs also counts as points for the boxes.
int placeBet(Player& player, const msg::WorldcapStakeReq& request, msg::WorldcapStakeRes& reply)
{
    auto cup = cupOf(player.server);
    auto stage = static_cast<size_t>(cup.today);
    auto place = static_cast<size_t>(request.id() % 100 - 1); // as `idOf` has put it there
    auto bet = betOf(stage);
    bool hasMatches = stage + 1 < cup.stages.size(); // the last stage is the winner alone
    bool playsToday = hasMatches && place < cup.stages[stage].size() && idOf(stage, place) == request.id();
    if (!isOpen(player) || !bet || !playsToday)
        return proto::NOT_HERE;
    if (int error = betLimitError(player, cup, place, bet->times()))
        return error;
    auto cost = pricesIn(bet->cost()); // a single one, in diamonds
    if (cost.empty())
        return proto::NOT_HERE;
    if (!player.pay(cost))
        return proto::NOT_ENOUGH;
    addStake(player, cup, place, cost[0].amount);
    ownState(player).set_points(ownState(player).points() + cost[0].amount);
    reply.set_intergral(ownState(player).points());
    return 0;
}

/// Claims a box that the points have reached; without one, only tells the present state.
int claim(Player& player, const msg::WorldcapIntergralBoxGetReq& request, msg::WorldcapIntergralBoxGetRes& reply)
{
    auto& mine = ownState(player);
    if (request.amount() > 0) {
        int64_t opened = mine.boxes();     // `openPrizeBox` marks the new one in it
        int64_t number = request.amount(); // of the box, in spite of its name
        int error = openPrizeBox(player, prizeBoxesOf("WORLDCAP_BOXES"), mine.points(), number, opened);
        if (error)
            return error == proto::NOT_YET ? proto::WORLDCAP_INTERGRAL_NO_ENOUGH : error;
        mine.set_boxes(opened);
    }
    reply.set_flag(mine.boxes());
    reply.set_intergral(mine.points());
    return 0;
}

int queryHistory(Player& player, const msg::WorldcapStakedHistoryReq&, msg::WorldcapStakedHistoryRes& reply)
{
    for (auto& stake : ownState(player).all()) {
        auto& record = *reply.add_list();
        bool isOfThisCup = stake.cup() == cupOf(player.server).from;
        record.set_slot(isOfThisCup ? idOf(static_cast<size_t>(stake.stage()), static_cast<size_t>(stake.place())) : 0);
        record.set_icon(stake.hero());
        record.set_foe(stake.foe());
        record.set_cost(stake.cost());
        record.set_state(stake.state());
        record.set_gain(stake.gain());
    }
    return 0;
}

Feature feature(FUNCTION_WORLDCUP, [] {
    for (auto moment : {Moment::NewDay, Moment::SignedIn}) {
        at(moment, settleBets);
        at(moment, resetOpenedBoxes);
    }
    on<msg::WorldcapConfigQueryReq>(query);
    on<msg::WorldcapStakeReq>(placeBet);
    on<msg::WorldcapIntergralBoxGetReq>(claim);
    on<msg::WorldcapStakedHistoryReq>(queryHistory);
});

}

}
