#pragma once
#include "server/Addresses.h"
#include "vz/TcpServer.h"
#include <vector>

namespace server {

class Link;

/// Where lines come in from outside. All doors share what room there is.
class Entrance
{
public:
    explicit Entrance(Addresses::Limits perAddress);

    enum class To { Game, Fight };
    /// The next line at that door, or none. Where there is no more room, whoever has been there for longest without
    /// signing in leaves: nobody keeps others out by holding lines. When all have signed in, that is the new one.
    std::shared_ptr<Link> accept(vz::TcpServer& door, To where);

    Addresses addresses;

private:
    struct Line
    {
        std::weak_ptr<Link> link;
        To where;
    };
    static void turnAway(const Line& line);

    std::vector<Line> lines_; // the oldest first
    size_t most_;
};

}
