#pragma once
#include "app/models/PayingModel.h"
#include "app/rules/championship.h"
#include "app/rules/displayInfo.h"
#include "message/battle.pb.h"
#include "message/championship.pb.h"

namespace table {
class ChampionshipScoreLevel;
}

/// The championship: season, score, opponents and prizes. Stays alive for a fight, after its screen has closed:
/// `app.topFightModel`.
class TopFightModel : public PayingModel
{
public:
    TopFightModel();

    vz::Events events;
    static constexpr vz::Event<> VIEW_DATA{"Top_Fight_View_Data"};
    static constexpr vz::Event<> MATCHED{"Top_Fight_Match_Res"};
    static constexpr vz::Event<> MATCH_FAILED{"Top_Fight_Match_Fail"};
    static constexpr vz::Event<Prizes> COINS_COLLECTED{"top_Fight_refresh_cl_info"};
    static constexpr vz::Event<> FIGHTS_BOUGHT{"top_Fight_Refresh_buytimes"};
    static constexpr vz::Event<> PRIZES_LOADED{"Top_Fight_Award_View_Res"};
    static constexpr vz::Event<Prizes> FIGHT_PRIZE_CLAIMED{"Top_Fight_Activity_Award_Res"};
    static constexpr vz::Event<> RANK_PRIZE_CLAIMED{"Top_Fight_Rank_Award_Res"};
    static constexpr vz::Event<std::vector<msg::ChampionshipReport>> REPORTS_LOADED{"Top_Fight_Report_View_Res"};

    // --- requests
    /// Requests the season and the player's state. By the protocol `first_open` is always true. Two replies at a time
    /// could both bring the review of the last season, so it uses `sendOnce`.
    void rqstView() { sendOnce(&msg::ChampionshipQueryReq::set_first_open, true); }
    /// Searches for an opponent.
    void toMatchingRqst() { send(msg::ChampionshipFightBeginReq()); }
    /// Begins the fight that was matched.
    void toFightRqst();
    /// Collects the coins.
    void getDBReward() { send(msg::ChampionshipGetPointReq()); }
    void toBuyTimes(int64_t times) { ask(&msg::ChampionshipBuyFightTimesReq::set_buy_times, times); }
    void getActivityReward(int64_t times) { ask(&msg::ChampionshipActiveRewardReq::set_active_times, times); }
    void getLocalRankReward() { send(msg::ChampionshipLocalRankRewardReq()); }
    void getGlobalRankReward() { send(msg::ChampionshipGroupRankRewardReq()); }
    void reportViewRqst() { send(msg::ChampionshipReportReq()); }
    void checkReportRqst(const msg::ChampionshipReport& report);

    // --- the season and the player in it
    bool isOpened() const { return state_.has_player(); }
    const msg::ChampionshipPlayer& myPlayer() const { return state_.player(); }
    int64_t seasonRound() const { return state_.season_round(); }
    championship::Season season() const { return {state_.begin_time(), state_.end_time()}; }
    bool canFight() const;
    /// The result of the last season, which the first visit in a new one shows. Returned only once.
    std::optional<msg::ChampionshipReview> takeReview();
    /// Coins that can be collected. The amount grows while the screen is open.
    double amount() const { return coinsToCollect_; }
    void accumulateCoins();

    /// The score level that the player has newly reached, 0 for none. Returned only once.
    int64_t takeNewLevel() { return std::exchange(newLevel_, 0); }
    /// Whether the player comes back from watching a report. True only once.
    bool takeHasWatched() { return std::exchange(hasWatched_, false); }

    // --- score levels; the player's own by default
    const table::ChampionshipScoreLevel* getLevelVo(std::optional<int64_t> entry = {}) const;
    std::string getLevelName(std::optional<int64_t> entry = {}) const;
    std::string getLevelIcon(std::optional<int64_t> entry = {}) const;
    /// 0 when there is no higher one.
    int64_t getNextLevel(std::optional<int64_t> entry = {}) const;

    // --- prizes
    const msg::ChampionshipRewardQueryRes& prizes() const { return prizes_; }
    bool getTimesStatusByIndex(int64_t times) const;

    const msg::FightArg& matched() const { return matched_; }

private:
    /// Loads the state again after a refused request, because the screen has shown something outdated. If nothing has
    /// been loaded yet, it has shown nothing.
    void query() override
    {
        if (isOpened())
            rqstView();
    }
    void onChampionshipQueryRes(const msg::ChampionshipQueryRes& reply);
    void onChampionshipFightBeginRes(const msg::ChampionshipFightBeginRes& reply);
    void onChampionshipFightBeginRefused() { events.dispatch(MATCH_FAILED); }
    void onChampionshipGetPointRes(const msg::ChampionshipGetPointRes& reply);
    void onChampionshipBuyFightTimesRes(const msg::ChampionshipBuyFightTimesRes& reply);
    void onChampionshipRewardQueryRes(const msg::ChampionshipRewardQueryRes& reply);
    void onChampionshipActiveRewardRes(const msg::ChampionshipActiveRewardRes& reply);
    void onFightReporterRes(const msg::FightReporterRes& reply);
    /// Notes a score level that the player has reached for the first time: the screen then celebrates it. In spite of
    /// the name, `myPlayer` stays as it is: it is loaded again when the screen opens.
    void setMyPlayer(const msg::ChampionshipPlayer& player);

    msg::ChampionshipQueryRes state_;
    msg::ChampionshipRewardQueryRes prizes_;
    msg::FightArg matched_;
    double coinsToCollect_ = 0;
    int64_t newLevel_ = 0;
    msg::ChampionshipReport watched_;
    bool hasWatched_ = false;
};
