#include "server/attempt.h"
#include "vz/Clock.h"
#include "vz/Log.h"

namespace server {

void logFault(std::string_view what, int64_t who, std::string_view error)
{
    constexpr double REPEAT_INTERVAL = 60;     // seconds
    static std::map<std::string, double> told; // until when the same error isn't logged again
    double now = vz::Clock::get().now();
    std::erase_if(told, [now](auto& each) { return now >= each.second; });
    if (told.emplace(fmt::format("{}: {}", what, error), now + REPEAT_INTERVAL).second)
        vz::logError("{} in {} of {}: {}", FAULT, what, who, error);
}

}
