#include "server/Connection.h"
#include "server/Transaction.h"
#include "server/refusals.h"
#include "vz/Clock.h"
#include "vz/Log.h"

namespace server {

constexpr uint32_t MAX_PACKET_BEFORE_SIGN_IN = 16 << 10, MAX_PACKET_SIGNED_IN = 64 << 10; // bytes
constexpr double SIGN_IN_TIMEOUT = 60;                                                    // seconds to sign in
constexpr double CLOSE_TIMEOUT = 30;             // seconds to read what was sent last
constexpr size_t MAX_UNSENT_REPLIES = 100 << 10; // bytes of replies; with more no requests are read
constexpr size_t MAX_UNSENT_BYTES = 2 << 20;     // bytes of everything; with more the connection ends

Connection::Connection(std::unique_ptr<vz::TcpConnection> socket, std::shared_ptr<Address> address)
    : address(std::move(address)), socket_(std::move(socket)), deadline_(vz::Clock::get().now() + SIGN_IN_TIMEOUT)
{
    socket_->setMaxPacketSize(MAX_PACKET_BEFORE_SIGN_IN);
}

void Connection::markSignedIn(std::shared_ptr<Player> somebody)
{
    player = std::move(somebody);
    isAnonymous_ = false;
    deadline_ = std::numeric_limits<double>::infinity();
    if (socket_)
        socket_->setMaxPacketSize(MAX_PACKET_SIGNED_IN);
}

void Connection::send(const Message& message, int status)
{
    msg::MessageHead head;
    if (status)
        head.set_status(status);
    if (isOpen())
        send(encode(message, head));
}

void Connection::send(std::string packet)
{
    if (!isOpen())
        return;
    outgoing_.push_back({vz::Clock::get().now() + simulatedDelay_, std::move(packet)});
    Transaction::onRollback([this, added = std::prev(outgoing_.end())] { outgoing_.erase(added); });
}

/// The reply to a request that only newer servers know: the address of the request, and a head with the status.
static std::string refusalOf(std::string_view request)
{
    constexpr size_t ADDRESS = 4;
    msg::MessageHead head;
    head.set_status(SERVER_TOO_OLD);
    std::string headBytes = head.SerializeAsString(), refusal(request.substr(0, ADDRESS));
    refusal += {static_cast<char>(headBytes.size()), '\0'}; // two bytes, the lower one first
    return refusal += headBytes;
}

std::optional<Packet> Connection::receive()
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

std::optional<std::string> Connection::receiveBytes()
{
    // Reads no more requests until the client has fetched enough of the replies.
    auto packet = isOpen() && socket_->unsent() <= MAX_UNSENT_REPLIES ? socket_->receive() : std::nullopt;
    received += packet ? packet->size() : 0;
    return packet;
}

void Connection::readSocket()
{
    if (!isOver())
        socket_->step();
}

void Connection::writeSocket()
{
    if (isOver())
        return;
    for (; !outgoing_.empty() && outgoing_.front().due <= vz::Clock::get().now(); outgoing_.pop_front())
        socket_->put(outgoing_.front().packet);
    socket_->write();
    if (closing_ && outgoing_.empty() && socket_->unsent() == 0)
        socket_->finish();
    if (vz::Clock::get().now() > deadline_ || socket_->unsent() > MAX_UNSENT_BYTES)
        cut();
}

void Connection::close()
{
    if (!std::exchange(closing_, true))
        deadline_ = vz::Clock::get().now() + CLOSE_TIMEOUT;
}

}
