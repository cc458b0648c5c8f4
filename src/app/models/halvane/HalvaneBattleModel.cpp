#include "app/models/halvane/HalvaneBattleModel.h"
#include "app/manager/App.h"
#include "app/models/RoleBase.h"
#include "app/rules/FighterQueue.h"
#include "vz/Log.h"
#include <algorithm>

HalvaneBattleModel::HalvaneBattleModel(const msg::FinalBattleReport& report, Prize prize)
    : report_(report), prize_(std::move(prize))
{
    readTeams();
    readTurns();
}

void HalvaneBattleModel::readTeams()
{
    for (auto& team : report_.teams())
        if (std::ranges::any_of(team.member_info(), [](auto& member) { return app.role().equalGuid(member.guid()); }))
            myRoom_ = team.room_id();
    if (myRoom_.empty())
        return vz::logError("the player is in neither team of a fight");
    for (auto& team : report_.teams()) {
        auto& line = lines_[team.room_id() == myRoom_ ? LINE_LEFT : LINE_RIGHT];
        line.assign(team.member_info().begin(), team.member_info().end());
        std::ranges::stable_sort(line, {}, &Member::position);
    }
}

/// Reads who met whom in each turn.
void HalvaneBattleModel::readTurns()
{
    auto sideOf = [this](const std::string& room) { return room == myRoom_ ? LINE_LEFT : LINE_RIGHT; };
    for (auto& data : report_.turns()) {
        Turn turn{.winner = sideOf(data.win())};
        for (auto& unit : data.units()) {
            auto side = sideOf(unit.roomid());
            turn.units[side] = unit;
            if (unit.guid() == data.guid()) // who moves first
                turn.first = side;
        }
        turn.win3times = countWin(data);
        turns_.push_back(std::move(turn));
    }
}

/// Counts the turn for its winner. Returns the fighter who has three wins by now, even if he has lost this turn. If
/// both have them, that is the winner, whom the server names last. If neither has, returns an empty text.
std::string HalvaneBattleModel::countWin(const msg::FinalBattleTurn& turn)
{
    std::string veteran;
    for (auto& unit : turn.units()) {
        int& wins = kills_[unit.guid()];
        if (unit.roomid() == turn.win())
            wins++;
        if (wins >= WINS_BEFORE_REQUEUE)
            veteran = unit.guid();
    }
    return veteran;
}

const HalvaneBattleModel::Member* HalvaneBattleModel::getMemberInfoByGuid(const std::string& guid, Side side) const
{
    auto found = std::ranges::find(lines_[side], guid, &Member::guid);
    return found == lines_[side].end() ? nullptr : &*found;
}

int HalvaneBattleModel::killsOf(const Member& member) const
{
    auto known = kills_.find(member.guid());
    return known == kills_.end() ? 0 : known->second;
}

const HalvaneBattleModel::Member* HalvaneBattleModel::getMvpInfo() const
{
    auto& winners = lines_[isWin() ? LINE_LEFT : LINE_RIGHT];
    auto best = std::ranges::max_element(winners, {}, [this](auto& member) { return killsOf(member); });
    // False if the other team was empty, or if its last member fell together with his opponent.
    bool hasWonFights = best != winners.end() && killsOf(*best) > 0;
    return hasWonFights ? &*best : nullptr;
}

std::vector<HalvaneBattleModel::Team> HalvaneBattleModel::getBattleLogInfo() const
{
    std::vector<Team> teams;
    for (auto side : {LINE_LEFT, LINE_RIGHT}) {
        Team team{.isWin = side == LINE_LEFT ? isWin() : !isWin()};
        for (auto& member : lines_[side])
            team.players.push_back({member.name(), killsOf(member)});
        if (auto best = std::ranges::max_element(team.players, {}, &Team::Row::kills); best != team.players.end())
            best->isMvp = true;
        teams.push_back(std::move(team));
    }
    return teams;
}
