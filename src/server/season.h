#pragma once
#include <cstdint>

namespace server {

class Server;

/// The limited draws repeat every two weeks, counted from the day the server opened. Kinds are the numbers of
/// `activity_type`; GLOBAL_DRAW is the draw of all servers.
inline constexpr int GLOBAL_DRAW = 100;
struct Season
{
    int64_t from = 0, to = 0; // server seconds, both included
    int64_t shown = 0;        // until then its ranking can be read
    int64_t round = 0;        // how often it has come before

    bool isOpen(int64_t now) const { return from <= now && now <= to; }
};
/// The one of the present two weeks, also when it is over or still to come.
Season seasonOf(const Server& server, int kind);
}
