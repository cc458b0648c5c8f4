#pragma once
#include "message/crossteam.pb.h"
#include <map>
#include <optional>
#include <vector>

/// The report of one fight of five against five, seen from the player's side. Nothing is computed here but who has
/// beaten how many.
class HalvaneBattleModel
{
public:
    using Member = msg::GeneralTeamMemberInfo;
    using Reward = std::optional<msg::FinalBattleReward>;
    enum Side { LINE_LEFT, LINE_RIGHT }; // the player's room stands at the left

    explicit HalvaneBattleModel(const msg::FinalBattleReport& report, Reward reward = {});

    /// In the order of their places.
    const std::vector<Member>& line(Side side) const { return lines_[side]; }
    const Member* getMemberInfoByGuid(const std::string& guid, Side side) const;

    /// Two who have met.
    struct Turn
    {
        msg::FinalBattleUnit units[2]; // by side
        Side first = LINE_RIGHT, winner = LINE_RIGHT;
        std::string win3times; // who has beaten three or more by now
    };
    /// One after the other; none after the last.
    const Turn* getNextTurnInfo() { return next_ < turns_.size() ? &turns_[next_++] : nullptr; }

    bool isWin() const { return !myRoom_.empty() && report_.win() == myRoom_; }
    /// Who has beaten the most on the side that has won; nobody when they have beaten none.
    const Member* getMvpInfo() const;
    const Reward& getRewardsInfo() const { return reward_; }
    const msg::FinalBattleReport& report() const { return report_; }

    struct Team
    {
        struct Row
        {
            std::string name;
            int kills = 0;
            bool isMvp = false; // of this team
        };
        std::vector<Row> players;
        bool isWin = false;
    };
    /// The player's team first.
    std::vector<Team> getBattleLogInfo() const;

private:
    void takeLines();
    void takeTurns();
    int killsOf(const Member& member) const;

    msg::FinalBattleReport report_;
    Reward reward_;
    std::string myRoom_;
    std::vector<Member> lines_[2];
    std::map<std::string, int> kills_; // by guid
    std::vector<Turn> turns_;
    size_t next_ = 0;
};
