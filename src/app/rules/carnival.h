#pragma once
#include "app/config/ConfigUtils.h"
#include "app/manager/constants/tasks.h"
#include "table/functions.pb.h"
#include "table/tasks.pb.h"

/// A carnival. Days are counted since the player was created: tasks run from the first to the last one, then there is
/// some time to claim prizes.
struct Carnival
{
    int64_t kind = 0; // 0: there is none
    int64_t function = 0;
    int64_t first = 1, last = 0, end = 0;

    bool hasDay(int64_t day) const { return first <= day && day <= last; }
};

/// All carnivals. A setting has pairs of a carnival's kind and its function, and the function's row has its days.
inline std::vector<Carnival> carnivals(ConfigUtils& tables)
{
    enum PairColumn { KIND, FUNCTION, PAIR_SIZE };
    enum DayColumn { FIRST, LAST, END, DAYS_SIZE };
    auto whole = [](double number) { return static_cast<int64_t>(number); };
    std::vector<Carnival> all;
    for (auto& pair : tables.getVariable("CARNIVAL_FUNCTIONID").pairs()) {
        auto function = pair.size() < PAIR_SIZE ? nullptr : tables.getFunctionByEntry(pair[FUNCTION]);
        // In spite of the column's name, a carnival's days are counted since the player was created.
        auto days = function ? Setting(function->start_server_days()).numbers() : Setting::Numbers();
        if (days.size() >= DAYS_SIZE)
            all.push_back({.kind = whole(pair[KIND]),
                           .function = whole(pair[FUNCTION]),
                           .first = whole(days[FIRST]),
                           .last = whole(days[LAST]),
                           .end = whole(days[END])});
    }
    return all;
}

/// The carnival whose tasks run on that day; otherwise the last one.
inline Carnival carnivalOf(ConfigUtils& tables, int64_t day)
{
    Carnival found;
    for (auto& carnival : carnivals(tables)) {
        found = carnival;
        if (carnival.hasDay(day))
            break;
    }
    return found;
}

/// The arguments of an offer: prices in diamonds, and the VIP level that it is for.
enum OfferArgument { OFFER_PRICE, OFFER_FORMER_PRICE, OFFER_VIP, OFFER_ARGUMENTS };

/// Signing in and paying only count on the task's own day, everything else also later.
inline bool isMissed(const table::CarnivalInfo& row, int64_t day)
{
    bool isOfOneDay = row.require_type() == TASK_LOGIN || row.require_type() == TASK_RECHARGE_DAILY;
    return isOfOneDay && row.open_day() < day;
}

/// The value of a setting that has a number for each kind of carnival.
inline int64_t valueOf(ConfigUtils& tables, const char* setting, const Carnival& carnival)
{
    for (auto& pair : tables.getVariable(setting).pairs())
        if (pair.size() == 2 && pair[0] == static_cast<double>(carnival.kind))
            return static_cast<int64_t>(pair[1]);
    return 0;
}
