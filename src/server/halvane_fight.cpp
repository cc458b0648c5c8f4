#include "server/halvane_fight.h"
#include "app/manager/constants/fights.h"
#include "server/Server.h"
#include "server/fillPlayerInfo.h"

namespace server {

msg::GeneralTeamMemberInfo halvaneMember(Player& player, size_t place, bool isReady)
{
    constexpr int64_t A_PLAYER = 1; // bots, too
    auto& info = player.info();
    msg::GeneralTeamMemberInfo member;
    member.set_guid(info.guid());
    member.set_ggid(guidOf(player.stats().guild_id(), info.district()));
    fillPlayerInfo(member, info);
    member.set_ability(info.ability());
    member.set_vip(info.vip());
    member.set_district_id(info.district());
    member.set_model(figureOf(player));
    member.set_position(static_cast<int64_t>(place) + 1);
    member.set_ready(isReady);
    member.set_catalog(A_PLAYER);
    return member;
}

HalvaneFight::HalvaneFight(const std::array<Row, 2>& rows)
{
    for (size_t side = 0; side < rows.size(); side++) {
        auto& team = *report_.add_teams();
        team.set_room_id(rows[side].room);
        for (auto& player : rows[side].players) {
            *team.add_member_info() = halvaneMember(*player, rows_[side].size(), /*isReady=*/true);
            rows_[side].add(contenderOf(player));
        }
    }
}

bool HalvaneFight::fightNextBout()
{
    if (rows_[0].empty() || rows_[1].empty())
        return false;
    auto &left = rows_[0].first(), &right = rows_[1].first();
    auto& first = strengthOf(left) >= strengthOf(right) ? left : right; // strikes first, as in the engine
    size_t winnersRow = fightBout(left, right, FIGHT_TYPE_HALVANE_ONE_TURN) ? 0 : 1, losersRow = 1 - winnersRow;
    auto &winners = rows_[winnersRow], &losers = rows_[losersRow];
    losers.first().hp = 0; // also when time ran out and the loser was still standing
    addBout(winners.first(), losers.first(), winnersRow, first);
    losers.removeFirst();
    bool haveBothFallen = winners.first().hp <= 0; // both have struck the last blow at once
    if (haveBothFallen)
        winners.removeFirst();
    else
        winners.countWin(); // stays first, or from the third win on goes to the end of the row
    noteWinnerIfOver(winnersRow);
    return true;
}

/// The fight is over when a row is empty: the other row has won. If both are, the last bout decides.
void HalvaneFight::noteWinnerIfOver(size_t lastWinnersRow)
{
    size_t lastLosersRow = 1 - lastWinnersRow;
    if (!rows_[0].empty() && !rows_[1].empty())
        return;
    size_t winner = rows_[lastLosersRow].empty() ? lastWinnersRow : lastLosersRow;
    report_.set_win(report_.teams(static_cast<int>(winner)).room_id());
}

/// Adds a bout to the report, the loser first: if both fighters have won three bouts, the client moves only the last
/// one to the end of his row. That must be the winner, because the loser is out.
void HalvaneFight::addBout(const Contender& winner, const Contender& loser, size_t winnersRow, const Contender& first)
{
    auto& turn = *report_.add_turns();
    turn.set_turn(report_.turns_size());
    turn.set_guid(first.player->info().guid()); // who struck first
    turn.set_win(report_.teams(static_cast<int>(winnersRow)).room_id());
    for (auto fighter : {&loser, &winner}) {
        auto& unit = *turn.add_units();
        unit.set_guid(fighter->player->info().guid());
        size_t row = fighter == &winner ? winnersRow : 1 - winnersRow;
        unit.set_roomid(report_.teams(static_cast<int>(row)).room_id());
        unit.set_hp(fighter->hp);
        unit.set_max_hp(fighter->maxHp);
    }
}

}
