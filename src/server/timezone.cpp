#include "server/timezone.h"
#include "save/zone.pb.h"
#include "server/Server.h"
#include "server/tournament.h"
#include "vz/Log.h"
#include "vz/calendar.h"
#include <array>

namespace server {

/// How far local time is ahead of Greenwich between two moments.
static std::vector<vz::FormerOffset> offsetsBetween(int64_t from, int64_t to)
{
    constexpr int64_t QUARTER = 15 * vz::MINUTE; // clocks only change at full quarters of an hour
    std::vector<vz::FormerOffset> offsets;
    for (int64_t time = from - from % QUARTER; time < to; time += QUARTER) {
        int64_t offset = vz::offsetAt(time);
        if (offsets.empty() || offsets.back().offset != offset)
            offsets.push_back({0, offset});
        offsets.back().until = time + QUARTER;
    }
    return offsets;
}

void keepTimeZone(State& world)
{
    auto here = vz::timeZone();
    auto& kept = world.get<save::TimeZone>();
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

const std::string& timeZoneOf(const Server& server)
{
    return server.state.get<save::TimeZone>().name();
}

/// Until a moment local time stays what it was.
static void keepOffsets(std::vector<vz::FormerOffset> offsets, int64_t until)
{
    while (offsets.size() > 1 && offsets[offsets.size() - 2].until >= until)
        offsets.pop_back();
    offsets.back().until = until;
    vz::setFormerOffsets(std::move(offsets));
}

std::optional<int64_t> changeTimeZone(Server& server, const std::string& zone)
{
    auto& old = server.state.get<save::TimeZone>();
    if (zone == old.name())
        return old.former().empty() ? server.opened() : old.former(old.former_size() - 1).until();
    if (!vz::hasTimeZone(zone))
        return {};
    int64_t now = server.now(), offset = vz::offsetAt(now);
    auto nextMidnights = [now] { return std::array{vz::dayAfter(now, 1), vz::dayAfter(now, 2), vz::dayAfter(now, 3)}; };
    auto midnights = nextMidnights();
    auto offsets = offsetsBetween(std::min(server.opened(), now), now + 5 * vz::DAY);
    vz::setFormerOffsets({});
    vz::setTimeZone(zone);
    if (offset > vz::offsetAt(now)) // the western zone is the last to begin a date
        midnights = nextMidnights();
    int64_t begins = 0;
    for (int64_t midnight : midnights) {
        begins = midnight;
        keepOffsets(offsets, begins);
        bool isTournamentDay = tournament::nextTournamentDay(server.opened(), begins) <= begins;
        if (!isTournamentDay) // its hours count from its beginning
            break;
    }

    auto& kept = server.state.change<save::TimeZone>();
    kept.set_name(zone);
    kept.clear_former();
    for (auto& each : vz::formerOffsets) {
        auto& former = *kept.add_former();
        former.set_until(each.until);
        former.set_seconds(each.offset);
    }
    rescheduleTournament(server);
    return begins;
}

}
