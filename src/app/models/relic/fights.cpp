#include "app/models/battle/Fights.h"
#include "app/manager/screens/relic.h"

static const Fights<> fights{FIGHT_TYPE_RH, {.back = ROB_HOLY_EQUIP_VIEW}};
