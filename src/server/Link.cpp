#include "server/Link.h"
#include "server/Undo.h"
#include "server/refusals.h"
#include "vz/Clock.h"
#include "vz/Log.h"

namespace server {

constexpr uint32_t STRANGERS_PACKET = 16 << 10, PLAYERS_PACKET = 256 << 10; // bytes
constexpr double STRANGERS_TIME = 60;                                       // seconds to sign in
constexpr size_t MOST_UNFETCHED = 100 << 10; // bytes of replies; with more no requests are read
constexpr size_t MOST_UNSENT = 2 << 20;      // bytes of everything; with more the connection ends

Link::Link(std::unique_ptr<vz::TcpLink> socket, std::shared_ptr<Address> address)
    : address(std::move(address)), socket_(std::move(socket)), opened_(vz::Clock::get().now())
{
    socket_->takeUpTo(STRANGERS_PACKET);
}

void Link::trust(std::shared_ptr<Player> somebody)
{
    player = std::move(somebody);
    isStranger_ = false;
    if (socket_)
        socket_->takeUpTo(PLAYERS_PACKET);
}

void Link::send(const Message& message, int status)
{
    msg::MessageHead head;
    if (status)
        head.set_status(status);
    if (isOpen())
        send(encode(message, head));
}

void Link::send(std::string packet)
{
    if (!isOpen())
        return;
    outgoing_.push_back({vz::Clock::get().now() + delay_, std::move(packet)});
    Undo::note([this, said = std::prev(outgoing_.end())] { outgoing_.erase(said); });
}

/// The reply to a request that only newer servers know: the address of the request, and a head with the status.
static std::string refusalOf(std::string_view request)
{
    constexpr size_t ADDRESS = 4;
    msg::MessageHead head;
    head.set_status(SERVER_TOO_OLD);
    std::string headBytes = head.SerializeAsString(), refusal(request.substr(0, ADDRESS));
    refusal += {static_cast<char>(headBytes.size()), '\0'};
    return refusal += headBytes;
}

std::optional<Packet> Link::receive()
{
    while (auto bytes = receiveBytes()) {
        if (auto packet = decode(*bytes)) {
            packet->body->DiscardUnknownFields(); // they pass every limit, and would be saved with the message
            return packet;
        }
        if (knowsAddress(*bytes)) {
            cut(); // a known message, but damaged: no client of ours sends that
        } else {
            vz::logOnce("a game asks for what only a newer server knows: update this one");
            send(refusalOf(*bytes));
        }
    }
    return {};
}

/// Reads no more requests until the client has fetched enough of the replies.
std::optional<std::string> Link::receiveBytes()
{
    return isOpen() && socket_->unsent() <= MOST_UNFETCHED ? socket_->receive() : std::nullopt;
}

void Link::hear()
{
    if (!isOver())
        socket_->step();
}

void Link::speak()
{
    if (isOver())
        return;
    for (; !outgoing_.empty() && outgoing_.front().due <= vz::Clock::get().now(); outgoing_.pop_front())
        socket_->put(outgoing_.front().packet);
    socket_->write();
    bool isIdle = isStranger_ && vz::Clock::get().now() > opened_ + STRANGERS_TIME;
    if ((closing_ && outgoing_.empty()) || isIdle || socket_->unsent() > MOST_UNSENT)
        cut();
}

}
