#include "app/config/plans.h"
#include "vz/Json.h"

/// [[kind, [days], plays], ...]
TrialPlan trialPlan(ConfigUtils& tables, int64_t kind)
{
    enum { DAYS = 1, PLAYS = 2, COUNT };
    TrialPlan plan;
    auto plans = vz::readJson(tables.getVariable("TRIALS_CONFIG").text());
    auto place = static_cast<size_t>(kind - 1);
    if (!plans.is_array() || place >= plans.size() || !plans[place].is_array() || plans[place].size() < COUNT)
        return plan;
    for (auto& day : plans[place][DAYS])
        if (day.is_number())
            plan.days.push_back(day.get<int64_t>());
    if (plans[place][PLAYS].is_number())
        plan.plays = plans[place][PLAYS].get<int64_t>();
    return plan;
}
