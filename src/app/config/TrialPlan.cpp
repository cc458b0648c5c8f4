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

/// Reads the plan from a setting with an entry for each kind, in their order: [[kind, [days], plays, [powers]], ...]
TrialPlan trialPlan(ConfigUtils& tables, int64_t kind)
{
    enum { DAYS = 1, PLAYS, POWERS, COUNT };
    TrialPlan plan;
    auto plans = vz::readJson(tables.getVariable("TRIALS_CONFIG").text());
    auto place = static_cast<size_t>(kind - 1);
    if (!plans.is_array() || place >= plans.size() || !plans[place].is_array() || plans[place].size() < COUNT)
        return plan;
    auto& row = plans[place];
    plan.days = numbersOf(row[DAYS]);
    plan.powers = numbersOf(row[POWERS]);
    if (row[PLAYS].is_number())
        plan.plays = row[PLAYS].get<int64_t>();
    return plan;
}
