#pragma once
#include "save/save.pb.h"
#include "server/Server.h"

namespace server {

/// The player at a rank of the arena, by number; 0 where nobody is.
int64_t standsAt(Server& server, int64_t rank);
void setStanding(Server& server, int64_t rank, int64_t player);

}
