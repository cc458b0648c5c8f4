#include "app/models/logic/Team.h"
#include "app/models/logic/Battle.h"
#include "app/models/logic/numbers.h"
#include <algorithm>

namespace logic {

Team::Team(Battle* battle)
    : battle(battle), super_prioritys(battle->arena), benches(battle->arena), exiles(battle->arena)
{}

void Team::Init(const FightTeamArg& team, int side, const std::vector<int>& fallenPlaces)
{
    const Resources& res = battle->env.res;
    source = team.team_info.source;
    refer = team.team_info.refer;
    district = team.team_info.district;
    level = team.team_info.level;
    name = team.team_info.name;
    this->side = side;

    const NpcGroupRow* group = nullptr;
    if (source == TEAM_SOURCE_NPC_GROUP) {
        group = Resources::find(res.npcGroups, entryOf(refer));
        if (!group)
            battle->logBattleError("npc group info {} not found", numberText(refer));
    }
    createUnits(team, fallenPlaces, group);
    initTotals(group);
    initEnergy(team);
    makeLeader(team, group);
    orderUltimates(team.team_info.super_pris);
    battle->env.onInitTeam(this, team);
}

/// `fallenPlaces` are those of units that died in earlier waves.
void Team::createUnits(const FightTeamArg& team, const std::vector<int>& fallenPlaces, const NpcGroupRow* group)
{
    const auto hasFallen = [&](int place) { return std::ranges::find(fallenPlaces, place) != fallenPlaces.end(); };
    if (!isOfNpcs()) { // the input has the full data of each hero; of npcs it only has the entries
        for (const FightUnitArg& record : team.team_info.units) {
            if (hasFallen(record.position))
                continue;
            Unit* unit = battle->arena.make<Unit>(battle);
            unit->Init(record, side);
            placeUnit(unit, team);
        }
        return;
    }
    const std::vector<int64_t>& lineup = group ? group->npc : team.team_info.lineups;
    const int places = static_cast<int>(std::min<size_t>(lineup.size(), TEAM_MAX_UNIT_SIZE));
    for (int place = 1; place <= places; ++place) {
        if (lineup[place - 1] <= 0)
            continue;
        if (hasFallen(place) && !group) // by the game's rules, the list doesn't count for a group
            continue;
        Unit* unit = battle->arena.make<Unit>(battle);
        unit->InitByNpc(lineup[place - 1], place, side);
        placeUnit(unit, team);
    }
}

/// Adds a unit, unless it died in an earlier wave or has no data.
void Team::placeUnit(Unit* unit, const FightTeamArg& team)
{
    for (const FightUnitDelta& delta : team.deltas) {
        if (delta.pos == unit->place) {
            unit->FixAttr(delta.deltas);
            break;
        }
    }
    if (unit->Get(UNIT_ATTR_HP) == 0)
        return;
    if (unit->place < 1 || unit->place > TEAM_MAX_UNIT_SIZE)
        return battle->logBattleError("side {} has no place {}", side, unit->place);
    at(unit->place) = unit;
    unit->is_auto = &is_auto;
}

void Team::initTotals(const NpcGroupRow* group)
{
    double attack = 0, defence = 0;
    for (const Unit* unit : units) {
        if (!unit)
            continue;
        ++total_unit_count;
        ability += unit->ability;
        total_max_hp += unit->Get(UNIT_ATTR_MAX_HP);
        attack += unit->Get(UNIT_ATTR_ATTACK);
        defence += unit->Get(UNIT_ATTR_DEFENCE);
        max_attack = std::max(max_attack, unit->Get(UNIT_ATTR_ATTACK));
    }
    live_unit_count = total_unit_count;
    if (source == TEAM_SOURCE_NPC_GROUP) // the table gives a group its own power, whatever its units have
        ability = group ? group->ability : 0;
    team_attack = attackOfUltimates(attack, defence);
}

/// The attack with which the team casts its ultimates: the sum of its units' attack, divided by a number that the
/// settings have for each size of a team. Players' heroes also bring in their defence and hp.
double Team::attackOfUltimates(double attackOfAll, double defenceOfAll) const
{
    const Resources& res = battle->env.res;
    const auto setting = [](const std::vector<double>& list, size_t i, double otherwise) {
        return i < list.size() ? list[i] : otherwise;
    };
    const size_t size = std::max(total_unit_count, 1);
    const double divisor = setting(res.teamskillNumber, size - 1, 1);
    double power = attackOfAll;
    if (!isOfNpcs())
        power = attackOfAll * setting(res.teamskillDamage, 0, 0.5) +
                defenceOfAll * setting(res.teamskillDamage, 1, 0.4) +
                total_max_hp * setting(res.teamskillDamage, 2, 0.05);
    return divisor == 0 ? 0 : toFourDecimals(power / divisor);
}

void Team::initEnergy(const FightTeamArg& team)
{
    energy = team.energy;
    for (const Unit* unit : units)
        if (unit)
            energy += unit->team_anger_init;
    maxEnergy = battle->env.res.teamAngerLimit;
    setEnergy(energy + battle->env.res.teamAngerInit);
    // The energy left from the last wave is taken over as it is, even above the limit.
    constexpr int TEAM = 0; // the place under which the last wave has left it
    const auto carried = std::ranges::find(team.deltas, TEAM, &FightUnitDelta::pos);
    if (carried != team.deltas.end())
        for (const AttributeDelta& delta : carried->deltas)
            if (delta.attr == UNIT_ATTR_ANGER)
                energy = delta.value;
}

/// In some types of fights against the game's own teams, such as those of the campaign, the attackers are healed before
/// each wave but the first.
static bool beginsWithHealing(const Team& team)
{
    const Option& option = team.battle->option;
    const bool isLaterWave = option.round > 1; // here, `round` is the number of the wave
    const bool isAgainstNpcs = team.battle->fight_env == FIGHT_ENV_PVE;
    return healsBetweenWaves(option.fight_type) && isAgainstNpcs && isLaterWave && team.side == SIDE_ATTACKER;
}

/// Creates the team's leader: an invisible unit that casts the spells of the whole team.
void Team::makeLeader(const FightTeamArg& team, const NpcGroupRow* group)
{
    // Entries of spells that are cast before the fight, as are all `bfspells`. The first one gives the units the auras
    // of their formation.
    constexpr int64_t AUREOLE = 1, HEAL_BETWEEN_WAVES = 2;
    leader = battle->arena.make<Unit>(battle);
    leader->guid = -side; // negative for leaders
    leader->side = side;
    leader->place = 1; // it isn't on the board, but chooses its targets from there
    leader->Set(UNIT_ATTR_MAX_HP, 1);
    leader->Set(UNIT_ATTR_HP, 1);
    leader->Set(UNIT_ATTR_ATTACK, max_attack);

    for (const SpellArg& spell : team.team_info.spells)
        addLeaderSpell(spell, "team spell {} not found");
    for (const SpellArg& spell : team.effects)
        addLeaderSpell(spell, "external team spell {} not found");
    if (group)
        for (int64_t spell : group->spells)
            addLeaderSpell({spell}, "external team spell {} not found");

    leader->aureole = battle->GetSpellInfo(AUREOLE, 0);
    if (leader->aureole)
        leader->bfspells.push_back(leader->aureole);
    else
        battle->logBattleError("aureole spell not found");

    if (beginsWithHealing(*this)) {
        if (SpellInfo* heal = battle->GetSpellInfo(HEAL_BETWEEN_WAVES, 0))
            leader->bfspells.push_back(heal);
        else
            battle->logBattleError("heal spell not found");
    }
}

/// The leader casts a spell either in certain rounds or before the fight. `missing` is logged if there is no such
/// spell.
void Team::addLeaderSpell(const SpellArg& spell, const char* missing)
{
    SpellInfo* known = battle->GetSpellInfo(spell.id, spell.level, spell.offset);
    if (!known)
        return battle->logBattleError(fmt::runtime(missing), spell.id);
    (known->trigger == SPELL_TRIGGER_BY_ROUND ? leader->leader_round_spells : leader->bfspells).push_back(known);
}

/// Sets the order in which the units cast their ultimates. `super_pris` names the heroes in the order that the player
/// has chosen; whoever isn't named is left out. Without any, they cast by place.
void Team::orderUltimates(const std::vector<int64_t>& super_pris)
{
    for (size_t i = 0; i < super_pris.size() && super_prioritys.size() < units.size(); ++i) {
        if (super_pris[i] == 0)
            continue;
        for (Unit* unit : units) {
            if (unit && unit->refer == super_pris[i]) {
                super_prioritys.push_back(unit);
                unit->super_pri = static_cast<int>(i) + 1;
                break;
            }
        }
    }
    if (!super_prioritys.empty())
        return;
    for (Unit* unit : units) {
        if (unit) {
            super_prioritys.push_back(unit);
            unit->super_pri = unit->place;
        }
    }
}

void Team::setEnergy(double value)
{
    energy = value < 0 ? 0 : std::min(value, maxEnergy);
}

double Team::energyRate() const
{
    const std::vector<double>& rates = battle->env.res.teamAngerTimes;
    const bool hasRate = live_unit_count >= 1 && live_unit_count <= static_cast<int>(rates.size());
    return hasRate ? rates[live_unit_count - 1] : 1;
}

void Team::RecoverAnger(double extra_value)
{
    if (!isAngerLocked())
        setEnergy(energy + std::floor(extra_value));
}

void Team::RecoverAnger(const Unit* unit)
{
    RecoverAnger(unit->spell(SPELL_INDEX_SUPER) ? unit->Get(UNIT_ATTR_TEAM_ANGER) * energyRate() : 0);
}

std::string Team::Validate() const
{
    bool hasUnit = false;
    for (const Unit* unit : units) {
        if (!unit)
            continue;
        hasUnit = true;
        if (const std::string fault = unit->Validate(); !fault.empty()) {
            battle->logBattleError("unit not valid{}", fault);
            return fmt::format("unit not valid side={} place={} err={}", side, unit->place, fault);
        }
    }
    if (hasUnit)
        return {};
    battle->logBattleError("no unit, side:{}", side);
    return fmt::format("side {} has no unit", side);
}

double Team::CalcTotalDamage() const
{
    double sum = 0;
    for (const Unit* unit : units)
        if (unit)
            sum += unit->stats.damage;
    return std::floor(sum);
}

/// The power of the team's units, which can decide a draw. `ability` isn't always the same: for a group of npcs it is a
/// number from the tables.
double Team::CalcTotalAbility() const
{
    double sum = 0;
    for (const Unit* unit : units)
        if (unit)
            sum += unit->ability;
    return sum;
}

Team::HpShare Team::CalcHPPercent() const
{
    double hp = 0, most = 0;
    for (const Unit* unit : units) {
        if (unit) {
            hp += unit->Get(UNIT_ATTR_HP);
            most += unit->Get(UNIT_ATTR_MAX_HP);
        }
    }
    return {most > 0 ? hp / most : 0, hp};
}

void Team::addUnit(Unit* unit)
{
    at(unit->place) = unit;
    ability += unit->ability;
    super_prioritys.push_back(unit);
}

void Team::removeUnitByPlace(int place)
{
    const Unit* unit = at(place);
    if (!unit)
        return;
    ability -= unit->ability;
    for (size_t i = 0; i < super_prioritys.size(); ++i) {
        if (super_prioritys[i]->guid == unit->guid) {
            super_prioritys.erase(i);
            break;
        }
    }
    at(place) = nullptr;
}

bool Team::exile(Unit* unit)
{
    if (at(unit->place) != unit)
        return false;
    at(unit->place) = nullptr;
    exiles.push_back(unit);
    return true;
}

void Team::returnFromExile(Unit* unit)
{
    for (size_t i = 0; i < exiles.size(); ++i) {
        if (exiles[i] == unit) {
            exiles.erase(i);
            at(unit->place) = unit;
            return;
        }
    }
}

bool Team::isReservedForExile(int place) const
{
    return std::any_of(exiles.begin(), exiles.end(), [&](const Unit* unit) { return unit->place == place; });
}

}
