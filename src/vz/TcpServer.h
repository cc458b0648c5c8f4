#pragma once
#include "vz/TcpConnection.h"

namespace vz {

inline constexpr const char* THIS_MACHINE = "127.0.0.1";

/// Accepts TCP connections, for the game's server and for tests.
class TcpServer
{
public:
    /// Port 0 takes any free port. `host` is the name under which clients reach the server. Unless it is THIS_MACHINE,
    /// other machines can connect, too.
    explicit TcpServer(uint16_t port, std::string host = THIS_MACHINE);
    ~TcpServer();

    uint16_t port() const;
    /// Host and port, to be given to clients.
    std::string address() const;
    /// The next new connection, or null. The caller has to call its `step`.
    std::unique_ptr<TcpConnection> accept();

private:
    struct Acceptor;
    std::unique_ptr<Acceptor> acceptor_;
    std::string host_;
};

}
