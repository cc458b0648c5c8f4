#include "app/models/battle/Fights.h"
#include "message/guildboss.pb.h"

static vz::Json damage(const msg::GveFightCompletedRes& reply, const FightParam&)
{
    return {{"damage_per", reply.damage_per()}};
}

static const Fights<msg::GveFightCompletedReq, msg::GveFightCompletedRes> fights{
    FIGHT_TYPE_GVE, {.canSkip = true, .isBoss = true, .isEndless = true}, damage};
