/*
 * Relays TCP connections between a phone and local servers, and holds back the bytes by simulated
 * time. In the phone's process, the replaced connect() leads a connection to the network's port
 * and names the port that was wanted; in the test's process, Network::accept() connects to that
 * port. From then on, each step() reads what both ends have sent and delivers what is due. Nothing
 * moves between steps, so a network that isn't stepped stands still.
 */
#include "Network.h"
#include "vz/Clock.h"
#include <array>
#include <cerrno>
#include <fcntl.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <stdexcept>
#include <sys/socket.h>
#include <sys/syscall.h>
#include <unistd.h>

namespace duo {

static sockaddr_in localAddress(uint16_t port)
{
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(port);
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    return address;
}

static int openSocket()
{
    int socket = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    int yes = 1;
    // Small messages are sent at once instead of being gathered, which would add real time to the
    // simulated delay.
    setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof yes);
    return socket;
}

static void neverBlock(int socket)
{
    fcntl(socket, F_SETFL, fcntl(socket, F_GETFL) | O_NONBLOCK);
}

Network::Network() : listener_(openSocket())
{
    // Port 0 lets the system choose a free one, and getsockname() tells which.
    auto address = localAddress(0);
    socklen_t size = sizeof address;
    if (bind(listener_, reinterpret_cast<sockaddr*>(&address), size) || listen(listener_, SOMAXCONN) ||
        getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &size))
        throw std::runtime_error("the phone's network can't listen");
    port_ = ntohs(address.sin_port);
    neverBlock(listener_);
}

Network::~Network()
{
    cut();
    ::close(listener_);
}

void Network::cut()
{
    for (auto& connection : connections_)
        close(connection);
    connections_.clear();
}

void Network::close(const Connection& connection)
{
    ::close(connection.up.from);
    ::close(connection.up.to);
}

void Network::step()
{
    // Ends when nobody is waiting, as the listener doesn't block. The accepted socket still does,
    // so that accept() can wait for the port number.
    for (int phone; (phone = accept4(listener_, nullptr, nullptr, SOCK_CLOEXEC)) >= 0;)
        accept(phone);
    for (auto& connection : connections_)
        for (auto stream : {&connection.up, &connection.down}) {
            // Reading comes first, so that without a delay the bytes pass in the same step.
            read(*stream);
            deliver(*stream);
        }
    std::erase_if(connections_, [](auto& connection) {
        // One direction may end while the other still carries an answer, so the sockets stay open
        // until both are over.
        bool isOver = connection.up.isOver && connection.down.isOver;
        if (isOver)
            close(connection);
        return isOver;
    });
}

/// The phone first sends the port that it wanted to connect to.
void Network::accept(int phone)
{
    uint16_t port = 0;
    int server = openSocket();
    auto hasPort = recv(phone, &port, sizeof port, MSG_WAITALL) == sizeof port;
    auto address = localAddress(port);
    if (!hasPort || ::connect(server, reinterpret_cast<sockaddr*>(&address), sizeof address)) {
        ::close(phone);
        ::close(server);
        return;
    }
    neverBlock(phone);
    neverBlock(server);
    // Both streams share the same two sockets, which is why close() looks only at one of them.
    connections_.push_back({.up = {phone, server}, .down = {server, phone}});
}

void Network::read(Stream& stream) const
{
    std::array<char, 1 << 16> bytes;
    while (!stream.isRead) {
        auto size = ::read(stream.from, bytes.data(), bytes.size());
        if (size < 0 && errno == EAGAIN)
            return;
        // An end or an error is queued as an empty part. It is delayed like the bytes before it
        // and so can't overtake them.
        stream.isRead = size <= 0;
        stream.parts.push_back({vz::Clock::get().now() + delay,
                                std::string(bytes.data(), static_cast<size_t>(std::max<ssize_t>(size, 0)))});
    }
}

void Network::deliver(Stream& stream)
{
    while (!stream.parts.empty() && stream.parts.front().arrives <= vz::Clock::get().now()) {
        auto& bytes = stream.parts.front().bytes;
        if (bytes.empty()) {
            // Passes on the end of this direction only; the other one can still deliver.
            shutdown(stream.to, SHUT_WR);
            stream.isOver = true;
        }
        auto sent = bytes.empty() ? 0 : send(stream.to, bytes.data(), bytes.size(), MSG_NOSIGNAL);
        // The receiver's buffer is full. The part stays in front for the next step, so the order
        // is kept. Likewise, if 1000 of 1500 bytes were taken, the other 500 remain in front.
        if (sent < 0 && errno == EAGAIN)
            return;
        if (sent >= 0 && static_cast<size_t>(sent) < bytes.size()) {
            bytes.erase(0, static_cast<size_t>(sent));
            return;
        }
        stream.parts.pop_front();
    }
}

// While networkPort is 0, connect() works as usual. The test's process relies on this when the
// network itself connects to the server.
static uint16_t networkPort = 0, directPort = 0;

void useNetwork(uint16_t port, uint16_t direct)
{
    networkPort = port;
    directPort = direct;
}

}

/// Replaces the C library's function in this program.
extern "C" int connect(int socket, const sockaddr* address, socklen_t size)
{
    auto connectTo = [socket](const sockaddr* to, socklen_t length) {
        return static_cast<int>(syscall(SYS_connect, socket, to, length));
    };
    auto wanted = reinterpret_cast<const sockaddr_in*>(address);
    if (!duo::networkPort || address->sa_family != AF_INET || ntohs(wanted->sin_port) == duo::directPort)
        return connectTo(address, size);
    int flags = fcntl(socket, F_GETFL);
    // Blocks for a moment, so that the connection stands before the port is sent as its first
    // bytes. A caller with a non-blocking socket therefore gets the final result at once. Only the
    // port is passed on, so the server must be on this machine.
    fcntl(socket, F_SETFL, flags & ~O_NONBLOCK);
    auto network = duo::localAddress(duo::networkPort);
    uint16_t port = ntohs(wanted->sin_port);
    int status = connectTo(reinterpret_cast<sockaddr*>(&network), sizeof network);
    if (!status && send(socket, &port, sizeof port, MSG_NOSIGNAL) != sizeof port)
        status = -1;
    fcntl(socket, F_SETFL, flags);
    return status;
}
