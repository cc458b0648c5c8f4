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

/// A connection over which packets travel, each behind its length in four bytes, the lowest first.
/// It neither waits nor calls anybody back: whoever holds it steps it and asks what has come.
class TcpLink
{
public:
    static constexpr uint32_t LARGEST = 16 << 20; // bytes of a packet; more is a fault or an attack

    enum class State { Connecting, Open, Closed };

    TcpLink(const std::string& host, const std::string& port);
    /// Ends the connection. What was sent before still arrives.
    ~TcpLink();

    /// Moves on what has to go out and what has come in.
    void step();
    void send(std::string_view packet);
    /// For several at once: they leave together, with the next `write`.
    void put(std::string_view packet);
    void write();
    void close(const std::string& why);
    /// From now on no larger packet is taken, and no more than that is kept for whoever holds the link.
    void takeUpTo(uint32_t bytes);
    /// Bytes that the other side hasn't taken yet.
    size_t unsent() const;
    /// The next packet that is complete. Those that came before the end of the connection can still be read after it.
    std::optional<std::string> receive();

    State state() const;
    /// The other side's machine, once connected.
    std::string address() const;
    /// Why it closed.
    const std::string& error() const;

private:
    friend class TcpServer;
    struct Socket;
    explicit TcpLink(std::unique_ptr<Socket> socket);
    static std::unique_ptr<TcpLink> accepted(std::shared_ptr<asio::io_context> context, int descriptor);

    std::unique_ptr<Socket> socket_;
};

}
