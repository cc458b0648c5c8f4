#pragma once
#include "save/save.pb.h"
#include "server/Server.h"

namespace msg {
class ArenaOppoChangeNotify;
}

namespace server {

/// The id of the player or bot at a rank of the arena; 0 when it is free.
int64_t idAtRank(Server& server, int64_t rank);
void setIdAtRank(Server& server, int64_t rank, int64_t player);

/// For a notice that is sent again after a lost connection: the opponents have changed since.
void renewOpponents(Player& player, msg::ArenaOppoChangeNotify& notice);

}
