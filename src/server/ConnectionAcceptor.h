#pragma once
#include "server/AddressLimiter.h"
#include "vz/TcpServer.h"
#include <vector>

namespace server {

class Connection;

/// Accepts connections, for all ports of the server, and limits their number.
class ConnectionAcceptor
{
public:
    explicit ConnectionAcceptor(AddressLimiter::Limits perAddress);

    enum class Purpose { Game, Fight };
    /// The next connection on that port, or null. When the server is full, the connection that has waited longest
    /// without signing in, or is ending anyway, is closed, so that nobody can block the server by holding connections.
    /// When all have signed in, the new one is closed.
    std::shared_ptr<Connection> accept(vz::TcpServer& listener, Purpose purpose);

    AddressLimiter addresses;

private:
    struct Entry
    {
        std::weak_ptr<Connection> connection;
        Purpose purpose;
    };
    static void rejectConnection(const Entry& entry);

    std::vector<Entry> connections_; // the oldest first
    size_t most_;
};

}
