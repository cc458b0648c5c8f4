#pragma once
#include "message/pagoda.pb.h"
#include "server/Player.h"

namespace server {

// The tower as it was before it had chapters. It speaks with some of the same messages, and only a server for
// development still has it.

void fillOlderTower(Player& player, msg::PagodaEnterRes& reply);
int openOlderBoxes(Player& player, int64_t boxes, msg::PagodaBoxRes& reply);

}
