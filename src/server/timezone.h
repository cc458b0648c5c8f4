#pragma once
#include <cstdint>
#include <optional>
#include <string>

namespace server {

class Server;
class State;

/// Days and weeks are saved by the midnight at which they began. So a world keeps its time zone when it moves to
/// another machine: otherwise a day could end early, or begin twice.
void keepTimeZone(State& world);

/// Where it is midnight when a day begins.
const std::string& timeZoneOf(const Server& server);

/// Lets days begin at midnight in another time zone, such as "Asia/Taipei". That holds from one of the next midnights
/// on, at which both zones have the same date. So each date still comes once, and only one day is shorter or longer;
/// none on which there is a tournament. Returns from when on; nothing if this machine doesn't know the zone.
std::optional<int64_t> changeTimeZone(Server& server, const std::string& zone);

}
