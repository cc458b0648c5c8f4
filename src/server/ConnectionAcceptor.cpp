#include "server/ConnectionAcceptor.h"
#include "app/rules/protocol.h"
#include "message/login.pb.h"
#include "server/Connection.h"
#include <sys/resource.h>

namespace server {

/// Each connection takes a file descriptor. Some are left for everything else, such as files and HTTP requests.
static size_t maxConnections()
{
    constexpr size_t OTHER_FILES = 200, MIN_CONNECTIONS = 10, ENOUGH = 10000;
    rlimit limit{};
    if (getrlimit(RLIMIT_NOFILE, &limit) != 0 || limit.rlim_cur == RLIM_INFINITY)
        return ENOUGH;
    return std::max(limit.rlim_cur, OTHER_FILES + MIN_CONNECTIONS) - OTHER_FILES;
}

ConnectionAcceptor::ConnectionAcceptor(AddressLimiter::Limits perAddress)
    : addresses(perAddress), most_(maxConnections())
{}

/// Whether a connection may be closed to make room: nobody has signed in on it yet, or it is ending anyway.
static bool canBeRejected(const Connection& connection)
{
    return connection.isAnonymous() || !connection.isOpen();
}

std::shared_ptr<Connection> ConnectionAcceptor::accept(vz::TcpServer& listener, Purpose purpose)
{
    auto socket = listener.accept();
    if (!socket)
        return nullptr;
    auto address = addresses.addConnection(socket->address());
    auto connection = std::make_shared<Connection>(std::move(socket), address);
    if (!address) { // this address has too many connections already
        rejectConnection({connection, purpose});
        return connection;
    }
    connections_.push_back({connection, purpose});
    // The last tenth is reserved for fights, so that players who are in the game already can have theirs.
    size_t most = purpose == Purpose::Game ? most_ - most_ / 10 : most_;
    if (connections_.size() > most) // some of them may have ended
        std::erase_if(connections_,
                      [](auto& entry) { return entry.connection.expired() || entry.connection.lock()->isOver(); });
    if (connections_.size() > most) // this always finds one, at least the new connection
        rejectConnection(
            *std::ranges::find_if(connections_, [](auto& entry) { return canBeRejected(*entry.connection.lock()); }));
    return connection;
}

void ConnectionAcceptor::rejectConnection(const Entry& entry)
{
    auto connection = entry.connection.lock();
    msg::DisconnectNotify notice;
    notice.set_reason(proto::MAINTENANCE); // players shall come back later
    // Clients take this notice to be about their connection to the game, not about one for a fight.
    if (entry.purpose == Purpose::Game)
        connection->send(notice);
    connection->readSocket(); // with unread bytes the system would reset the connection, and the notice could get lost
    connection->writeSocket();
    connection->cut();
}

}
