#pragma once
#include "app/models/PayingModel.h"
#include "app/rules/guildwar.h"
#include "message/guildwar.pb.h"

/// The state of the guild war. Lives with its screen.
class GuildGVGModel : public PayingModel
{
public:
    GuildGVGModel();

    static constexpr vz::Event<> GVG_ENTER_INFO_CHANGE{"GVG_ENTER_INFO_CHANGE"};
    static constexpr vz::Event<msg::GvgEnterRes> GVG_ENTER_RES{"GVG_ENTER_RES"};
    static constexpr vz::Event<> GVG_JOIN_RES{"GVG_JOIN_RES"};
    /// How many members of the player's guild have signed up.
    static constexpr vz::Event<int64_t> GVG_APPLY_NUM_CHANGE{"GVG_APPLY_NUM_CHANGE"};
    static constexpr vz::Event<> GVG_REST_CHALLENGE_TIME_CHANGE{"GVG_REST_CHALLENGE_TIME_CHANGE"};
    static constexpr vz::Event<msg::GvgGuildJoinInfoRes> GVG_GUILD_JOIN_INFO_RES{"GVG_GUILD_JOIN_INFO_RES"};
    static constexpr vz::Event<msg::GvgLastBattleInfoRes> GVG_LAST_BATTLE_INFO_RES{"GVG_LAST_BATTLE_INFO_RES"};
    static constexpr vz::Event<msg::GvgQueryGuildInfoRes> GVG_QUERY_GUILD_INFO_RES{"GVG_QUERY_GUILD_INFO_RES"};
    static constexpr vz::Event<msg::GvgScoreMemberRes> GVG_SCORE_MEMBER_RES{"GVG_SCORE_MEMBER_RES"};

    /// Empty until the server has answered.
    const msg::GvgEnterRes& getGVGInfo() const { return war_; }
    const msg::GvgScoreMatchInfo& scoreMatch() const { return war_.score_match_info(); }
    WarState state() const { return static_cast<WarState>(war_.state()); }

    void GvgEnterReq() { send(msg::GvgEnterReq()); }
    void GvgJoinReq() { send(msg::GvgJoinReq()); }
    void GvgGuildJoinInfoReq() { send(msg::GvgGuildJoinInfoReq()); }
    void GvgLastBattleInfoReq() { send(msg::GvgLastBattleInfoReq()); }
    void GvgQueryGuildInfoReq(int64_t guild) { ask(&msg::GvgQueryGuildInfoReq::set_guild_id, guild); }
    void GvgScoreMemberReq(int64_t guild) { ask(&msg::GvgScoreMemberReq::set_guild_id, guild); }
    void GvgScoreFightReq(int64_t player) { ask(&msg::GvgScoreFightReq::set_player_id, player); }

    void setApplyNums(int64_t number, bool adds, std::optional<int64_t> total = {});
    void changeGVGChallengeTime(int64_t fewer);

private:
    void query() override { GvgEnterReq(); }
    void onGvgEnterRes(const msg::GvgEnterRes& reply);
    void onGvgStateChangeNotify(const msg::GvgStateChangeNotify& notice);
    void onGvgJoinRes(const msg::GvgJoinRes& reply);
    void onGvgScoreFightRes(const msg::GvgScoreFightRes& reply);

    msg::GvgEnterRes war_;
};
