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

/// Lets days begin at midnight in another time zone, such as "Asia/Taipei". That begins at the next midnight at which
/// both zones have the same date: so each date still comes once, and only that day is shorter or longer. Returns when
/// it begins; nothing if this machine doesn't know the zone.
std::optional<int64_t> changeTimeZone(Server& server, const std::string& zone);

}
