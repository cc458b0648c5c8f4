#include "server/halvane_fight.h"
#include "app/manager/constants/fights.h"
#include "app/models/logic/constants.h"
#include "server/Server.h"
#include "server/fights.h"

namespace server {

namespace {

/// Who is stronger strikes first, as in the engine.
int64_t powerOf(const msg::FightTeamArg& team)
{
    int64_t power = 0;
    for (auto& unit : team.team_info().units())
        power += unit.ability();
    return power;
}

/// The fallen stay away, the others go on as they are.
void keep(msg::FightTeamArg& team, const google::protobuf::RepeatedPtrField<msg::FightUnitStat>& stats,
          const google::protobuf::RepeatedPtrField<msg::FightUnitDelta>& deltas)
{
    *team.mutable_deltas() = deltas;
    auto& units = *team.mutable_team_info()->mutable_units();
    auto hasFallen = [&](const msg::FightUnitArg& unit) {
        auto stat = std::ranges::find(stats, unit.position(), &msg::FightUnitStat::pos);
        return stat == stats.end() || stat->hp() <= 0;
    };
    units.erase(std::remove_if(units.begin(), units.end(), hasFallen), units.end());
}

}

msg::GeneralTeamMemberInfo halvaneMember(Player& player, size_t place, bool isReady)
{
    enum Catalog { PLAYER = 1, ROBOT };
    auto& info = player.info();
    msg::GeneralTeamMemberInfo member;
    member.set_guid(info.guid());
    member.set_ggid(guidOf(player.stats().guild_id(), info.district()));
    member.set_name(info.nickname());
    member.set_ability(info.ability());
    member.set_level(info.level());
    member.set_avatar(info.avatar());
    member.set_frame(info.frame());
    member.set_vip(info.vip());
    member.set_district_id(info.district());
    member.set_model(figureOf(player));
    member.set_position(static_cast<int64_t>(place) + 1);
    member.set_ready(isReady);
    member.set_catalog(Residents::isOne(player) ? ROBOT : PLAYER);
    return member;
}

HalvaneFight::HalvaneFight(const std::array<Row, 2>& rows)
{
    for (size_t side = 0; side < rows.size(); side++) {
        auto& team = *report_.add_teams();
        team.set_room_id(rows[side].room);
        for (auto& player : rows[side].players) {
            Fighter fighter{.player = player};
            auto& info = *fighter.team.mutable_team_info();
            info = teamOf(*player, LINEUP_TYPE_MAIN);
            info.set_source(logic::TEAM_SOURCE_SPECIFY);
            *team.add_member_info() = halvaneMember(*player, rows_[side].size(), true);
            rows_[side].push_back(std::move(fighter));
        }
    }
}

bool HalvaneFight::goOn()
{
    constexpr int MANY = 3;
    if (rows_[0].empty() || rows_[1].empty())
        return false;
    auto &left = rows_[0].front(), &right = rows_[1].front();
    auto& first = powerOf(left.team) >= powerOf(right.team) ? left : right;
    size_t winnersRow = meet(left, right) ? 0 : 1;
    auto &winners = rows_[winnersRow], &losers = rows_[1 - winnersRow];
    winners.front().wins++;
    losers.front().hp = 0; // also who still stood when the time was over
    note(winners.front(), losers.front(), winnersRow, first);
    losers.pop_front();
    if (winners.front().hp <= 0) // both have struck the last blow at once
        winners.pop_front();
    else if (winners.front().wins >= MANY)
        std::ranges::rotate(winners, winners.begin() + 1);
    if (losers.empty() || winners.empty())
        report_.set_win(report_.teams(static_cast<int>(losers.empty() ? winnersRow : 1 - winnersRow)).room_id());
    return true;
}

bool HalvaneFight::meet(Fighter& attacker, Fighter& defender)
{
    auto fight = fightAgainst(*attacker.player, FIGHT_TYPE_HALVANE_ONE_TURN, LINEUP_TYPE_MAIN, {});
    *fight.mutable_attackers(0) = attacker.team;
    *fight.add_defenders() = defender.team;
    fight.mutable_options(0)->set_mode(logic::MODE_GLOBAL_AUTO);
    fight.mutable_options(0)->set_fight_env(logic::FIGHT_ENV_PVP);
    Results nobodySteered;
    nobodySteered.Add();
    auto results = refight(fight, nobodySteered);
    if (results.empty()) // somebody has no team at all
        return powerOf(attacker.team) >= powerOf(defender.team);
    auto& result = results[0];
    auto take = [](Fighter& fighter, auto& stats, auto& deltas) {
        int64_t hp = 0, maxHp = 0;
        for (auto& stat : stats) {
            hp += stat.hp();
            maxHp += stat.max_hp();
        }
        fighter.hp = hp;
        fighter.maxHp = std::max(fighter.maxHp, maxHp);
        keep(fighter.team, stats, deltas);
    };
    take(attacker, result.attacker_stats(), result.attacker_deltas());
    take(defender, result.defender_stats(), result.defender_deltas());
    return result.result() == FIGHT_WIN;
}

/// The winner stands last: who watches sees the last of those who have beaten three step back.
void HalvaneFight::note(const Fighter& winner, const Fighter& loser, size_t winnersRow, const Fighter& first)
{
    auto& turn = *report_.add_turns();
    turn.set_turn(report_.turns_size());
    turn.set_guid(first.player->info().guid());
    turn.set_win(report_.teams(static_cast<int>(winnersRow)).room_id());
    for (auto fighter : {&loser, &winner}) {
        auto& unit = *turn.add_units();
        unit.set_guid(fighter->player->info().guid());
        unit.set_roomid(report_.teams(static_cast<int>(fighter == &winner ? winnersRow : 1 - winnersRow)).room_id());
        unit.set_hp(fighter->hp);
        unit.set_max_hp(fighter->maxHp);
    }
}

}
