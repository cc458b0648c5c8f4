#include "server/timezone.h"
#include "save/zone.pb.h"
#include "server/Server.h"
#include "server/tournament.h"
#include "vz/Log.h"
#include "vz/calendar.h"

namespace server {

/// How far local time is ahead of Greenwich between two moments.
static std::vector<vz::FormerOffset> offsetsBetween(int64_t from, int64_t to)
{
    constexpr int64_t QUARTER = 15 * vz::MINUTE; // clocks only change at full quarters of an hour
    std::vector<vz::FormerOffset> offsets;
    for (int64_t time = from - from % QUARTER; time < to; time += QUARTER) {
        int64_t offset = vz::offsetAt(time);
        if (offsets.empty() || offsets.back().seconds != offset)
            offsets.push_back({0, offset});
        offsets.back().until = time + QUARTER;
    }
    return offsets;
}

void keepTimeZone(State& world)
{
    auto here = vz::timeZone();
    auto& kept = world.look<save::TimeZone>();
    std::vector<vz::FormerOffset> former;
    for (auto& offset : kept.former())
        former.push_back({offset.until(), offset.seconds()});
    vz::setFormerOffsets(std::move(former));
    if (kept.name().empty())
        return world.change<save::TimeZone>().set_name(here);
    if (kept.name() == here)
        return;
    if (vz::setTimeZone(kept.name()))
        vz::logOnce(
            fmt::format("This world goes by the time of {}, not of {}. The operators' command \"zone\" changes that",
                        kept.name(), here));
    else
        vz::logError("This world goes by the time of {}, which this machine doesn't know", kept.name());
}

std::optional<int64_t> changeTimeZone(Server& server, const std::string& zone)
{
    if (!vz::hasTimeZone(zone))
        return {};
    int64_t now = server.now(), offset = vz::offsetAt(now), midnight = vz::dayAfter(now, 1);
    auto former = offsetsBetween(std::min(server.opened(), now), now + 3 * vz::DAY);
    vz::setFormerOffsets({});
    vz::setTimeZone(zone);
    // The western zone is the last to begin a date.
    int64_t begins = offset < vz::offsetAt(now) ? midnight : vz::dayAfter(now, 1);
    while (former.size() > 1 && former[former.size() - 2].until >= begins)
        former.pop_back();
    former.back().until = begins;

    auto& kept = server.state.change<save::TimeZone>();
    kept.set_name(zone);
    kept.clear_former();
    for (auto& each : former) {
        auto& offset = *kept.add_former();
        offset.set_until(each.until);
        offset.set_seconds(each.seconds);
    }
    vz::setFormerOffsets(std::move(former));
    rescheduleTournament(server);
    return begins;
}

}
