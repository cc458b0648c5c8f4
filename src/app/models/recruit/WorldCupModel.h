#pragma once
#include "app/models/ModelBase.h"
#include "message/recruit.pb.h"

/// A cup of sixteen teams with one round a day, on whose winners the player can bet.
class WorldCupModel : public ModelBase
{
public:
    WorldCupModel();

    vz::Events events;
    static constexpr vz::Event<> WorldCupQueryRes{"WorldCupQueryRes"};
    static constexpr vz::Event<> WorldCupBetSuccess{"WorldCupBetSuccess"};
    static constexpr vz::Event<int64_t> WorldCupRewardBoxStatusRes{"WorldCupRewardBoxStatusRes"}; // the new bits
    static constexpr vz::Event<> WORLD_CUP_HISTORY_RES{"WORLD_CUP_HISTORY_RES"};

    /// A place in the bracket. Neighbours play against each other, and the winner moves on.
    struct Slot
    {
        int64_t id = 0;
        int64_t turnIndex = 0; // the round, given by its number of teams
        int64_t index = 0;     // the place in that round, from 1
        int64_t icon = 0;      // the team; 0: not decided yet
        std::optional<int64_t> score;
    };
    const std::vector<Slot>& list() const { return list_; }
    const Slot* getAnotherTeam(int64_t id) const;
    /// The round that is played next; 0 when the cup is over.
    int64_t stageToday() const;
    const std::vector<msg::WorldcapStake>& history() const { return history_; }
    bool hasStakedOn(int64_t id) const;
    int64_t stakesToday() const;
    int64_t getBetScoreNum() const { return points_; }
    /// The opened boxes, one bit for each.
    int64_t opened() const { return boxes_.value_or(0); }

    void quaryBetInfoReq();
    void betReq(int64_t id);
    void rewardBoxReq(int64_t box = 0);

private:
    void parseConfig(const msg::WorldcapConfigQueryRes& reply);
    void onWorldcapStakeRes(const msg::WorldcapStakeRes& reply);
    void onWorldcapIntergralBoxGetRes(const msg::WorldcapIntergralBoxGetRes& reply);
    void onWorldcapStakedHistoryRes(const msg::WorldcapStakedHistoryRes& reply);

    std::vector<Slot> list_; // from the first round to the last
    std::vector<msg::WorldcapStake> history_;
    int64_t points_ = 0;
    std::optional<int64_t> boxes_;
};
