#pragma once
#include "server/Player.h"

namespace server {

/// One of these heroes guards another point, with another team than this one: nobody is in two places.
bool isGuarding(Player& player, const google::protobuf::RepeatedField<int64_t>& units, int64_t lineup);

}
