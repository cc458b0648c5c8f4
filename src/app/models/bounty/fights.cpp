#include "app/models/battle/Fights.h"
#include "app/manager/constants/notices.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/screens/bounty.h"
#include "message/bounty.pb.h"
#include "vz/Json.h"

/// What the result panel shows besides the prizes: the player's points, those won in this fight, and the target's
/// quality.
static std::string points(const msg::BountyFightFinishRes& reply, const FightParam&)
{
    return vz::Json{{"now_point", reply.now_point()}, {"add_point", reply.add_point()}, {"quality", reply.quality()}}
        .dump();
}

static const Fights<msg::BountyFightFinishReq, msg::BountyFightFinishRes> fights{
    FIGHT_TYPE_BOUNTY,
    {.back = BOUNTY_VIEW,
     .notice = NOTICE_ENTRY_BOUNTY_REPORT,
     .canSkip = true,
     .usesStageGround = true,
     .music = UI_EFFECT_MUSIC::COMBAT_GENERIC},
    points};
