#include "app/models/battle/Fights.h"
#include "app/manager/constants/notices.h"
#include "message/pagoda.pb.h"

static const Fights<msg::PagodaFightEndReq, msg::PagodaFightEndRes> fights{
    FIGHT_TYPE_TEMPLE, {.notice = NOTICE_ENTRY_PAGODA_REPORT, .canSkip = true, .showsPower = false}};
