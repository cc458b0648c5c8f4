/*
 * Sets up the championship's fights through one static `Fights` object, which ties their request
 * and reply messages to the settings for this fight type. It is also given `scoresJson`, which
 * joins the scores kept in the fight's param with those in the reply.
 */
#include "app/models/battle/Fights.h"
#include "app/manager/constants/notices.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/screens/championship.h"
#include "message/championship.pb.h"
#include "vz/Json.h"

/// The scores before and after the fight, for the result panel.
static std::string scoresJson(const msg::ChampionshipFightRes& reply, const FightParam& param)
{
    // Given a pointer, `any_cast` returns null instead of throwing when the param holds another
    // type, so such a fight yields an empty string.
    auto before = std::any_cast<ChampionshipFightParam>(&param.param);
    if (!before || !reply.has_player())
        return {};
    constexpr int64_t LOWEST_LEVEL = 1; // the server may also send 0 for it
    // Only the new level is raised: a reply of 0 becomes 1, while 3 stays 3.
    return vz::Json{{"old_level", before->old_level},
                    {"old_score", before->old_score},
                    {"new_level", std::max(LOWEST_LEVEL, reply.player().score_level())},
                    {"new_score", reply.player().score()}}
        .dump();
}

constexpr int64_t TEXT_MAY_LEAVE = 9400028; // says that leaving costs points

static const Fights<msg::ChampionshipFightReq, msg::ChampionshipFightRes> fights{
    FIGHT_TYPE_TOPFIGHT,
    {.back = TOP_FIGHT_VIEW,
     .lineup = LINEUP_TYPE_TOPFIGHT,
     .notice = NOTICE_ENTRY_TOPFIGHT_REPORT,
     .canSpeedUp = false,
     .ground = 100025,
     .music = UI_EFFECT_MUSIC::COMBAT_TOURNAMENT,
     .mayLeaveText = TEXT_MAY_LEAVE},
    scoresJson};
