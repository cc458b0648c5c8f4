#pragma once
#include "vz/HttpServer.h"

namespace server {

class Server;

/// The feedback board: what players write, what others think of it, and the pictures that belong to it.
vz::HttpServer::Answer feedback(Server& server, const vz::HttpServer::Request& request);

}
