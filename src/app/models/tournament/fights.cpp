/*
 * Defines how match fights are handled, including the notice that belongs to them.
 */
#include "app/models/battle/Fights.h"
#include "app/manager/constants/notices.h"

static const Fights<> fights{FIGHT_TYPE_MATCH, {.notice = NOTICE_ENTRY_MELEE_REPORT}};
