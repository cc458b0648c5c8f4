#include "app/models/battle/Fights.h"

static const Fights<> stageFights{FIGHT_TYPE_TEAM, {.back = vz::Screen<>{"TeamLevelView"}}};
static const Fights<> turns{FIGHT_TYPE_HALVANE_ONE_TURN, {.back = vz::Screen<>{"HalvaneView"}}}; // of five against five
