#pragma once
#include "server/Player.h"

namespace server {

/// How many times as much drops now, by the kinds of `MultipleDrop`; usually 1.
int64_t prizeFactor(Server& server, int64_t kind);
void multiply(Prizes& prizes, int64_t times);

}
