#pragma once
#include "server/Player.h"

namespace server {

/// The factor by which activities multiply drops of a kind now, the highest if there are several; usually 1. `dropKind`
/// is one of `MultipleDrop`.
int64_t prizeFactor(Server& server, int64_t dropKind);
void multiply(Prizes& prizes, int64_t times);

}
