#pragma once
#include "vz/HttpServer.h"
#include <nlohmann/json_fwd.hpp>

namespace server {

class Server;

/// Servers that have closed, as they stand in the list of all servers.
nlohmann::json closedServers(const Server& server);
/// The characters that an account has on other servers.
vz::HttpServer::Response oldRoles(Server& server, const vz::HttpServer::Request& request);

}
