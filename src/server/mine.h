#pragma once
#include "server/Player.h"

namespace server {

/// Whether one of these heroes guards another point with another line-up: nobody can be in two places.
bool isGuarding(Player& player, const google::protobuf::RepeatedField<int64_t>& units, int64_t lineup);

}
