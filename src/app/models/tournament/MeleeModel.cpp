#include "app/models/tournament/MeleeModel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/notices.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/battle.h"
#include "app/manager/screens/home.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/models/battle/Fights.h"
#include "app/models/rankings/RankingModel.h"
#include "message/login.pb.h"
#include "vz/Json.h"

static const Fights<> fights{FIGHT_TYPE_MATCH,
                             {.back =
                                  [](const FightExit& fight) {
                                      auto where = std::any_cast<MeleeReturn>(&fight.param->param);
                                      MeleeModel::enter(where ? *where : MeleeReturn());
                                  },
                              .notice = NOTICE_ENTRY_MELEE_REPORT,
                              .ground = 100024,
                              .music = UI_EFFECT_MUSIC::COMBAT_TOURNAMENT}};

namespace {

using namespace tournament;

enum Text : int64_t {
    TEXT_LAST = 1161,
    TEXT_SEMIFINAL = 1162,
    TEXT_CLOSED = 1163,
    TEXT_JOINED = 1164,
    TEXT_TOO_FEW = 48033,
};

Setting variable(const char* name)
{
    return app.configUtils->getVariable(name);
}

bool isBattleOpen()
{
    return app.scene->getTopViewName() == BATTLE_VIEW.name;
}

/// The prizes of a rank. Each row of the table has the last rank that gets its drop, and the drop. Ranks below the last
/// row get the same as that.
Prizes getInfoByRank(int64_t rank, const std::vector<Setting::Numbers>& table)
{
    if (table.empty())
        return {};
    int64_t drop = dropOfRank(table, rank), lastDrop = static_cast<int64_t>(table.back().back());
    return app.role().getItemsByDropId(drop ? drop : lastDrop);
}

}

MeleeModel::MeleeModel()
{
    onReply(&MeleeModel::onMatchStateRes);
    onReply(&MeleeModel::onMatchEnterRes);
    onRefusal<msg::MatchStateRes>(&MeleeModel::goHomeAfterFight);
    onRefusal<msg::MatchEnterRes>(&MeleeModel::goHomeAfterFight);
    onReply(&MeleeModel::onMatchJoinRes);
    onReply(&MeleeModel::onMatchGroupTableRes);
    onReply(&MeleeModel::onMatchGroupLadderRes);
    onReply(&MeleeModel::onMatchMasterTableRes);
    onReply(&MeleeModel::onMatchMasterResultRes);
    onReply(&MeleeModel::onMatchInspireRes);
    onReply(&MeleeModel::showReport<msg::MatchGroupReportRes>);
    onReply(&MeleeModel::showReport<msg::MatchMasterReportRes>);
    onReply(&MeleeModel::onMatchBetQueryRes);
    onReply(&MeleeModel::onMatchBetPrizeRes);
    onReply(&MeleeModel::onMatchBetRes);
    onReply(&MeleeModel::onMatchRedPacketRes);
    onReply(&MeleeModel::onMatchWorshipRes);
    onReply(&MeleeModel::onMatchLikeRes);
    listenToNews();
}

/// The server only tells that something has changed, so the model asks for it again.
void MeleeModel::listenToNews()
{
    onMessage<msg::MatchStatusNotify>([this](auto&) { requestMeleeEnterData(); });
    onMessage<msg::MatchGroupTableNotify>([this](auto&) {
        requestGroupMatchScheduleInfo();
        requestMatchRankInfos();
    });
    onMessage<msg::MatchMasterTableNotify>([this](auto&) {
        requestEliminateResult();
        requestFinalMatchResult();
    });
    onMessage<msg::MatchRedPacketNotify>([this](auto&) { requestEliminateResult(); });
    onMessage<msg::LoginRes>([this](auto&) { // after a lost connection
        query();
        requestMatchRankInfos();
    });
}

// --- entering

void MeleeModel::enter(const MeleeReturn& where)
{
    if (!app.meleeModel)
        app.meleeModel = std::make_shared<MeleeModel>();
    app.meleeModel->requestMatchStats(where);
}

void MeleeModel::requestMatchStats(const MeleeReturn& where)
{
    openOnReply_ = where;
    isAfterFight_ = isBattleOpen();
    send(msg::MatchStateReq());
}

void MeleeModel::onMatchStateRes(const msg::MatchStateRes& reply)
{
    if (reply.match_state() != CLOSED)
        return requestMeleeEnterData();
    toast(TEXT_CLOSED);
    goHomeAfterFight();
}

void MeleeModel::onMatchEnterRes(const msg::MatchEnterRes& reply)
{
    isLoaded_ = true;
    data_ = reply;
    // `withFields` reads what the reply's own declaration leaves out. The messages of matches.proto declare it.
    day_ = withFields<msg::TournamentDay>(reply);
    playoff_ = withFields<msg::PlayoffTable>(reply.master_table());
    final_ = withFields<msg::FinalInfo>(reply.master_final_info());
    setSchedule(reply.group_table());
    // On a slow line, the player may have begun another fight meanwhile, which mustn't be covered.
    if (auto where = std::exchange(openOnReply_, {}); where && isBattleOpen() == isAfterFight_)
        return app.scene->pushView(MELEE_VIEW, *where);
    events.dispatch(MELEE_MATCH_STATE_CHANGE_EVENT);
}

/// When the screen can't be opened after a fight, the home screen opens, so that the battle closes.
void MeleeModel::goHomeAfterFight()
{
    if (std::exchange(openOnReply_, {}) && isAfterFight_ && isBattleOpen())
        app.scene->openView(HOME_VIEW);
}

// --- state

const msg::Fighter* MeleeModel::fighter(int64_t id) const
{
    auto found = std::ranges::find(playoff_.fighters(), id, &msg::Fighter::id);
    return found == playoff_.fighters().end() ? nullptr : &*found;
}

const msg::PlayoffMatch* MeleeModel::match(int64_t matchIndex, int64_t screenIndex) const
{
    for (auto& match : playoff_.matches())
        if (match.match_index() == matchIndex && match.screen_index() == screenIndex)
            return &match;
    return nullptr;
}

bool MeleeModel::canCheer() const
{
    return playoff_.is_in() && phase() >= PLAYOFF_SOON && phase() <= FINAL_SOON;
}

// --- teams

void MeleeModel::openLineUpView()
{
    if (app.role().getHeroCount() < 2 * TEAM_SIZE)
        return toast(TEXT_TOO_FEW);
    app.scene->pushView(MELEE_LINE_VIEW);
}

void MeleeModel::onMatchJoinRes(const msg::MatchJoinRes&)
{
    data_.set_is_join(true);
    day_.set_entrants(day_.entrants() + 1);
    toast(TEXT_JOINED);
    events.dispatch(UPDATE_MELEE_LINE_UP_EVENT_FOR_SIGN_UP);
}

void MeleeModel::updateLineUp(const std::vector<int64_t>& one, const std::vector<int64_t>& other, int64_t ability,
                              int64_t otherAbility)
{
    data_.mutable_lineup1()->Assign(one.begin(), one.end());
    data_.mutable_lineup2()->Assign(other.begin(), other.end());
    data_.set_lineup1_ability(ability);
    data_.set_lineup2_ability(otherAbility);
    events.dispatch(UPDATE_MELEE_LINE_UP_EVENT_FOR_SIGN_UP);
}

// --- tables and reports

template<class Groups>
void MeleeModel::setSchedule(const Groups& groups)
{
    schedule_.clear();
    for (auto& group : groups)
        schedule_.push_back(withFields<msg::GroupMatch>(group));
}

void MeleeModel::onMatchGroupTableRes(const msg::MatchGroupTableRes& reply)
{
    setSchedule(reply.group_table());
    events.dispatch(UPDATE_SCHEDULE_PANEL_IN_ELIMINATE); // in spite of its name, for the schedule of the group stage
}

void MeleeModel::onMatchGroupLadderRes(const msg::MatchGroupLadderRes& reply)
{
    ladder_.clear();
    for (auto& record : reply.records())
        ladder_.push_back(withFields<msg::GroupPlace>(record));
    events.dispatch(UPDATE_MELEE_GROUP_MATCH_RANK_INFO);
}

void MeleeModel::onMatchMasterTableRes(const msg::MatchMasterTableRes& reply)
{
    playoff_ = withFields<msg::PlayoffTable>(reply.master_table());
    *data_.mutable_bets() = reply.bets();
    events.dispatch(UPDATE_ELIMINATE_MATCH_INFO_EVENT);
}

void MeleeModel::onMatchMasterResultRes(const msg::MatchMasterResultRes& reply)
{
    final_ = withFields<msg::FinalInfo>(reply.final_info());
    events.dispatch(UPDATE_FINAL_MATCH_INFO_EVENT);
}

/// Shows the fights of a match, in the group stage or in the playoff. What the replies hold is declared in
/// matches.proto.
template<class Reply>
void MeleeModel::showReport(const Reply& reply)
{
    events.dispatch(OPEN_MELEE_BATTLE_REPORT_PANEL, withFields<msg::MatchReport>(reply));
}

void MeleeModel::requestEliminateReport(int64_t matchIndex, int64_t screenIndex)
{
    ask<msg::MatchMasterReportReq>([&](auto& request) {
        request.set_match_index(matchIndex);
        request.set_screen_index(screenIndex);
    });
}

/// The names and points of both sides, for the panel after the fight. "Base" are the points for having won or lost,
/// "Add" those for heroes who still stand or have fallen.
static vz::Json pointsForResult(const msg::MatchReport& report, const msg::MatchReport::Fight& fight)
{
    return {{"attackName", report.left().name()},    {"defendName", report.right().name()},
            {"attackBaseNum", fight.left().base()},  {"attackAddNum", fight.left().more()},
            {"defendBaseNum", fight.right().base()}, {"defendAddNum", fight.right().more()}};
}

void MeleeModel::requestBattleReport(const msg::MatchReport& report, const msg::MatchReport::Fight& fight,
                                     MeleeReturn where)
{
    where.reportData = std::make_shared<msg::MatchReport>(report);
    app.role().reportFight({fight.report_id()}, MATCH_STAGE_ENTRY,
                           {.param = where, .resultExtraData = pointsForResult(report, fight).dump()});
}

/// The name of a round of the playoff. The first rounds are called after the number of players whom they leave, such as
/// "last 16".
std::string MeleeModel::getMatchStrByMatchIndex(int64_t matchIndex)
{
    if (matchIndex < 0 || matchIndex > FINAL_ROUND)
        return "";
    if (matchIndex == FINAL_ROUND)
        return text(WORD_MATCH_FINAL);
    if (matchIndex == FINAL_ROUND - 1)
        return text(TEXT_SEMIFINAL);
    int64_t playersLeft = PLAYOFF_SIZE >> (matchIndex + 1); // each round halves their number
    return text(TEXT_LAST, {playersLeft});
}

// --- prizes

std::vector<Setting::Numbers> MeleeModel::getGroupRankInfo()
{
    return variable("MATCH_GROUP_RANK_PRIZE").pairs();
}

std::vector<Setting::Numbers> MeleeModel::getEliminateRankInfo()
{
    return variable("MATCH_PLAYOFF_RANK_PRIZE").pairs();
}

Prizes MeleeModel::getRewardsByRank(int64_t rank)
{
    return getInfoByRank(rank, getGroupRankInfo());
}

Prizes MeleeModel::getReardsByEliminateRank(int64_t rank)
{
    return getInfoByRank(rank, getEliminateRankInfo());
}

std::string MeleeModel::getTitleStrByRank(int64_t rank)
{
    return RankingModel::placeRangeText(rank, getGroupRankInfo());
}

// --- cheers and packets

int64_t MeleeModel::morale() const
{
    if (!isFinal())
        return playoff_.morale();
    // In the final only the two finalists can cheer, and see their morale.
    return app.role().getRoleId() == final_.player1() ? final_.player1_morale() : final_.player2_morale();
}

/// Stores the new morale. In the final each of the two players has his own.
void MeleeModel::onMatchInspireRes(const msg::MatchInspireRes& reply)
{
    if (!isFinal()) {
        playoff_.set_morale(reply.morale());
        playoff_.set_morale_diamond(reply.morale_diamond());
        playoff_.set_morale_max(reply.morale_max());
        events.dispatch(UPDATE_ELIMINATE_MATCH_INFO_EVENT);
        return;
    }
    int64_t self = app.role().getRoleId();
    if (self == final_.player1())
        final_.set_player1_morale(reply.morale());
    else if (self == final_.player2())
        final_.set_player2_morale(reply.morale());
    final_.set_morale_diamond(reply.morale_diamond());
    final_.set_morale_max(reply.morale_max());
    events.dispatch(UPDATE_FINAL_MATCH_INFO_EVENT);
}

void MeleeModel::onMatchRedPacketRes(const msg::MatchRedPacketRes& reply)
{
    requestEliminateResult(); // it has the packets that are left
    events.dispatch(MELEE_GET_RED_PACKET_SUCCES_EVENT, prizesOf(reply.prizeentries()));
}

void MeleeModel::requestGetRedPacket(const msg::MatchPacket& packet)
{
    ask<msg::MatchRedPacketReq>([&](auto& request) {
        request.set_owner(packet.owner());
        request.set_final(packet.final());
    });
}

// --- bets

void MeleeModel::requestChipIn(int64_t matchIndex, int64_t screenIndex, int64_t playerId)
{
    ask<msg::MatchBetReq>([&](auto& request) {
        request.set_match_index(matchIndex);
        request.set_screen_index(screenIndex);
        request.set_bet_player(playerId);
    });
}

/// Opens the dialog with the player's bets. What the reply holds is declared in matches.proto.
void MeleeModel::onMatchBetQueryRes(const msg::MatchBetQueryRes& reply)
{
    events.dispatch(OPEN_MELEE_CHIP_IN, withFields<msg::MatchStakes>(reply));
}

/// The player has got the prize of a bet, which is declared in matches.proto, too.
void MeleeModel::onMatchBetPrizeRes(const msg::MatchBetPrizeRes& reply)
{
    events.dispatch(MELEE_CHIP_IN_REWARD, withFields<msg::StakePrize>(reply));
}

void MeleeModel::onMatchBetRes(const msg::MatchBetRes& reply)
{
    if (!reply.has_bet()) // only a faulty server leaves it out
        return;
    *data_.add_bets() = reply.bet();
    events.dispatch(UPDATE_ELIMINATE_MATCH_INFO_EVENT);
}

/// The fighter on whom the player has bet in a match; 0: none.
int64_t MeleeModel::checkBetPlayer(int64_t matchIndex, int64_t screenIndex) const
{
    for (auto& bet : data_.bets())
        if (bet.match_index() == matchIndex && bet.screen_index() == screenIndex)
            return bet.bet_player();
    return 0;
}

int64_t MeleeModel::getBetNumByMatchIndex(int64_t matchIndex) const
{
    return std::ranges::count(data_.bets(), matchIndex, &msg::MatchBet::match_index);
}

// --- honour

void MeleeModel::clickGoodReq(int64_t playerId)
{
    ask(&msg::MatchLikeReq::set_owner, playerId);
}

void MeleeModel::onMatchWorshipRes(const msg::MatchWorshipRes& reply)
{
    data_.set_worship(reply.worship());
    events.dispatch(MELEE_MOBAI_PACKET_SUCCES_EVENT, prizesOf(reply.prizeentries()));
}

void MeleeModel::onMatchLikeRes(const msg::MatchLikeRes& reply)
{
    *final_.mutable_likes() = reply.likes();
    events.dispatch(UPDATE_FINAL_MATCH_INFO_EVENT);
    requestFinalMatchResult(); // this reply doesn't tell whom the player has liked
}
