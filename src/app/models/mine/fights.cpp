#include "app/models/battle/Fights.h"
#include "app/manager/screens/mine.h"

static const Fights<> guardFights{FIGHT_TYPE_MINE_PVE, {.back = MINE_VIEW, .ground = 100021}};
static const Fights<> ownerFights{FIGHT_TYPE_MINE_PVP,
                                  {.back = MINE_VIEW, .pausesForUltimates = true, .ground = 100021}};
