#pragma once
#include "message/crossteam.pb.h"
#include <map>
#include <optional>
#include <vector>

/// The report of a fight of five against five, seen from the player's side. It only counts each member's wins.
class HalvaneBattleModel
{
public:
    using Member = msg::GeneralTeamMemberInfo;
    using Prize = std::optional<msg::FinalBattleReward>;
    enum Side { LINE_LEFT, LINE_RIGHT }; // the player's team is on the left

    explicit HalvaneBattleModel(const msg::FinalBattleReport& report, Prize prize = {});

    /// The members of a team, sorted by position.
    const std::vector<Member>& line(Side side) const { return lines_[side]; }
    const Member* getMemberInfoByGuid(const std::string& guid, Side side) const;

    /// A single fight between two members.
    struct Turn
    {
        msg::FinalBattleUnit units[2]; // by side
        Side first = LINE_RIGHT, winner = LINE_RIGHT;
        std::string win3times; // guid of the member who has won three or more fights by now
    };
    /// The next fight on each call; null after the last.
    const Turn* getNextTurnInfo() { return next_ < turns_.size() ? &turns_[next_++] : nullptr; }

    bool isWin() const { return !myRoom_.empty() && report_.win() == myRoom_; }
    /// The member of the winning team with the most wins; null when none of them has won a fight.
    const Member* getMvpInfo() const;
    const Prize& getRewardsInfo() const { return prize_; }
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
    /// All members with their wins, the player's team first.
    std::vector<Team> getBattleLogInfo() const;

private:
    void readTeams();
    void readTurns();
    std::string countWin(const msg::FinalBattleTurn& turn);
    int killsOf(const Member& member) const;

    msg::FinalBattleReport report_;
    Prize prize_;
    std::string myRoom_;
    std::vector<Member> lines_[2];
    std::map<std::string, int> kills_; // by guid
    std::vector<Turn> turns_;
    size_t next_ = 0;
};
