#include "app/models/battle/Fights.h"
#include "message/guildboss.pb.h"
#include "vz/Json.h"

static std::string damage(const msg::GveFightCompletedRes& reply, const FightParam&)
{
    return vz::Json{{"damage_per", reply.damage_per()}}.dump();
}

static const Fights<msg::GveFightCompletedReq, msg::GveFightCompletedRes> fights{
    FIGHT_TYPE_GVE, {.canSkip = true, .isBoss = true, .isEndless = true}, damage};
