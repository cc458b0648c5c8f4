#include "app/models/guildwar/GuildGVGModel.h"
#include "app/manager/constants/fights.h"
#include "app/manager/screens/guildwar.h"
#include "app/models/RoleBase.h"
#include "app/models/battle/Fights.h"

static const Fights<> fights{FIGHT_TYPE_GVG, {.back = GUILD_GVG_VIEW}};

GuildGVGModel::GuildGVGModel()
{
    // The war's state counts, whoever has asked for it.
    onMessage(&GuildGVGModel::onGvgEnterRes);
    onMessage(&GuildGVGModel::onGvgStateChangeNotify);
    onMessage(&GuildGVGModel::onGvgJoinRes);
    // A fight opens only if this model has asked for it.
    onReply(&GuildGVGModel::onGvgScoreFightRes);
    // These are only for the screen.
    forwardAs<msg::GvgGuildJoinInfoRes>(GVG_GUILD_JOIN_INFO_RES);
    forwardAs<msg::GvgLastBattleInfoRes>(GVG_LAST_BATTLE_INFO_RES);
    forwardAs<msg::GvgQueryGuildInfoRes>(GVG_QUERY_GUILD_INFO_RES);
    forwardAs<msg::GvgScoreMemberRes>(GVG_SCORE_MEMBER_RES);
}

void GuildGVGModel::onGvgEnterRes(const msg::GvgEnterRes& reply)
{
    bool isNew = reply.SerializeAsString() != war_.SerializeAsString();
    war_ = reply;
    if (isNew)
        app.events.dispatch(GVG_ENTER_INFO_CHANGE);
    app.events.dispatch(GVG_ENTER_RES, reply);
}

/// The notification has the same fields as the reply.
void GuildGVGModel::onGvgStateChangeNotify(const msg::GvgStateChangeNotify& notice)
{
    war_.ParseFromString(notice.SerializeAsString());
    app.events.dispatch(GVG_ENTER_INFO_CHANGE);
}

/// Sets how many members take part. With `adds`, `number` is added to those who already do.
void GuildGVGModel::setApplyNums(int64_t number, bool adds, std::optional<int64_t> total)
{
    auto& guild = *war_.mutable_score_match_info()->mutable_score_join_info()->mutable_my_guild();
    guild.set_member_join(adds ? guild.member_join() + number : number);
    if (total)
        guild.set_member_count(*total);
    app.events.dispatch(GVG_APPLY_NUM_CHANGE, guild.member_join());
}

void GuildGVGModel::onGvgJoinRes(const msg::GvgJoinRes&)
{
    setApplyNums(1, /*adds=*/true);
    app.events.dispatch(GVG_JOIN_RES);
}

/// Lowers the number of challenges that the player has left.
void GuildGVGModel::changeGVGChallengeTime(int64_t fewer)
{
    auto& match = *war_.mutable_score_match_info();
    match.set_rest_fight_times(match.rest_fight_times() - fewer);
    app.events.dispatch(GVG_REST_CHALLENGE_TIME_CHANGE);
}

/// The server has already computed the fight. The player now sees it from its report, in the scenery of duels.
void GuildGVGModel::onGvgScoreFightRes(const msg::GvgScoreFightRes& reply)
{
    changeGVGChallengeTime(1); // he has one less now
    app.role().reportFight({reply.fight_result().reporter_id()}, COMPETE_STAGE_ENTRY,
                           {.drops = prizesOf(reply.prizes())});
}
