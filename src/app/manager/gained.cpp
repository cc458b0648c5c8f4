#include "app/manager/gained.h"
#include "app/manager/App.h"
#include "app/manager/events/role.h"

void showGained(const Prizes& prizes)
{
    std::vector<GainedPrize> lines;
    for (auto& prize : prizes)
        lines.push_back({.entry = prize.refer(), .amount = prize.amount(), .category = prize.category()});
    app.events.dispatch(PRIZES_GAINED, lines);
}

Prizes withoutEmpty(Prizes prizes)
{
    std::erase_if(prizes, [](auto& prize) { return prize.amount() <= 0; });
    return prizes;
}
