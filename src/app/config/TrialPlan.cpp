#include "app/config/TrialPlan.h"
#include "vz/Json.h"

static std::vector<int64_t> numbersOf(const vz::Json& list)
{
    std::vector<int64_t> numbers;
    for (auto& each : list)
        if (each.is_number())
            numbers.push_back(each.get<int64_t>());
    return numbers;
}

TrialPlan trialPlan(ConfigUtils& tables, int64_t kind)
{
    // The setting has a row for each kind of trial, the first for kind 1: [[kind, [days], plays, [powers]], ...].
    enum { KIND, DAYS, PLAYS, POWERS, COLUMNS };
    TrialPlan plan;
    auto rows = vz::readJson(tables.getVariable("TRIALS_CONFIG").text());
    auto place = static_cast<size_t>(kind - 1);
    if (!rows.is_array() || place >= rows.size())
        return plan;
    auto& row = rows[place];
    if (!row.is_array() || row.size() < COLUMNS)
        return plan;
    plan.days = numbersOf(row[DAYS]);
    plan.powers = numbersOf(row[POWERS]);
    if (row[PLAYS].is_number())
        plan.plays = row[PLAYS].get<int64_t>();
    return plan;
}
