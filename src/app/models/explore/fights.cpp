#include "app/models/battle/Fights.h"

static const Fights<> fights{FIGHT_TYPE_EXPLORE,
                             {.back = vz::Screen<>{"ExploreViewNew"}, .isBoss = true, .isEndless = true}};
