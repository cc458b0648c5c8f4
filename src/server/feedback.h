#pragma once
#include "vz/HttpServer.h"

namespace server {

class Server;

/// The posts that operators haven't judged yet, one a line, with its number.
std::string unreadFeedback(Server& server);
/// "show", "adopt", "solve" or "reject". False for anything else, and for a post that isn't there.
bool judgeFeedback(Server& server, int64_t id, std::string_view verdict);

/// The feedback board: what players write, what others think of it, and the pictures that belong to it.
vz::HttpServer::Response feedback(Server& server, const vz::HttpServer::Request& request);

}
