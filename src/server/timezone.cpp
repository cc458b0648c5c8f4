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

/// If the operators have changed the zone, dates before that still go by the offsets of the old one.
static void restoreFormerOffsets(const save::TimeZone& kept)
{
    std::vector<vz::FormerOffset> former;
    for (auto& offset : kept.former())
        former.push_back({offset.until(), offset.seconds()});
    vz::setFormerOffsets(std::move(former));
}

void keepTimeZone(State& world)
{
    auto here = vz::timeZone();
    auto& kept = world.get<save::TimeZone>();
    restoreFormerOffsets(kept);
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

/// Saves the name of the new zone, and the offsets that local time follows until that zone takes over.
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

/// The next three midnights. As there are tournaments on two days in a row at most, one of these is free for a change.
using Midnights = std::array<int64_t, 3>;

/// Lets the new zone take over at the first of these midnights that begins no tournament's day, and returns it. Until
/// then local time follows the old offsets. A tournament's hours count from midnight, which the change would move.
static int64_t takeOverAtOneOf(const Midnights& midnights, Server& server,
                               const std::vector<vz::FormerOffset>& oldOffsets)
{
    for (int64_t midnight : midnights) {
        keepOffsets(oldOffsets, midnight); // first: the tournament's day is computed by the local time that this sets
        bool isTournamentDay = tournament::nextTournamentDay(server.opened(), midnight) <= midnight;
        if (!isTournamentDay)
            return midnight;
    }
    return midnights.back(); // not reached
}

namespace {

/// What follows from the time zone that is set.
struct LocalTime
{
    int64_t offset; // by how much local time is ahead of Greenwich
    Midnights nextMidnights;
};

LocalTime localTimeAt(int64_t now)
{
    return {.offset = vz::offsetAt(now),
            .nextMidnights = {vz::dayAfter(now, 1), vz::dayAfter(now, 2), vz::dayAfter(now, 3)}};
}

}

/// Since when the present time zone holds.
static int64_t beginOfTimeZone(const Server& server)
{
    auto& former = server.state.get<save::TimeZone>().former();
    return former.empty() ? server.opened() : former.rbegin()->until();
}

std::optional<int64_t> changeTimeZone(Server& server, const std::string& zone)
{
    if (zone == timeZoneOf(server))
        return beginOfTimeZone(server);
    if (!vz::hasTimeZone(zone))
        return {};
    int64_t now = server.now();
    auto inOldZone = localTimeAt(now);
    int64_t earliest = std::min(server.opened(), now); // the clock may have been set back to before the opening
    int64_t afterAllMidnights = now + 5 * vz::DAY;
    auto oldOffsets = offsetsBetween(earliest, afterAllMidnights);

    vz::setFormerOffsets({});
    vz::setTimeZone(zone);
    auto inNewZone = localTimeAt(now);

    // A date begins later in the zone that is further west. At that zone's midnight it has begun in both.
    auto& furtherWest = inNewZone.offset < inOldZone.offset ? inNewZone : inOldZone;
    int64_t begins = takeOverAtOneOf(furtherWest.nextMidnights, server, oldOffsets);
    saveTimeZone(server.state, zone);
    rescheduleTournament(server);
    return begins;
}

}
