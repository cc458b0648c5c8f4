/*
 * Tells by its type alone whether a request is a mere lookup. The types are listed at compile time
 * and turned into a set of descriptors, in which the request's own descriptor is then searched.
 * The contents of the request play no part, so a type belongs in the list only if no value of its
 * fields makes it change something.
 */
#include "app/rules/lookups.h"
#include "message/all.pb.h"
#include <unordered_set>

// Collects the descriptors of the message types given as template arguments. Since the types are
// named and not spelled as strings, a misspelt or removed message stops the build instead of
// silently dropping out of the set.
template<class... Requests>
static std::unordered_set<const google::protobuf::Descriptor*> types()
{
    // The pack expands to one descriptor() call for each type. A type listed twice does no harm,
    // because the set keeps one entry.
    return {Requests::descriptor()...};
}

bool onlyLooks(const google::protobuf::Message& request)
{
    using namespace msg;
    // Built once, on the first call, and only read afterwards. C++ guards the initialization of a
    // local static, so several threads can make that first call at once.
    static const auto lookups = types<
        ActivityBaseDataQueryReq, ActivityDropQueryReq, ActivityExchangeQueryReq, ActivityMallQueryReq,
        ActivityRedPointsQueryReq, ActivitySimpleDataQueryReq, ActivityTarotQueryReq, ArenaEnterReq, ArenaLadderReq,
        ArenaQueryRankAwardsReq, ArenaQueryRobotInfoReq, ArenaReportReq, ArtifactRebornQueryReq, AstrologyQueryReq,
        BattleEnterReq, BountyEnterReq, BountyLadderReq, CarnivalShopQueryReq, ChampionshipLocalRankingsReq,
        ChampionshipQueryReq, ChampionshipRankingsReq, ChampionshipReportReq, ChampionshipRewardQueryReq,
        CheckinQueryReq, DailyEnergyQueryReq, DipperQueryReq, DragonCrystalDestroyQueryReq, DragonCrystalQueryReq,
        DragonSoulQueryReq, DungeonBuffQueryReq, DungeonBuyQueryReq, DungeonFightQueryReq, DungeonQueryReq,
        DungeonTreasureMapQueryReq, ElementBookQueryReq, EnterExploreBossReq, EnterGuildReq, ExploreBossLadderReq,
        ExploreQueryPointGradeReq, ExtraLadderReq, FameQueryReq, FetchTeamTalkReq, FinalBattleFightReportQueryReq,
        FinalBattleLadderQueryReq, FinalBattleQueryReq, FindFriendReq, FriendListReq, FriendListSimpleReq, FundQueryReq,
        GeneralTeamFetchTalkReq, GeneralTeamRoomDetailQueryReq, GeneralTeamRoomListQueryReq, GeneralTeamRoomRobotCdReq,
        GiftPacksQueryReq, GlobalTimedHeroQueryReq, GlobalTimedHeroQueryServersReq, GuildApplyListReq,
        GuildBadgeBuyInfoReq, GuildExchangeQueryReq, GuildGrantRedPacketsQueryReq, GuildHallInfoReq,
        GuildHappyBuyLadderReq, GuildHappyBuyQueryReq, GuildListReq, GuildLogListReq, GuildRedPacketsLadderReq,
        GuildRedPacketsRecordsReq, GuildRedPacketsSysQueryReq, GuildRobRedPacketsQueryReq, GuildTechInfoReq,
        GveEnterReq, GveLadderReq, GveQueryKillBoxReq, GveQueryProgressBoxReq, GvgEnterReq, GvgGuildJoinInfoReq,
        GvgLastBattleInfoReq, GvgQueryGuildInfoReq, GvgScoreMemberReq, HeroQueryUpqualityReq, HeroRebornListReq,
        HeroRebornQueryReq, HitGoldenEggsQueryReq, HonorSigninQueryReq, LotteryQueryReq, LuckyTurntableQueryReq,
        MallQueryReq, MatchBetQueryReq, MatchEnterReq, MatchGroupLadderReq, MatchGroupReportReq, MatchGroupTableReq,
        MatchLadderReq, MatchMasterReportReq, MatchMasterResultReq, MatchMasterTableReq, MatchStateReq,
        MineralDetailQueryReq, MiningEnergyQueryReq, MiningLadderQueryReq, MiningQueryReq, MonthlyVipQueryReq,
        NewMineralDefanceReportQueryReq, OldPlayerBackRechargeQueryReq, OldPlayerBindQueryReq, OldPlayerQueryReq,
        PagodaEnterReq, PagodaLadderReq, PagodaQueryBoxReq, PagodaQueryBuffReq, PagodaQueryEnemyReq,
        PlayerGuildTechQueryReq, PracticeQueryReq, QueryActivityNoticeReq, QueryActivityReq, QueryAvatarReq,
        QueryAwakenBoxReq, QueryBuyGoldReq, QueryBuySpellPointReq, QueryDevRechargeReq, QueryFightTeamInfoReq,
        QueryGachaReq, QueryGuildMemberReq, QueryLineupAbilityReq, QueryLineupInfoReq, QueryLineupMoreReq,
        QueryLineupReq, QueryMailReq, QueryMatchLineupReq, QueryPayBackPlayerReq, QueryPlayerInfoReq,
        QueryPlayerModelReq, QueryRechargeInfoReq, QueryRecommendLineupReq, QueryRedPointReq, QueryRuneAbilityReq,
        QueryRuneDecomposeReq, RealtimeFinishQueryReq, RealtimeLadderReq, RealtimeProgressReq, RealtimeQueryInfoReq,
        RechargeCheckinQueryReq, RelicRefreshReq, RelicTaskQueryReq, ResourceRecoveryInfoReq, RuinExplorersJoinInfoReq,
        RuinExplorersQueryReq, ShakeDiamondQueryReq, StageRecordReq, StoreQueryReq, TalkFetchReq, TeamFightRecordReq,
        TeamInfoReq, TeamLogReq, TeamQueryReq, TeamQueryRoomInfoReq, TeamRoomCntReq, TempleQueryReq, TempleRecordReq,
        TimedHeroLuckyLadderReq, TimedHeroQueryReq, TopicQueryCommentReq, TowerLadderReq, TowerQueryReq,
        TransportEnterReq, TransportLogReq, TransportQueryConvoyReq, TransportQueryGoodsReq, TrialsQueryReq,
        VipWeekGiftQueryReq, WorldcapConfigQueryReq, WorldcapStakedHistoryReq>();
    // Comparing pointers is enough, as a generated message type has a single descriptor in the
    // program. A type that isn't listed gives false: forgetting a lookup only means that it isn't
    // repeated, whereas listing a request that changes something would let it be carried out
    // twice.
    return lookups.contains(request.GetDescriptor());
}
