#pragma once
#include "vz/TcpLink.h"

namespace vz {

inline constexpr const char* THIS_MACHINE = "127.0.0.1";

/// Takes connections: for the game's server and for tests.
class TcpServer
{
public:
    /// Port 0 takes any that is free. Other machines are let in only when the host, by which it is reached, isn't this
    /// one's own.
    explicit TcpServer(uint16_t port, std::string host = THIS_MACHINE);
    ~TcpServer();

    uint16_t port() const;
    /// As others are told it: host and port.
    std::string address() const;
    /// The next connection that has come in, or none. Whoever takes it steps it.
    std::unique_ptr<TcpLink> accept();

private:
    struct Acceptor;
    std::unique_ptr<Acceptor> acceptor_;
    std::string host_;
};

}
