#pragma once
#include "app/models/ModelBase.h"
#include "app/rules/displayInfo.h"
#include "app/rules/explore.h"
#include "message/explore.pb.h"
#include <set>

struct ExploreReturn;

/// Exploration: finding things and bosses, fighting the player's own bosses and those that friends share, and points
/// for it. Lives with its screen.
class ExploreModel : public ModelBase
{
public:
    /// `isOlder`: fights return to the older screen.
    explicit ExploreModel(bool isOlder = false);

    using Boss = msg::ExploreBossInfo;

    vz::Events events;
    static constexpr vz::Event<> ENTER_EXPLORE_SUCCESS{"ENTER_EXPLORE_SUCCESS"};
    /// The step has failed when the reply has no entry.
    static constexpr vz::Event<msg::ExploreBossRes> EXPLORE_RESULT{"EXPLORE_RESULT"};
    static constexpr vz::Event<> EXPLORE_AWARD_LIST_RES{"EXPLORE_AWARD_LIST_RES"};
    static constexpr vz::Event<Prizes> EXPLORE_AWARD_GET_RES{"EXPLORE_AWARD_GET_RES"};
    static constexpr vz::Event<> EXPLORE_SHARE_NTF{"EXPLORE_SHARE_NTF"};
    static constexpr vz::Event<> EXPLORE_BOSS_INFO_CHANGE{"EXPLORE_BOSS_INFO_CHANGE"};
    static constexpr vz::Event<> RANK_RES{"RANK_RES"};

    // --- bosses
    /// The player's own bosses first, then those of friends; both by the time when they were found.
    const std::vector<Boss>& getBossList() const { return bosses_; }
    /// The same list, but those that can still be fought come first.
    std::vector<Boss> aliveFirst() const;
    /// By the protocol, a boss is named by its number and its level together. Null when it isn't in the list.
    const Boss* getBossDataById(int64_t id, int64_t level) const;
    bool isMine(const Boss& boss) const;
    struct Health
    {
        int64_t now = 0, whole = 0;
    };
    static Health getBossHp(const Boss& boss);
    static int64_t getBossLeftTime(const Boss& boss);
    static bool isAlive(const Boss& boss) { return getBossHp(boss).now > 0 && getBossLeftTime(boss) > 0; }
    size_t getBossListCount() const;   // how many are alive
    size_t getMyFightBossList() const; // how many of those the player himself found

    // --- points and prizes
    using Goal = table::ExploreDropInfo;
    const std::vector<const Goal*>& getAwardModelList() const { return goals_; }
    int64_t scorePoint() const { return points_; }
    const msg::ExploreStats& stats() const { return stats_; }
    enum class GoalState { Ahead, Ready, Claimed };
    GoalState stateOf(const Goal& goal) const;
    size_t getRewardGettedCount() const;
    bool canClaim() const;
    /// The points for the next prize, or for the last one when all have been reached.
    int64_t nextGoal() const;

    struct RankedPlayer
    {
        std::string name;
        int64_t avatar = 0, frame = 0, score = 0;
    };
    /// The three players with the most points.
    const std::vector<RankedPlayer>& getRankList() const { return best_; }

    /// Whether the player's VIP level or level allows automatic exploring.
    static bool canAutoExplore();

    // --- requests
    void sendEnterExploreReq() { send(msg::EnterExploreBossReq()); }
    void sendExploreReq() { send(msg::ExploreBossReq()); }
    void queryPoints() { send(msg::ExploreQueryPointGradeReq()); }
    void rankReq();
    /// `isFromList`: return to the list after the fight.
    void sendFightReq(ExploreAttack attack, const Boss& boss, bool isFromList);
    void share(const Boss& boss);
    /// Claims one prize; 0: all.
    void sendGetAward(int64_t entry);

private:
    void onEnterExploreBossRes(const msg::EnterExploreBossRes& reply);
    void onExploreBossRes(const msg::ExploreBossRes& reply);
    void onExploreBossFightRes(const msg::ExploreBossFightRes& reply);
    void onExploreQueryPointGradeRes(const msg::ExploreQueryPointGradeRes& reply);
    void onExploreGetPointAwardRes(const msg::ExploreGetPointAwardRes& reply,
                                   const msg::ExploreGetPointAwardReq& request);
    void onExploreBossHpChangeNotify(const msg::ExploreBossHpChangeNotify& notice);
    void onExploreBossIsSharedNotify(const msg::ExploreBossIsSharedNotify& notice);
    void onExploreBossLadderRes(const msg::ExploreBossLadderRes& reply);
    void onExploreBossRefused() { events.dispatch(EXPLORE_RESULT, {}); }
    void orderBossList();

    const bool isOlder_;
    std::vector<Boss> bosses_;
    msg::ExploreStats stats_;
    std::vector<const Goal*> goals_;
    int64_t points_ = 0;
    std::set<int64_t> claimed_; // entries
    std::vector<RankedPlayer> best_;
    std::shared_ptr<ExploreReturn> fight_; // where the last requested fight returns to
};
