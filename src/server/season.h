#pragma once
#include <cstdint>

namespace server {

class Player;
class Server;

/// The draws of a limited time come round every fortnight, counted from the day the server opened. Kinds are the
/// numbers of `activity_type`, and GOD for that of all servers.
inline constexpr int GOD = 100;
struct Season
{
    int64_t from = 0, to = 0; // server seconds, both included
    int64_t shown = 0;        // until then its ranking can be read
    int64_t round = 0;        // how often it has come before

    bool isOpen(int64_t now) const { return from <= now && now <= to; }
};
/// That of this fortnight, also when it is over or still to come.
Season seasonOf(const Server& server, int kind);

/// The midnight that begins the day so many days after that of a time; by the calendar, so that it holds when the
/// clocks change.
int64_t dayAfter(int64_t time, int64_t days);
/// The midnight that began the week of a time.
int64_t mondayOf(int64_t time);

/// While a day begins for a player: the midnight that began the last one before that he has seen.
int64_t lastDayOf(Player& player);

}
