#include "app/rules/tournament.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "vz/calendar.h"
#include <array>

namespace tournament {

int64_t nextTournamentDay(int64_t serverOpened, int64_t now)
{
    constexpr int64_t FIRST = 2, SECOND = 6; // days after the one on which the server opened
    int64_t opened = vz::startOfDay(serverOpened), days = vz::daysBetween(opened, now);
    if (days <= SECOND)
        return vz::dayAfter(opened, days <= FIRST ? FIRST : SECOND);
    constexpr int WEDNESDAY = 3, SATURDAY = 6; // Sunday is 0
    int today = vz::localDate(now).week;
    return vz::dayAfter(now, (today <= WEDNESDAY ? WEDNESDAY : SATURDAY) - today);
}

int64_t timeOf(int64_t day, Time time)
{
    auto schedule = tables().getVariable("MATCH_SCHEDULE").numbers(); // seconds after midnight, in the order of `Time`
    auto place = static_cast<size_t>(time) - 1;                       // `Time` counts from 1
    return day + (place < schedule.size() ? static_cast<int64_t>(schedule[place]) : 0);
}

int64_t groupRoundTime(int64_t day, int64_t round)
{
    // The rounds are spread evenly, so that the last one is over before the playoff is drawn.
    int64_t from = timeOf(day, GROUPS_BEGIN);
    int64_t apart = (timeOf(day, PLAYOFF_IS_DRAWN) - from) / (GROUP_ROUNDS + 1);
    return from + apart * round;
}

int64_t playoffRoundTime(int64_t day, int64_t round)
{
    if (round >= FINAL_ROUND)
        return timeOf(day, FINAL_BEGINS);
    constexpr int64_t ROUNDS_BEFORE_FINAL = FINAL_ROUND; // they count from 0
    int64_t from = timeOf(day, PLAYOFF_BEGINS);
    int64_t apart = (timeOf(day, FINAL_IS_NEAR) - from) / ROUNDS_BEFORE_FINAL;
    return from + apart * round;
}

int64_t endTime(int64_t day)
{
    // The tournament stays open for half an hour after the final, so that players can cheer.
    constexpr int64_t CHEERING_TIME = 1800; // seconds
    return timeOf(day, FINAL_BEGINS) + CHEERING_TIME;
}

Phase phaseAt(int64_t day, int64_t now)
{
    if (now >= endTime(day))
        return CHAMPION;
    for (auto [time, phase] : {std::pair(FINAL_BEGINS, FINAL),
                               {FINAL_IS_NEAR, FINAL_SOON},
                               {PLAYOFF_BEGINS, PLAYOFF},
                               {PLAYOFF_IS_DRAWN, PLAYOFF_SOON},
                               {GROUPS_BEGIN, GROUPS},
                               {GROUPS_ARE_DRAWN, GROUPS_SOON},
                               {SIGN_UP_OPENS, SIGN_UP}})
        if (now >= timeOf(day, time))
            return phase;
    return WAITING;
}

// --- cheers and bets

int64_t Cheering::price(int64_t morale, int64_t times) const
{
    int64_t sum = 0, cheersSoFar = morale / moralePerCheer;
    for (int64_t cheer = cheersSoFar + 1; cheer <= cheersSoFar + times; cheer++)
        sum += priceOf(prices, cheer, BeyondPriceList::Free);
    return sum;
}

/// The numbers of a setting such as `MATCH_BET`, which has four; 0 for those that are missing.
static std::array<int64_t, 4> fourNumbers(const char* setting)
{
    std::array<int64_t, 4> four{};
    auto numbers = tables().getVariable(setting).numbers();
    for (size_t i = 0; i < std::min(four.size(), numbers.size()); i++)
        four[i] = static_cast<int64_t>(numbers[i]);
    return four;
}

Cheering cheeringOf(bool isFinal)
{
    auto [maxMorale, moralePerCheer, prizeDrop, redPackets] =
        fourNumbers(isFinal ? "MATCH_FINAL_INSPIRE" : "MATCH_PLAYOFF_INSPIRE");
    auto prices = tables().getVariable(isFinal ? "MATCH_FINAL_INSPIRE_COST" : "MATCH_PLAYOFF_INSPIRE_COST").pairs();
    return {.maxMorale = maxMorale,
            .moralePerCheer = std::max<int64_t>(1, moralePerCheer), // morale is divided by it
            .prizeDrop = prizeDrop,
            .redPackets = redPackets,
            .prices = prices};
}

BetTerms betTerms()
{
    auto [mostPerRound, stake, right, wrong] = fourNumbers("MATCH_BET");
    return {.mostPerRound = mostPerRound, .stake = stake, .right = right, .wrong = wrong};
}

GroupPoints groupPoints()
{
    auto [won, lost, eachStanding, eachFallen] = fourNumbers("MATCH_GROUP_SCORE");
    return {won, lost, eachStanding, eachFallen};
}
}
