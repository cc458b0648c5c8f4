#pragma once
#include "server/Player.h"

namespace server {

/// How many times as much falls now, by the kinds of `MultipleDrop`; 1 as a rule.
int64_t timesNow(Server& server, int64_t kind);
void multiply(Prizes& prizes, int64_t times);

}
