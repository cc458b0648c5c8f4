#pragma once
#include "app/config/ConfigUtils.h"
#include "table/functions.pb.h"

/// A carnival by the days since the player was made: tasks from the first to the last, then a while to claim.
struct Carnival
{
    int64_t kind = 0; // 0: there is none
    int64_t function = 0;
    int64_t first = 1, last = 0, end = 0;
};

/// The one whose tasks run on that day, else the last.
inline Carnival carnivalOf(ConfigUtils& tables, int64_t day)
{
    Carnival carnival;
    for (auto& pair : tables.getVariable("CARNIVAL_FUNCTIONID").pairs()) {
        auto function = pair.size() < 2 ? nullptr : tables.getFunctionByEntry(pair[1]);
        auto days = function ? Setting(function->start_server_days()).numbers() : Setting::Numbers();
        if (days.size() < 3)
            continue;
        auto whole = [](double number) { return static_cast<int64_t>(number); };
        carnival = {whole(pair[0]), whole(pair[1]), whole(days[0]), whole(days[1]), whole(days[2])};
        if (carnival.first <= day && day <= carnival.last)
            break;
    }
    return carnival;
}
