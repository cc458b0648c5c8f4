#include "app/models/battle/Fights.h"
#include "app/manager/constants/notices.h"
#include "message/bounty.pb.h"

static vz::Json points(const msg::BountyFightFinishRes& reply, const FightParam&)
{
    return {{"now_point", reply.now_point()}, {"add_point", reply.add_point()}, {"quality", reply.quality()}};
}

static const Fights<msg::BountyFightFinishReq, msg::BountyFightFinishRes> fights{
    FIGHT_TYPE_BOUNTY,
    {.back = vz::Screen<>{"BountyView"}, .notice = NOTICE_ENTRY_BOUNTY_REPORT, .canSkip = true, .isAnywhere = true},
    points};
