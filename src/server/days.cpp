#include "server/days.h"
#include "server/Server.h"

namespace server {

int64_t mondayOf(int64_t time)
{
    constexpr int MONDAY = 1; // the week's first day; Sunday is 7
    return dayAfter(time, MONDAY - vz::weekdayOf(time));
}

int64_t lastDayOf(Player& player)
{
    return player.day() ? player.day() : dayAfter(player.server.now(), -1);
}

}
