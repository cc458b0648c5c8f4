#pragma once
#include "vz/TcpLink.h"

namespace vz {

/// Takes connections from this machine: for the local game server and for tests.
class TcpServer
{
public:
    /// Port 0 takes any that is free.
    explicit TcpServer(uint16_t port);
    ~TcpServer();

    uint16_t port() const;
    /// The next connection that has come in, or none. Whoever takes it steps it.
    std::unique_ptr<TcpLink> accept();

private:
    struct Acceptor;
    std::unique_ptr<Acceptor> acceptor_;
};

}
