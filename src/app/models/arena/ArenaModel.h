#pragma once
#include "app/config/Setting.h"
#include "app/manager/events/arena.h"
#include "app/models/ModelBase.h"
#include "app/rules/arena.h"
#include "app/rules/displayInfo.h"
#include "message/battle.pb.h"

namespace msg {
class QueryLineupMoreRes;
}

/// The arena's requests, state and rules. Exists once, as `app.arenaModel`, as long as the screen.
class ArenaModel : public ModelBase
{
public:
    ArenaModel();

    /// Requests the arena's state; the screen opens with the reply.
    static void enter();
    void initPlayerInfo(ArenaData data) { data_ = std::move(data); }

    // --- requests
    void requestMainData();
    /// Requests the current power of the player's arena line-up; LINEUP_ABILITY_RES follows.
    void requestAbility();
    void requestChallenge(const msg::ArenaOpponent& opponent);
    void requestFightReport(const std::string& report);
    void requestRefresh();
    void requestBuyNum(int64_t amount);
    void requestSweep(const msg::ArenaOpponent& opponent, int64_t count);
    void requestWorship(const std::string& ruid);
    void requestBattleReport();
    void requestAwardsInfo();
    void requestGainAward(const RankAwardCell& cell);
    void requestAllRankPrizes();
    /// Claims one prize, counted from 1.
    void requestGainScoreAward(int64_t index);
    void requestAllScorePrizes();

    // --- dialogs, which the screen opens
    void awardBtnCall();
    void scoreBtnCall();
    void addChallengeNumBtnCall(bool hasNoneLeft = false);

    // --- the player
    const msg::ArenaPlayer& getPalyerInfo() const { return data_->player(); }
    int64_t getBestRank() const { return data_->player().snapshot_rank(); }
    int64_t getRestFightTimes() const { return data_->player_stats().rest_fight_times(); }
    int64_t getScore() const { return data_->player_stats().score(); }

    // --- rules
    static int64_t getFreeTimes();
    static int64_t getCanFightTopRank();
    static int64_t getSweepVip();
    static Prizes getWorshipAward();
    static int64_t getRefreshCostNum(int64_t refresh);
    /// Points that a win is worth now.
    static int64_t getPointsPerWin();
    /// What a prize for points needs, by its index from 1.
    static constexpr int64_t pointsFor(int64_t index) { return ARENA_POINTS_PER_BOX * index; }

    // --- prizes
    bool isHaveAwardCanGet() const;
    bool scoreAwardStats() const;
    Prizes getAllAwardsByIndexs(const std::vector<int64_t>& places) const;
    /// Items with which the screen advertises the prizes for ranks.
    static Prizes getBestAwards();
    /// Friends who have reached each rank prize, by the prize's entry.
    const std::vector<msg::RankAwardFriendInfo>& getRankAwardsInfo() const { return friends_; }
    /// The daily prizes for each range of ranks: its last rank, and a drop.
    static std::vector<Setting::Numbers> getDayAwards();
    static Prizes getDailyAwardsByRank(int64_t rank);
    static std::string getRuleTitleStrByRank(int64_t bound);

private:
    void onArenaEnterRes(const msg::ArenaEnterRes& reply);
    void onQueryLineupMoreRes(const msg::QueryLineupMoreRes& reply);
    void onArenaFightRes(const msg::ArenaFightRes& reply);
    void onArenaRefreshRes(const msg::ArenaRefreshRes&);
    void onArenaBuyTimesRes(const msg::ArenaBuyTimesRes&);
    void onArenaCleanRes(const msg::ArenaCleanRes&);
    void onArenaWorshipRes(const msg::ArenaWorshipRes& reply);
    void onArenaReportRes(const msg::ArenaReportRes& reply);
    void onArenaQueryRankAwardsRes(const msg::ArenaQueryRankAwardsRes& reply);
    void onArenaRankAwardsRes(const msg::ArenaRankAwardsRes& reply);
    void onArenaScoreAwardsRes(const msg::ArenaScoreAwardsRes& reply);
    void onArenaOppoChangeNotify(const msg::ArenaOppoChangeNotify& notice);
    void onArenaFightRefused();

    std::vector<RankAwardCell> rankCells() const;

    ArenaData data_;
    int64_t swept_ = 0;
    std::vector<msg::RankAwardFriendInfo> friends_;
};
