#include "app/models/battle/Fights.h"
#include "app/manager/constants/notices.h"
#include "app/manager/screens/escort.h"

static const Fights<> fights{
    FIGHT_TYPE_TRANSPORT,
    {.back = TRANSPORT_VIEW, .notice = NOTICE_ENTRY_TRANSPORT_REPORT, .ground = 100030, .groundKind = 2}};
