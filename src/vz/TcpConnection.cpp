#include "vz/TcpConnection.h"
#include "vz/Log.h"
#include "vz/rateLimit.h"
#include <asio.hpp>
#include <charconv>
#include <netinet/tcp.h>
#include <thread>
#include <unistd.h>

namespace vz {

using asio::ip::tcp;

/// Logs an error, with a rate limit so that strangers can't fill a server's log: 20 at once, then one a minute.
static void logLimited(const std::string& line)
{
    constexpr double EACH = 60;
    constexpr int AT_ONCE = 20;
    static double until = 0;
    if (isWithinRate(until, EACH, AT_ONCE))
        logError("{}", line);
}

struct TcpConnection::Socket
{
    static constexpr size_t LENGTH = 4;

    /// Only used for connecting: reading and writing never block. A context takes file descriptors of its own, so the
    /// connections of a server share the server's.
    std::shared_ptr<asio::io_context> context;
    std::optional<tcp::resolver> resolver;
    tcp::socket socket;
    State state = State::Connecting;
    std::string error;
    std::string in;
    std::string out;
    size_t read = 0; // of `in`, already handed out
    uint32_t maxPacketSize = MAX_PACKET_SIZE;
    bool isFinished = false; // only waits for the other side to close

    explicit Socket(std::shared_ptr<asio::io_context> shared) : context(std::move(shared)), socket(*context) {}

    void endConnecting(asio::error_code failed) { failed ? close(failed.message()) : open(); }

    void connect(const std::string& host, const std::string& port)
    {
        asio::error_code noAddress;
        auto address = asio::ip::make_address(host, noAddress);
        uint16_t number = 0;
        bool isNumber = std::from_chars(port.data(), port.data() + port.size(), number).ec == std::errc();
        if (!noAddress && isNumber) {
            socket.async_connect({address, number}, [this](asio::error_code failed) { endConnecting(failed); });
            return;
        }
        // Only a name has to be looked up, which the library does on a thread.
        resolver.emplace(*context);
        resolver->async_resolve(host, port, [this](asio::error_code failed, const tcp::resolver::results_type& found) {
            resolver.reset();
            if (failed)
                return close(failed.message());
            asio::async_connect(socket, found,
                                [this](asio::error_code failed, const tcp::endpoint&) { endConnecting(failed); });
        });
    }

    void open()
    {
        asio::error_code ignored;
        socket.non_blocking(true, ignored);
        socket.set_option(tcp::no_delay(true), ignored);
        enableKeepAlive();
        state = State::Open;
    }

    /// Lets the system check a silent connection, so that a dead one ends after half a minute.
    void enableKeepAlive()
    {
        constexpr struct
        {
            int level, option, value;
        } OPTIONS[] = {{SOL_SOCKET, SO_KEEPALIVE, 1},
                       {IPPROTO_TCP, TCP_KEEPIDLE, 15}, // seconds
                       {IPPROTO_TCP, TCP_KEEPINTVL, 5},
                       {IPPROTO_TCP, TCP_KEEPCNT, 3}};
        for (auto& [level, option, value] : OPTIONS)
            setsockopt(socket.native_handle(), level, option, &value, sizeof value);
    }

    void close(const std::string& why)
    {
        if (state == State::Closed)
            return;
        state = State::Closed;
        error = why;
        asio::error_code ignored;
        socket.shutdown(tcp::socket::shutdown_send, ignored);
        socket.close(ignored);
    }

    void write()
    {
        asio::error_code failed;
        size_t written = 0;
        while (!failed && written < out.size())
            written += socket.write_some(asio::buffer(out.data() + written, out.size() - written), failed);
        out.erase(0, written);
        if (failed && failed != asio::error::would_block)
            close(failed.message());
    }

    /// Reads what has arrived, but no more than fits `maxPacketSize`.
    void readAll()
    {
        in.erase(0, std::exchange(read, 0));
        char bytes[16 << 10];
        asio::error_code failed;
        while (!failed && in.size() <= LENGTH + maxPacketSize)
            in.append(bytes, socket.read_some(asio::buffer(bytes), failed));
        if (isFinished)
            in.clear();
        if (failed && failed != asio::error::would_block)
            close(failed == asio::error::eof ? "ended by the other side" : failed.message());
    }

    uint32_t nextLength() const
    {
        uint32_t length = 0;
        for (size_t i = 0; i < LENGTH; i++)
            length |= static_cast<uint32_t>(static_cast<uint8_t>(in[read + i])) << 8 * i;
        return length;
    }
};

TcpConnection::TcpConnection(const std::string& host, const std::string& port)
    : socket_(std::make_unique<Socket>(std::make_shared<asio::io_context>()))
{
    socket_->connect(host, port);
}

TcpConnection::TcpConnection(std::unique_ptr<Socket> socket) : socket_(std::move(socket)) {}

std::unique_ptr<TcpConnection> TcpConnection::accepted(std::shared_ptr<asio::io_context> context, int descriptor)
{
    auto socket = std::make_unique<Socket>(std::move(context));
    asio::error_code failed;
    socket->socket.assign(tcp::v4(), descriptor, failed);
    if (failed) {
        ::close(descriptor);
        return nullptr;
    }
    socket->open();
    return std::unique_ptr<TcpConnection>(new TcpConnection(std::move(socket)));
}

TcpConnection::~TcpConnection()
{
    socket_->close({});
    bool isLookingUpName = socket_->resolver.has_value();
    if (!isLookingUpName)
        return;
    // The context's end waits for the name server. A thread does that, so that the game goes on.
    auto context = socket_->context;
    socket_.reset();
    std::thread([context = std::move(context)]() mutable { context.reset(); }).detach();
}

void TcpConnection::step()
{
    if (socket_->state == State::Connecting)
        socket_->context->poll();
    write();
    if (socket_->state == State::Open)
        socket_->readAll();
}

void TcpConnection::send(std::string_view packet)
{
    put(packet);
    write();
}

void TcpConnection::put(std::string_view packet)
{
    if (socket_->state == State::Closed)
        return;
    for (size_t i = 0; i < Socket::LENGTH; i++)
        socket_->out += static_cast<char>(packet.size() >> 8 * i);
    socket_->out += packet;
}

void TcpConnection::write()
{
    if (socket_->state == State::Open)
        socket_->write();
}

void TcpConnection::close(const std::string& why)
{
    socket_->close(why);
}

void TcpConnection::finish()
{
    if (socket_->state != State::Open || std::exchange(socket_->isFinished, true))
        return;
    asio::error_code ignored;
    socket_->socket.shutdown(tcp::socket::shutdown_send, ignored);
}

void TcpConnection::setMaxPacketSize(uint32_t bytes)
{
    socket_->maxPacketSize = std::min(bytes, MAX_PACKET_SIZE);
}

size_t TcpConnection::unsent() const
{
    return socket_->out.size();
}

std::optional<std::string> TcpConnection::receive()
{
    auto& in = socket_->in;
    size_t available = in.size() - socket_->read;
    if (available == 0)
        return {};
    uint32_t length = available < Socket::LENGTH ? 0 : socket_->nextLength(); // 0: not known yet
    if (length > socket_->maxPacketSize) {
        logLimited(fmt::format("a packet of {} bytes was announced: the connection is closed", length));
        in.resize(socket_->read);
        socket_->close("a packet too large");
        return {};
    }
    if (available < Socket::LENGTH + length) { // the rest is on its way, unless the connection has ended
        if (socket_->state == State::Closed) {
            logLimited(fmt::format("the connection ended within a packet: {} of {} bytes", available,
                                   Socket::LENGTH + length));
            in.resize(socket_->read);
        }
        return {};
    }
    std::string packet = in.substr(socket_->read + Socket::LENGTH, length);
    socket_->read += Socket::LENGTH + length;
    return packet;
}

std::string TcpConnection::address() const
{
    asio::error_code failed;
    auto other = socket_->socket.remote_endpoint(failed);
    return failed ? "" : other.address().to_string();
}

TcpConnection::State TcpConnection::state() const
{
    return socket_->state;
}

const std::string& TcpConnection::error() const
{
    return socket_->error;
}

}
