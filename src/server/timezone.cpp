#include "server/timezone.h"
#include "save/zone.pb.h"
#include "server/Server.h"
#include "server/tournament.h"
#include "vz/Log.h"
#include "vz/calendar.h"
#include <array>

namespace server {

/// How far local time is ahead of Greenwich between two moments: an entry for each period in which that stays the same.
static std::vector<vz::FormerOffset> offsetsBetween(int64_t from, int64_t to)
{
    constexpr int64_t QUARTER = 15 * vz::MINUTE; // clocks only change at full quarters of an hour
    std::vector<vz::FormerOffset> offsets;
    for (int64_t time = from - from % QUARTER; time < to; time += QUARTER) {
        int64_t offset = vz::offsetAt(time);
        if (offsets.empty() || offsets.back().offset != offset)
            offsets.push_back({.until = time, .offset = offset});
        offsets.back().until = time + QUARTER;
    }
    return offsets;
}

/// Days are saved by the midnight that began them. So a world keeps its time zone when it moves to a machine with
/// another.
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

/// Lets local time follow these offsets until a moment, and only then the time zone.
static void keepOffsets(std::vector<vz::FormerOffset> offsets, int64_t until)
{
    // An offset begins when the one before it ends. Those that would begin after the moment are dropped.
    while (offsets.size() > 1 && offsets[offsets.size() - 2].until >= until)
        offsets.pop_back();
    offsets.back().until = until;
    vz::setFormerOffsets(std::move(offsets));
}

/// Saves the zone, and the offsets that hold until then.
static void saveTimeZone(State& world, const std::string& zone)
{
    auto& kept = world.change<save::TimeZone>();
    kept.set_name(zone);
    kept.clear_former();
    for (auto& each : vz::formerOffsets) {
        auto& former = *kept.add_former();
        former.set_until(each.until);
        former.set_seconds(each.offset);
    }
}

/// Lets local time stay what it was until one of these midnights, and returns it: the first that doesn't begin a
/// tournament's day, if there is one. Tournaments count their hours from that midnight, which the new zone would move.
static int64_t keepOffsetsUntilOneOf(const std::array<int64_t, 3>& midnights, Server& server,
                                     const std::vector<vz::FormerOffset>& offsets)
{
    for (int64_t midnight : midnights) {
        keepOffsets(offsets, midnight); // first: the tournament's day is computed by the local time that this sets
        bool isTournamentDay = tournament::nextTournamentDay(server.opened(), midnight) <= midnight;
        if (!isTournamentDay)
            return midnight;
    }
    return midnights.back();
}

/// By the time zone that is set now.
static std::array<int64_t, 3> nextMidnights(int64_t now)
{
    return {vz::dayAfter(now, 1), vz::dayAfter(now, 2), vz::dayAfter(now, 3)};
}

/// Since when the present time zone holds.
static int64_t beginOfTimeZone(const Server& server)
{
    auto& former = server.state.get<save::TimeZone>().former();
    return former.empty() ? server.opened() : former.rbegin()->until();
}

/// Changes the time zone at one of the next midnights, and returns which. Both zones have the same date then, so that
/// no date comes twice or is left out.
std::optional<int64_t> changeTimeZone(Server& server, const std::string& zone)
{
    if (zone == timeZoneOf(server))
        return beginOfTimeZone(server);
    if (!vz::hasTimeZone(zone))
        return {};
    // Midnights and offsets are always those of the zone that is set. So the old zone's come first.
    int64_t now = server.now(), oldOffset = vz::offsetAt(now);
    auto oldMidnights = nextMidnights(now);
    int64_t afterAllMidnights = now + 5 * vz::DAY;
    auto oldOffsets = offsetsBetween(std::min(server.opened(), now), afterAllMidnights);

    vz::setFormerOffsets({});
    vz::setTimeZone(zone);
    int64_t newOffset = vz::offsetAt(now);
    auto newMidnights = nextMidnights(now);

    // A date begins later in the zone that is further west. At that zone's midnight it has begun in both.
    bool isNewFurtherWest = newOffset < oldOffset;
    int64_t begins = keepOffsetsUntilOneOf(isNewFurtherWest ? newMidnights : oldMidnights, server, oldOffsets);
    saveTimeZone(server.state, zone);
    rescheduleTournament(server);
    return begins;
}

}
