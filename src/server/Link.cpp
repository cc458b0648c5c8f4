#include "server/Link.h"
#include "vz/Clock.h"

namespace server {

void Link::send(const Message& message, int status)
{
    if (!isOpen())
        return;
    msg::MessageHead head;
    if (status)
        head.set_status(status);
    outgoing_.push_back({vz::Clock::get().now() + delay_, encode(message, head)});
}

std::optional<Packet> Link::receive()
{
    while (isOpen()) {
        auto bytes = socket_->receive();
        if (!bytes)
            break;
        if (auto packet = decode(*bytes))
            return packet;
        if (knowsAddress(*bytes))
            cut(); // damaged: whoever sends that is no client of ours
    }
    return {};
}

void Link::step()
{
    if (isOver())
        return;
    for (; !outgoing_.empty() && outgoing_.front().due <= vz::Clock::get().now(); outgoing_.pop_front())
        socket_->send(outgoing_.front().packet);
    socket_->step();
    if (closing_ && outgoing_.empty())
        cut();
}

}
