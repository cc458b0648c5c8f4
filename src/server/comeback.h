#pragma once
#include "vz/HttpServer.h"
#include <nlohmann/json_fwd.hpp>

namespace server {

class Server;

/// Servers that have closed, as they stand in the list of all servers.
nlohmann::json closedServers(const Server& server);
/// The characters that an account had on the closed server.
vz::HttpServer::Response oldRoles(Server& server, const vz::HttpServer::Request& request);

}
