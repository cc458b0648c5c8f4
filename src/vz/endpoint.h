#pragma once
#include "vz/TcpServer.h"
#include <asio.hpp>

namespace vz {

/// The address on which a server listens. It is open to other machines unless the host is THIS_MACHINE.
inline asio::ip::tcp::endpoint endpointFor(const std::string& host, uint16_t port)
{
    return {host == THIS_MACHINE ? asio::ip::address_v4::loopback() : asio::ip::address_v4::any(), port};
}

}
