#include "app/manager/screens/rankings.h"
#include "Stop.h"

static const Stop best{
    "ranking", {.name = "夜行的貓", .level = 42}, [](Player& player) { player.opens(RANKING_VIEW, 0).waits(1.5); }};
static const Stop card{"ranking_card", {.name = "夜行的貓", .level = 42}, [](Player& player) {
                           player.opens(RANKING_VIEW, 0).waits(1).taps("查看").waits(1.5);
                       }};
