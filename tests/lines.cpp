#include "lines.h"
#include <algorithm>
#include <linux/tcp.h>
#include <map>
#include <netinet/in.h>
#include <optional>
#include <set>
#include <sys/socket.h>
#include <unistd.h>
#include <utility>
#include <vector>

namespace {

struct Ports
{
    uint16_t own, other;
    auto operator<=>(const Ports&) const = default;
};
/// One end of a connection within this process.
struct End
{
    int file;
    Ports ports;
};
using Line = std::pair<End, End>;

}

static std::optional<uint16_t> portOf(int file, decltype(getsockname) end)
{
    sockaddr_in address{};
    socklen_t size = sizeof address;
    return end(file, reinterpret_cast<sockaddr*>(&address), &size) ? std::nullopt : std::optional(address.sin_port);
}

/// Nothing for what is no connection.
static std::optional<Ports> portsOf(int file)
{
    auto other = portOf(file, getpeername), own = other ? portOf(file, getsockname) : other;
    return own ? std::optional(Ports{*own, *other}) : std::nullopt;
}

static tcp_info stateOf(int file)
{
    tcp_info info{};
    socklen_t size = sizeof info;
    getsockopt(file, IPPROTO_TCP, TCP_INFO, &info, &size);
    return info;
}

static bool isOpen(const tcp_info& info)
{
    return info.tcpi_state == 1; // ESTABLISHED
}

constexpr int MAX_FILES = 256; // the world, the pictures and whoever started the test have some, too

static std::vector<Line> linesWithin()
{
    std::map<Ports, int> ends;
    std::vector<Line> lines;
    for (int file = 3; file < MAX_FILES; file++) {
        auto ports = portsOf(file);
        if (!ports || !isOpen(stateOf(file)))
            continue;
        ends[*ports] = file;
        Ports others{ports->other, ports->own};
        if (auto end = ends.find(others); end != ends.end())
            lines.push_back({{end->second, others}, {file, *ports}});
    }
    return lines;
}

/// Those who have called a door of this process and aren't inside.
struct Callers
{
    int waiting = 0;  // at the door
    int underWay = 0; // to it, or sent away without knowing it yet
};

static Callers callers()
{
    constexpr int LISTENING = 10;  // LISTEN
    std::map<uint16_t, int> doors; // and how many wait there
    std::set<Ports> ends;
    for (int file = 3; file < MAX_FILES; file++) {
        auto state = stateOf(file);
        if (state.tcpi_state == LISTENING)
            doors[portOf(file, getsockname).value_or(0)] = static_cast<int>(state.tcpi_unacked);
        else if (auto ports = portsOf(file); ports && isOpen(state))
            ends.insert(*ports);
    }
    Callers found;
    for (auto& [own, other] : ends)
        if (auto door = doors.find(other); door != doors.end() && !ends.contains({other, own}))
            (door->second-- > 0 ? found.waiting : found.underWay)++;
    return found;
}

/// Changes when something is opened or closed.
static int nextFile()
{
    int next = ::dup(0);
    ::close(next);
    return next;
}

template<class Moment>
static void waitFor(Moment moment)
{
    constexpr int TRIES = 20000; // for one that never comes
    for (int i = 0; i < TRIES && !moment(); i++)
        ::usleep(10);
}

/// The number of what was closed may belong to something else by now.
static bool isSame(const End& end)
{
    return portsOf(end.file) == end.ports;
}

/// Whoever calls has been heard, and whoever was left knows it.
static void untilSettled(const std::vector<Line>& lines)
{
    constexpr int CALLING = 2; // SYN_SENT
    for (int file = 3; file < MAX_FILES; file++)
        waitFor([file] { return stateOf(file).tcpi_state != CALLING; });
    for (auto& [one, other] : lines)
        if (isSame(one) != isSame(other))
            waitFor([left = isSame(one) ? one.file : other.file] { return !isOpen(stateOf(left)); });
    waitFor([] { return callers().underWay == 0; });
}

void untilArrived()
{
    static std::vector<Line> lines;
    static int known = -1;
    static bool isSomebodyWaiting = false; // who may be let in and sent away in one step
    auto isKnown = [](const Line& line) { return isSame(line.first) && isSame(line.second); };
    if (int next = nextFile();
        std::exchange(known, next) != next || isSomebodyWaiting || !std::ranges::all_of(lines, isKnown)) {
        untilSettled(lines);
        lines = linesWithin();
        isSomebodyWaiting = callers().waiting > 0;
    }
    auto isThere = [](const tcp_info& from, const tcp_info& to) {
        return to.tcpi_bytes_received >= from.tcpi_bytes_sent - from.tcpi_bytes_retrans;
    };
    for (auto& [one, other] : lines)
        waitFor([&] {
            auto here = stateOf(one.file), there = stateOf(other.file);
            if (isOpen(here) != isOpen(there) && isSame(one) && isSame(other))
                return false; // one side sends no more, and the other doesn't know it yet
            if (!isOpen(here) || !isOpen(there))
                known = -1; // others may have come meanwhile
            return known < 0 || (isThere(here, there) && isThere(there, here));
        });
}
