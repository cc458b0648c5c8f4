#pragma once
#include "vz/TcpServer.h"
#include <asio.hpp>

namespace vz {

/// Where a server waits that is reached by that host: open to others unless that is this machine's own.
inline asio::ip::tcp::endpoint endpointFor(const std::string& host, uint16_t port)
{
    return {host == THIS_MACHINE ? asio::ip::address_v4::loopback() : asio::ip::address_v4::any(), port};
}

}
