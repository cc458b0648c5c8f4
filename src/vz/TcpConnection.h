#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace asio {
class io_context;
}

namespace vz {

/// A TCP connection that carries packets, each after its length as a little-endian 32-bit number. It never blocks and
/// has no callbacks: its owner calls `step`, then `receive`.
class TcpConnection
{
public:
    static constexpr uint32_t MAX_PACKET_SIZE = 16 << 20; // bytes of a packet; a larger one is an error or an attack

    enum class State { Connecting, Open, Closed };

    TcpConnection(const std::string& host, const std::string& port);
    /// Ends the connection. Packets that have left `unsent` still arrive.
    ~TcpConnection();

    /// Sends and receives as much as possible now.
    void step();
    void send(std::string_view packet);
    /// Adds a packet without sending it, for several at once: `write` sends them together.
    void put(std::string_view packet);
    void write();
    void close(const std::string& why);
    /// Sends nothing more, so call it when nothing is `unsent`. Drops what still arrives. The other side reads
    /// everything that was sent, then the end; once it closes too, the connection is closed.
    void finish();
    /// Sets the largest packet that is accepted. No more than that is buffered until `receive`.
    void setMaxPacketSize(uint32_t bytes);
    /// Bytes that still wait to be written to the connection.
    size_t unsent() const;
    /// The next complete packet. Packets that came before the connection ended can still be read afterwards.
    std::optional<std::string> receive();

    State state() const;
    /// The other side's IP address, once connected.
    std::string address() const;
    /// Why it closed.
    const std::string& error() const;

private:
    friend class TcpServer;
    struct Socket;
    explicit TcpConnection(std::unique_ptr<Socket> socket);
    static std::unique_ptr<TcpConnection> accepted(std::shared_ptr<asio::io_context> context, int descriptor);

    std::unique_ptr<Socket> socket_;
};

}
