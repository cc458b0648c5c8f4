#include "app/manager/waiting.h"
#include "message/activity.pb.h"
#include "message/battle.pb.h"
#include "message/battlefield.pb.h"
#include "message/chat.pb.h"
#include "message/crossteam.pb.h"
#include "message/escort.pb.h"
#include "message/explore.pb.h"
#include "message/fame.pb.h"
#include "message/friends.pb.h"
#include "message/guide.pb.h"
#include "message/guild.pb.h"
#include "message/hero.pb.h"
#include "message/lineup.pb.h"
#include "message/mail.pb.h"
#include "message/mine.pb.h"
#include "message/player.pb.h"
#include "message/recruit.pb.h"
#include "message/relic.pb.h"
#include "message/team.pb.h"
#include "message/tournament.pb.h"
#include "message/wish.pb.h"

using google::protobuf::Message;

template<class... Requests>
static bool isAnyOf(const Message& request)
{
    return ((request.GetDescriptor() == Requests::descriptor()) || ...);
}

bool mayRepeat(const Message& request)
{
    return isAnyOf<msg::TalentUpgradeReq, msg::TalentUpgradeConfirmReq, msg::FameLevelUpReq, msg::TalkReq,
                   msg::TeamTalkReq, msg::GeneralTeamTalkReq>(request);
}

bool replacesEarlier(const Message& request)
{
    return isAnyOf<msg::BattleMatchReq, msg::BattleMatchCancelReq, msg::SubscribeReq, msg::UnSubscribeReq,
                   msg::SetLineupReq, msg::MatchLineupReq, msg::LotteryBuyReq>(request);
}

/// Attempts that go on by themselves until the player stops them with a tap.
static bool isSeries(const Message& request)
{
    return isAnyOf<msg::AstrologySummonReq, msg::ExploreBossReq, msg::RelicExploreMultiReq>(request);
}

bool letsPlayerGoOn(const Message& request)
{
    return mayRepeat(request) || replacesEarlier(request) || isSeries(request) ||
           isAnyOf<msg::TalkHasReadReq, msg::PlayerTalkReq, msg::FriendDeleteTalkReq, msg::ReadMailReq,
                   msg::SetGuideIdReq, msg::WatchGuideIdReq, msg::SetPlayGuideReq, msg::SyncSpellPointReq,
                   msg::FightUploadReq, msg::TeamRoomSettingReq, msg::GeneralTeamRoomRuleAdjustReq,
                   msg::GeneralTeamRoomPosAdjustReq, msg::GeneralTeamLeaveFuncReq, msg::MiningQuitReq,
                   msg::DipperQuitReq, msg::TransportArrivedReq, msg::GuildRobRedPacketsReq>(request);
}

bool loadsForChanges(const Message& request)
{
    return isAnyOf<msg::QueryLineupReq, msg::QueryLineupMoreReq, msg::QueryMatchLineupReq, msg::QueryGachaReq>(request);
}
