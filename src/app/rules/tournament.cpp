#include "app/rules/tournament.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "vz/calendar.h"

namespace tournament {

int64_t nextTournamentDay(int64_t serverOpened, int64_t now)
{
    constexpr int64_t FIRST = 2, SECOND = 6; // days after the server's first
    constexpr int WEDNESDAY = 3, SATURDAY = 6;
    int64_t began = vz::startOfDay(serverOpened), days = vz::daysBetween(began, now);
    if (days <= SECOND)
        return vz::dayAfter(began, days <= FIRST ? FIRST : SECOND);
    int today = vz::localDate(now).week;
    return vz::dayAfter(now, (today <= WEDNESDAY ? WEDNESDAY : SATURDAY) - today);
}

int64_t timeOf(int64_t day, Time time)
{
    auto schedule = tables().getVariable("MATCH_SCHEDULE").numbers();
    auto place = static_cast<size_t>(time) - 1;
    return day + (place < schedule.size() ? static_cast<int64_t>(schedule[place]) : 0);
}

/// The rounds are spread evenly, so that the last one is over before the playoff is drawn.
int64_t groupRoundTime(int64_t day, int64_t round)
{
    int64_t from = timeOf(day, GROUPS_BEGIN);
    return from + (timeOf(day, PLAYOFF_IS_DRAWN) - from) / (GROUP_ROUNDS + 1) * round;
}

int64_t playoffRoundTime(int64_t day, int64_t round)
{
    int64_t from = timeOf(day, PLAYOFF_BEGINS);
    return round < FINAL_ROUND ? from + (timeOf(day, FINAL_IS_NEAR) - from) / FINAL_ROUND * round
                               : timeOf(day, FINAL_BEGINS);
}

/// The tournament stays open for half an hour after the final, so that players can cheer.
int64_t endTime(int64_t day)
{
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
    int64_t sum = 0;
    for (int64_t cheer = morale / each + 1; cheer <= morale / each + times; cheer++)
        sum += priceOf(prices, cheer, BeyondPriceList::Free);
    return sum;
}

Cheering cheeringOf(bool isFinal)
{
    auto rule = tables().getVariable(isFinal ? "MATCH_FINAL_INSPIRE" : "MATCH_PLAYOFF_INSPIRE").numbers();
    rule.resize(4, 1);
    auto number = [&](size_t place) { return static_cast<int64_t>(rule[place]); };
    // In the order of the fields.
    return {number(0), std::max<int64_t>(1, number(1)), number(2), number(3),
            tables().getVariable(isFinal ? "MATCH_FINAL_INSPIRE_COST" : "MATCH_PLAYOFF_INSPIRE_COST").pairs()};
}

BetTerms betTerms()
{
    auto terms = tables().getVariable("MATCH_BET").numbers();
    terms.resize(4);
    auto number = [&](size_t place) { return static_cast<int64_t>(terms[place]); };
    return {number(0), number(1), number(2), number(3)}; // in the order of the fields
}

}
