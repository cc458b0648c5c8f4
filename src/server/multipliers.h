#pragma once
#include "server/Player.h"

namespace server {

/// The factor by which activities multiply drops of that kind now, one of `MultipleDrop`; usually 1.
int64_t prizeFactor(Server& server, int64_t dropKind);
void multiply(Prizes& prizes, int64_t times);

}
