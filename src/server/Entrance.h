#pragma once
#include "server/Addresses.h"
#include "vz/TcpServer.h"
#include <vector>

namespace server {

class Link;

/// Accepts connections, for all ports of the server, and limits their number.
class Entrance
{
public:
    explicit Entrance(Addresses::Limits perAddress);

    enum class To { Game, Fight };
    /// The next connection on that port, or null. When the server is full, the connection that has waited longest
    /// without signing in, or is ending anyway, is closed, so that nobody can block the server by holding connections.
    /// When all have signed in, the new one is closed.
    std::shared_ptr<Link> accept(vz::TcpServer& door, To where);

    Addresses addresses;

private:
    struct Line
    {
        std::weak_ptr<Link> link;
        To where;
    };
    static void rejectConnection(const Line& line);

    std::vector<Line> lines_; // the oldest first
    size_t most_;
};

}
