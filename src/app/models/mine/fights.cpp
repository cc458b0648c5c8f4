#include "app/models/battle/Fights.h"

static const Fights<> guardFights{FIGHT_TYPE_MINE_PVE, {.back = vz::Screen<>{"MineView"}}};
static const Fights<> ownerFights{FIGHT_TYPE_MINE_PVP, {.back = vz::Screen<>{"MineView"}, .isAmongEquals = true}};
