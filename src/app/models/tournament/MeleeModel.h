#pragma once
#include "app/config/Setting.h"
#include "app/manager/screens/tournament.h"
#include "app/models/PayingModel.h"
#include "app/rules/displayInfo.h"
#include "app/rules/tournament.h"
#include "message/tournament.pb.h"

/// The server tournament: its state, and all requests. Exists once, as `app.meleeModel`, as long as its screen.
class MeleeModel : public PayingModel
{
public:
    using Phase = tournament::Phase;

    MeleeModel();

    vz::Events events;
    /// A new phase has begun, or the state has been loaded.
    static constexpr vz::Event<> MELEE_MATCH_STATE_CHANGE_EVENT{"MELEE_MATCH_STATE_CHANGE_EVENT"};
    static constexpr vz::Event<> UPDATE_MELEE_LINE_UP_EVENT_FOR_SIGN_UP{"UPDATE_MELEE_LINE_UP_EVENT_FOR_SIGN_UP"};
    static constexpr vz::Event<> UPDATE_MELEE_GROUP_MATCH_RANK_INFO{"UPDATE_MELEE_GROUP_MATCH_RANK_INFO"};
    /// The player's matches in the group stage have changed (not the playoff, in spite of the name).
    static constexpr vz::Event<> UPDATE_SCHEDULE_PANEL_IN_ELIMINATE{"UPDATE_SCHEDULE_PANEL_IN_ELIMINATE"};
    /// The playoff's table, bets, cheers or red packets have changed.
    static constexpr vz::Event<> UPDATE_ELIMINATE_MATCH_INFO_EVENT{"UPDATE_ELIMINATE_MATCH_INFO_EVENT"};
    static constexpr vz::Event<> UPDATE_FINAL_MATCH_INFO_EVENT{"UPDATE_FINAL_MATCH_INFO_EVENT"};
    static constexpr vz::Event<msg::MatchReport> OPEN_MELEE_BATTLE_REPORT_PANEL{"OPEN_MELEE_BATTLE_REPORT_PANEL"};
    static constexpr vz::Event<msg::MatchStakes> OPEN_MELEE_CHIP_IN{"openMeleeChipIn"};
    static constexpr vz::Event<Prizes> MELEE_GET_RED_PACKET_SUCCES_EVENT{"MELEE_GET_RED_PACKET_SUCCES_EVENT"};
    static constexpr vz::Event<Prizes> MELEE_MOBAI_PACKET_SUCCES_EVENT{"MELEE_MOBAI_PACKET_SUCCES_EVENT"};
    static constexpr vz::Event<msg::StakePrize> MELEE_CHIP_IN_REWARD{"MELEE_CHIP_IN_REWARD"};

    // --- entering
    /// Loads the state; the screen opens with the reply, if the tournament can be seen.
    static void enter(const MeleeReturn& where = {});
    void requestMatchStats(const MeleeReturn& where);
    /// Loads the state again for an open screen.
    void requestMeleeEnterData() { send(msg::MatchEnterReq()); }

    // --- state
    bool isLoaded() const { return isLoaded_; }
    Phase phase() const { return static_cast<Phase>(data_.match_state()); }
    const msg::MatchEnterRes& data() const { return data_; }
    const msg::TournamentDay& day() const { return day_; }
    const std::vector<msg::GroupMatch>& schedule() const { return schedule_; }
    const std::vector<msg::GroupPlace>& ladder() const { return ladder_; }
    const msg::PlayoffTable& playoff() const { return playoff_; }
    const msg::FinalInfo& final() const { return final_; }
    const msg::Fighter* fighter(int64_t id) const;
    /// A match of the playoff, by its round and its number in this round, both from 0. Null until it has been drawn.
    const msg::PlayoffMatch* match(int64_t matchIndex, int64_t screenIndex) const;
    /// True for players in the playoff, until the final begins.
    bool canCheer() const;

    // --- teams
    /// Opens the line-ups; a message says so when the heroes don't suffice for two teams.
    void openLineUpView();
    void requestSignUp() { send(msg::MatchJoinReq()); }
    /// To be called when the teams have been saved.
    void updateLineUp(const std::vector<int64_t>& one, const std::vector<int64_t>& other, int64_t ability,
                      int64_t otherAbility);

    // --- tables and reports
    void requestGroupMatchScheduleInfo() { send(msg::MatchGroupTableReq()); }
    void requestMatchRankInfos() { send(msg::MatchGroupLadderReq()); }
    void requestEliminateResult() { send(msg::MatchMasterTableReq()); }
    void requestFinalMatchResult() { send(msg::MatchMasterResultReq()); }
    void requestDetailMatchSchedule(int64_t tableId) { ask(&msg::MatchGroupReportReq::set_table_id, tableId); }
    void requestEliminateReport(int64_t matchIndex, int64_t screenIndex);
    /// Replays one fight of the match. `where` is the screen to return to.
    void requestBattleReport(const msg::MatchReport& report, const msg::MatchReport::Fight& fight, MeleeReturn where);
    static std::string getMatchStrByMatchIndex(int64_t matchIndex);

    // --- prizes
    static Prizes getRewardsByRank(int64_t rank);
    static Prizes getReardsByEliminateRank(int64_t rank);
    static std::vector<Setting::Numbers> getGroupRankInfo();
    static std::vector<Setting::Numbers> getEliminateRankInfo();
    static std::string getTitleStrByRank(int64_t rank);
    static tournament::GroupPoints getScoreRuleInfo() { return tournament::groupPoints(); }

    // --- cheers and packets
    /// Whether cheers count for the final: as soon as the finalists are known.
    bool isFinal() const { return phase() >= Phase::FINAL_SOON || match(tournament::FINAL_ROUND, 0); }
    int64_t morale() const;
    /// Cheers for the player's own team.
    void requestEmbrave(int64_t num) { ask(&msg::MatchInspireReq::set_amount, num); }
    void requestGetRedPacket(const msg::MatchPacket& packet);

    // --- bets
    void requestMyChipInInfos() { sendOnce(msg::MatchBetQueryReq()); } // each reply opens the dialog
    void requestChipIn(int64_t matchIndex, int64_t screenIndex, int64_t playerId);
    void rqstChipInReward(int64_t betId) { ask(&msg::MatchBetPrizeReq::set_bet_id, betId); }
    int64_t checkBetPlayer(int64_t matchIndex, int64_t screenIndex) const;
    int64_t getBetNumByMatchIndex(int64_t matchIndex) const;

    // --- honour
    void clickGoodReq(int64_t playerId);
    /// Honours the champion.
    void requestMobai() { send(msg::MatchWorshipReq()); }
    int64_t worshipTimes() const { return data_.worship(); }

private:
    /// Loads the state again after a lost connection, and when the server has refused something that the player wanted
    /// to do: then the screen shows something outdated.
    void query() override
    {
        if (isLoaded_)
            requestMeleeEnterData();
    }
    void onMatchStateRes(const msg::MatchStateRes& reply);
    void onMatchEnterRes(const msg::MatchEnterRes& reply);
    void goHomeAfterFight();
    void onMatchJoinRes(const msg::MatchJoinRes&);
    void onMatchGroupTableRes(const msg::MatchGroupTableRes& reply);
    void onMatchGroupLadderRes(const msg::MatchGroupLadderRes& reply);
    void onMatchMasterTableRes(const msg::MatchMasterTableRes& reply);
    void onMatchMasterResultRes(const msg::MatchMasterResultRes& reply);
    void onMatchInspireRes(const msg::MatchInspireRes& reply);
    template<class Reply>
    void showReport(const Reply& reply);
    void onMatchBetQueryRes(const msg::MatchBetQueryRes& reply);
    void onMatchBetPrizeRes(const msg::MatchBetPrizeRes& reply);
    void onMatchBetRes(const msg::MatchBetRes& reply);
    void onMatchRedPacketRes(const msg::MatchRedPacketRes& reply);
    void onMatchWorshipRes(const msg::MatchWorshipRes& reply);
    void onMatchLikeRes(const msg::MatchLikeRes& reply);
    void listenToNews();
    template<class Groups>
    void setSchedule(const Groups& groups);

    bool isLoaded_ = false;                  // the tournament's data has been loaded, and must be kept up to date
    std::optional<MeleeReturn> openOnReply_; // set: the next reply opens the screen
    bool isAfterFight_ = false;              // the battle screen waits for it
    msg::MatchEnterRes data_;
    msg::TournamentDay day_;
    std::vector<msg::GroupMatch> schedule_;
    std::vector<msg::GroupPlace> ladder_;
    msg::PlayoffTable playoff_;
    msg::FinalInfo final_;
};
