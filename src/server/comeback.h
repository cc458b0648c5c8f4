#pragma once
#include "vz/HttpServer.h"
#include <nlohmann/json_fwd.hpp>

namespace server {

class Server;

/// Servers that can't be played on any more, as they stand in the list of all.
nlohmann::json closedServers(const Server& server);
/// Which roles an account has on other servers.
vz::HttpServer::Answer oldRoles(Server& server, const vz::HttpServer::Request& request);

}
