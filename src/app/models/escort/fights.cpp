#include "app/models/battle/Fights.h"
#include "app/manager/constants/notices.h"

static const Fights<> fights{FIGHT_TYPE_TRANSPORT,
                             {.back = vz::Screen<>{"TransportView"}, .notice = NOTICE_ENTRY_TRANSPORT_REPORT}};
