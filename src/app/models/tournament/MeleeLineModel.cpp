#include "app/models/tournament/MeleeLineModel.h"
#include "app/rules/tournament.h"
#include "message/tournament.pb.h"
#include "vz/ranges.h"

void MeleeLineModel::build()
{
    onReply(&MeleeLineModel::onQueryMatchLineupRes);
    onRefusal<msg::QueryMatchLineupRes>(&MeleeLineModel::onQueryLineupRefused);
    LineModel::build();
}

/// Chooses which of the two teams the screen shows. The screen then replaces the heroes of the team before, which it
/// takes from `oldRightHeroes_`.
void MeleeLineModel::setTeamType(TeamType team)
{
    oldRightHeroes_ = getRightHeroes();
    shown_ = team;
    lineTypeId_ = team == A ? LINEUP_TYPE_MATCH_A : LINEUP_TYPE_MATCH_B;
    app.events.dispatch(LINE_SERVER_INIT);
}

/// The power of a team. Its heroes are among the "left heroes", those from whom the player chooses: all that he has.
int64_t MeleeLineModel::abilityOf(TeamType team) const
{
    int64_t sum = 0;
    for (int64_t entry : teams_[team].units)
        if (auto hero = getLeftHeroInfoByEntry(entry))
            sum += hero->ability;
    return sum;
}

bool MeleeLineModel::isComplete(TeamType team) const
{
    return std::ranges::count_if(teams_[team].units, [](int64_t hero) { return hero > 0; }) == tournament::TEAM_SIZE;
}

std::optional<MeleeLineModel::TeamType> MeleeLineModel::teamOf(int64_t hero) const
{
    for (auto team : {A, B})
        if (hero && vz::contains(teams_[team].units, hero))
            return team;
    return {};
}

bool MeleeLineModel::isHeroInAnotherTeam(int64_t hero) const
{
    return teamOf(hero).value_or(shown_) != shown_;
}

RoleModel::LineUpLimit MeleeLineModel::getCanLineUpNum() const
{
    RoleModel::LineUpLimit limit{};
    limit.now = tournament::TEAM_SIZE;
    return limit;
}

const char* MeleeLineModel::getHeroIconLineStyle(int64_t hero) const
{
    auto team = teamOf(hero);
    return !team ? nullptr : *team == A ? "ui/ribbon_tag_blue" : "ui/ribbon_tag_red";
}

/// Sorts heroes of team A first, then those of team B, then all others.
bool MeleeLineModel::comesBefore(const LineHero& one, const LineHero& other) const
{
    constexpr int IN_NO_TEAM = B + 1;
    auto group = [this](const LineHero& hero) {
        auto team = teamOf(hero.entry);
        return team ? static_cast<int>(*team) : IN_NO_TEAM;
    };
    if (group(one) != group(other))
        return group(one) < group(other);
    auto worth = [](const LineHero& hero) {
        return std::tuple(hero.ability, hero.quality, hero.level, hero.star, hero.entry);
    };
    return worth(one) > worth(other);
}

void MeleeLineModel::getSeverLineInfo(int64_t)
{
    send(msg::QueryMatchLineupReq());
}

/// The order in which the heroes of a team cast their ultimates ("supers"): the one that the player has chosen, then
/// the heroes that it lacks.
static std::vector<int64_t> supersOf(const std::vector<int64_t>& heroes, const auto& chosenOrder)
{
    std::vector<int64_t> supers;
    for (int64_t hero : chosenOrder)
        if (hero && vz::contains(heroes, hero))
            supers.push_back(hero);
    for (int64_t hero : heroes)
        if (hero && !vz::contains(supers, hero))
            supers.push_back(hero);
    return supers;
}

/// Takes over a team from the server, without heroes whom the player no longer has or who are in the other team.
void MeleeLineModel::setTeam(TeamType team, const msg::LineupRecord& lineup)
{
    auto& taken = teams_[team];
    taken = {};
    for (int i = 0; i < std::min(lineup.units_size(), PLACES); i++)
        if (getLeftHeroInfoByEntry(lineup.units(i)) && !teamOf(lineup.units(i)) && !isComplete(team))
            taken.units[static_cast<size_t>(i)] = lineup.units(i);
    taken.supers = supersOf(taken.units, lineup.super_prioritys());
    taken.spell = lineup.team_spell();
}

void MeleeLineModel::onQueryMatchLineupRes(const msg::QueryMatchLineupRes& reply)
{
    isLoaded_ = true;
    oldRightHeroes_ = getRightHeroes(); // whom the screen still shows
    teams_[A] = teams_[B] = {};         // both at first, because `setTeam` leaves out the heroes of the other team
    setTeam(A, reply.lineup_a());
    setTeam(B, reply.lineup_b());
    auto& levels = reply.lineup_a().team_spells(); // the same for both teams
    teamSpellLevel_.assign(levels.begin(), levels.end());
    sortHeroes();
    app.events.dispatch(LINE_SERVER_INIT);
}

void MeleeLineModel::saveLineInfo()
{
    ask<msg::MatchLineupReq>([this](auto& request) {
        auto filledUp = [](Units supers) { // with zeros, as the server expects them
            supers.resize(PLACES);
            return supers;
        };
        auto one = filledUp(teams_[A].supers), other = filledUp(teams_[B].supers);
        request.mutable_units_a()->Add(teams_[A].units.begin(), teams_[A].units.end());
        request.mutable_supers_a()->Add(one.begin(), one.end());
        request.set_spell_a(teams_[A].spell);
        request.mutable_units_b()->Add(teams_[B].units.begin(), teams_[B].units.end());
        request.mutable_supers_b()->Add(other.begin(), other.end());
        request.set_spell_b(teams_[B].spell);
    });
}
