#include "server/Entrance.h"
#include "message/login.pb.h"
#include "server/Link.h"
#include <sys/resource.h>

namespace server {

/// Each connection takes a file descriptor. Some are left for everything else, such as files and HTTP requests.
static size_t maxConnections()
{
    constexpr size_t OTHERS = 200, FEWEST = 10;
    rlimit limit{};
    if (getrlimit(RLIMIT_NOFILE, &limit) != 0 || limit.rlim_cur == RLIM_INFINITY)
        return 10000;
    return std::max(limit.rlim_cur, OTHERS + FEWEST) - OTHERS;
}

Entrance::Entrance(Addresses::Limits perAddress) : addresses(perAddress), most_(maxConnections()) {}

std::shared_ptr<Link> Entrance::accept(vz::TcpServer& door, To where)
{
    auto socket = door.accept();
    if (!socket)
        return nullptr;
    auto address = addresses.enter(socket->address());
    auto link = std::make_shared<Link>(std::move(socket), address);
    if (!address) {
        rejectConnection({link, where});
        return link;
    }
    lines_.push_back({link, where});
    // The last tenth is reserved for fights, so that players who are in the game already can have theirs.
    size_t most = where == To::Game ? most_ - most_ / 10 : most_;
    if (lines_.size() > most)
        std::erase_if(lines_, [](auto& line) { return line.link.expired() || line.link.lock()->isOver(); });
    if (lines_.size() > most)
        rejectConnection(*std::ranges::find_if(lines_, [](auto& line) {
            auto link = line.link.lock();
            return link->isAnonymous() || !link->isOpen();
        }));
    return link;
}

void Entrance::rejectConnection(const Line& line)
{
    constexpr int64_t COME_LATER = 2;
    auto link = line.link.lock();
    msg::DisconnectNotify notice;
    notice.set_reason(COME_LATER);
    if (line.where == To::Game)
        link->send(notice);
    link->readSocket(); // with unread bytes the system would reset the connection, and the notice could get lost
    link->writeSocket();
    link->cut();
}

}
