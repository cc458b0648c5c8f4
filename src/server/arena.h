#pragma once
#include "save/save.pb.h"
#include "server/Server.h"

namespace server {

/// Who stands at a rank of the arena, by his number. 0 where nobody does: who takes another's place leaves him his own.
int64_t standsAt(Server& server, int64_t rank);
void setStanding(Server& server, int64_t rank, int64_t player);

}
