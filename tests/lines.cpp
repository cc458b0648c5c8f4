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
    uint16_t local, remote;
    auto operator<=>(const Ports&) const = default;
};
struct Endpoint
{
    int socket;
    Ports ports;
};
using Connection = std::pair<Endpoint, Endpoint>;

}

static std::optional<uint16_t> portOf(int socket, decltype(getsockname) getName)
{
    sockaddr_in address{};
    socklen_t size = sizeof address;
    return getName(socket, reinterpret_cast<sockaddr*>(&address), &size) ? std::nullopt
                                                                         : std::optional(address.sin_port);
}

/// Empty if the descriptor isn't a connected socket.
static std::optional<Ports> portsOf(int socket)
{
    auto remote = portOf(socket, getpeername), local = remote ? portOf(socket, getsockname) : remote;
    return local ? std::optional(Ports{*local, *remote}) : std::nullopt;
}

static tcp_info stateOf(int socket)
{
    tcp_info info{};
    socklen_t size = sizeof info;
    getsockopt(socket, IPPROTO_TCP, TCP_INFO, &info, &size);
    return info;
}

static bool isOpen(const tcp_info& info)
{
    return info.tcpi_state == 1; // ESTABLISHED
}

constexpr int FIRST_DESCRIPTOR = 3;  // after those for input, output and errors
constexpr int MAX_DESCRIPTORS = 256; // all files count, not only sockets

/// Connections with both ends in this process.
static std::vector<Connection> localConnections()
{
    std::map<Ports, int> endpoints;
    std::vector<Connection> connections;
    for (int socket = FIRST_DESCRIPTOR; socket < MAX_DESCRIPTORS; socket++) {
        auto ports = portsOf(socket);
        if (!ports || !isOpen(stateOf(socket)))
            continue;
        endpoints[*ports] = socket;
        Ports swapped{ports->remote, ports->local};
        if (auto end = endpoints.find(swapped); end != endpoints.end())
            connections.push_back({{end->second, swapped}, {socket, *ports}});
    }
    return connections;
}

/// Clients of this process that have connected to one of its listeners and that no server socket belongs to.
struct PendingClients
{
    int queued = 0;    // in the listener's queue, until the server accepts them
    int unsettled = 0; // on the way into that queue, or closed by the server and not yet notified
};

static PendingClients pendingClients()
{
    constexpr int LISTEN = 10;
    std::map<uint16_t, int> queued; // by port of the listener
    std::set<Ports> endpoints;
    for (int socket = FIRST_DESCRIPTOR; socket < MAX_DESCRIPTORS; socket++) {
        auto state = stateOf(socket);
        if (state.tcpi_state == LISTEN)
            queued[portOf(socket, getsockname).value_or(0)] = static_cast<int>(state.tcpi_unacked);
        else if (auto ports = portsOf(socket); ports && isOpen(state))
            endpoints.insert(*ports);
    }
    PendingClients found;
    for (auto& [local, remote] : endpoints)
        if (auto queue = queued.find(remote); queue != queued.end() && !endpoints.contains({remote, local}))
            (queue->second-- > 0 ? found.queued : found.unsettled)++;
    return found;
}

/// The next free descriptor. It changes when a file or socket is opened or closed.
static int nextDescriptor()
{
    int next = ::dup(0);
    ::close(next);
    return next;
}

template<class Condition>
static void waitFor(Condition condition)
{
    constexpr int TRIES = 20000; // in case it never comes true
    for (int i = 0; i < TRIES && !condition(); i++)
        ::usleep(10);
}

/// Whether the descriptor still belongs to the same connection. Those of closed sockets are used again.
static bool isStillOpen(const Endpoint& end)
{
    return portsOf(end.socket) == end.ports;
}

/// Waits until new connections are established, and until both ends know of each connection that was closed.
static void settle(const std::vector<Connection>& connections)
{
    constexpr int SYN_SENT = 2;
    for (int socket = FIRST_DESCRIPTOR; socket < MAX_DESCRIPTORS; socket++)
        waitFor([socket] { return stateOf(socket).tcpi_state != SYN_SENT; });
    for (auto& [one, other] : connections)
        if (isStillOpen(one) != isStillOpen(other))
            waitFor([left = isStillOpen(one) ? one.socket : other.socket] { return !isOpen(stateOf(left)); });
    waitFor([] { return pendingClients().unsettled == 0; });
}

void waitForDelivery()
{
    static std::vector<Connection> connections;
    static int lastDescriptor = -1;
    static bool hasQueuedClients = false; // the server may accept and close them in one step
    auto isUnchanged = [](const Connection& each) { return isStillOpen(each.first) && isStillOpen(each.second); };
    if (int next = nextDescriptor(); std::exchange(lastDescriptor, next) != next || hasQueuedClients ||
                                     !std::ranges::all_of(connections, isUnchanged)) {
        settle(connections);
        connections = localConnections();
        hasQueuedClients = pendingClients().queued > 0;
    }
    auto hasArrived = [](const tcp_info& from, const tcp_info& to) {
        return to.tcpi_bytes_received >= from.tcpi_bytes_sent - from.tcpi_bytes_retrans;
    };
    for (auto& [one, other] : connections)
        waitFor([&] {
            auto here = stateOf(one.socket), there = stateOf(other.socket);
            if (isOpen(here) != isOpen(there) && isStillOpen(one) && isStillOpen(other))
                return false; // one end has closed the connection, and the other isn't notified yet
            if (!isOpen(here) || !isOpen(there))
                lastDescriptor = -1; // search for connections anew at the next call
            return lastDescriptor < 0 || (hasArrived(here, there) && hasArrived(there, here));
        });
}
