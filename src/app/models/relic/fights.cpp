#include "app/models/battle/Fights.h"

static const Fights<> fights{FIGHT_TYPE_RH, {.back = vz::Screen<>{"RobHolyEquipView"}}};
