#pragma once
#include "vz/HttpServer.h"
#include "vz/Json.h"

namespace server {

class Server;

/// Servers that can't be played on any more, as they stand in the list of all.
vz::Json closedServers(const Server& server);
/// Which roles an account has on other servers.
vz::HttpServer::Answer oldRoles(const Server& server, const vz::HttpServer::Request& request);

}
