#include "app/models/logic/RoundController.h"
#include "app/models/logic/Battle.h"
#include <algorithm>

namespace logic {

RoundController::Turn RoundController::Current()
{
    if (Turn turn = leaderTurn(); turn.unit)
        return turn;
    if (battle_->global_mode == MODE_GLOBAL_MANUAL)
        if (Turn turn = commandedCast(); turn.unit)
            return turn;
    if (Turn turn = ultimate(); turn.unit)
        return turn;
    if (Turn turn = skill(); turn.unit)
        return turn;
    return basicAttack();
}

/// Each round begins with the turns of both leaders. A leader without a spell for this round only uses up his turn.
RoundController::Turn RoundController::leaderTurn()
{
    for (const Team* team : battle_->team_list)
        if (team->leader->lastRound < round)
            return {.unit = team->leader, .spell = team->leader->roundSpell(), .isRoundAction = true};
    return {};
}

bool RoundController::canCast(const Unit* unit, const SpellInfo* spell) const
{
    return !unit->Died() && ((spell->clas == SPELL_CLASS_SUPER && unit->CanSuper()) ||
                             (spell->clas == SPELL_CLASS_SKILL && unit->CanSkill()));
}

// --- what players command

RoundController::Turn RoundController::commandedCast()
{
    if (battle_->isReplay)
        return recordedCast();
    return battle_->fight_env == FIGHT_ENV_RT ? liveCast() : manualCast();
}

/// In a live fight, a command takes effect a little after the player's tap. By then it may be impossible, and is
/// recorded all the same. In any other fight an impossible command means that something is wrong.
bool RoundController::mayCommandsFail() const
{
    return battle_->fight_env == FIGHT_ENV_RT;
}

RoundController::Turn RoundController::recordedCast()
{
    const Op* recorded = commander.PeekSpell(battle_->ticks);
    if (!recorded)
        return {};
    const Turn turn = acceptSpell(*recorded);
    const bool isPossible = turn.unit;
    if (!isPossible && !mayCommandsFail()) { // this is no longer the recorded fight: the rest runs automatically
        battle_->team(SIDE_ATTACKER).is_auto = true;
        commander.Clear();
    }
    return turn;
}

template<class Take>
void RoundController::takeOps(int flag, Take take)
{
    for (size_t i = ops_.size(); i-- > 0;) {
        if (ops_[i].flag != flag)
            continue;
        const Op op = ops_[i];
        ops_.erase(ops_.begin() + static_cast<std::ptrdiff_t>(i));
        if (take(op))
            return;
    }
}

RoundController::Turn RoundController::liveCast()
{
    Turn turn;
    takeOps(OP_FLAG_SPELL, [&](const Op& op) {
        const Turn commanded = acceptSpell(op); // reports an impossible command, whatever its tick
        if (op.tick != battle_->ticks)
            return false; // it is dropped, and the next one is tried
        turn = commanded;
        return turn.unit != nullptr;
    });
    return turn;
}

/// The command with which a replay repeats a cast. Its `mode` names the caster's team.
static Op castCommand(int tick, const Unit& unit, const SpellInfo& spell)
{
    return {.tick = tick,
            .guid = unit.guid,
            .spell = spell.clas == SPELL_CLASS_SUPER ? SPELL_INDEX_SUPER : SPELL_INDEX_SKILL,
            .flag = OP_FLAG_SPELL,
            .mode = unit.team()->team_list_idx};
}

/// The player's latest tap that is possible now. Those before it wait for the next ticks.
RoundController::Turn RoundController::manualCast()
{
    while (!casts_.empty()) {
        const Turn cast = casts_.back();
        casts_.pop_back();
        if (*cast.unit->is_auto || !canCast(cast.unit, cast.spell))
            continue;
        battle_->commands.push_back(castCommand(battle_->ticks, *cast.unit, *cast.spell));
        return cast;
    }
    return {};
}

Op RoundController::modeCommand(int tick, const Team& team, GlobalMode mode)
{
    return {.tick = tick, .guid = team.team_list_idx, .spell = team.team_list_idx, .flag = OP_FLAG_MODE, .mode = mode};
}

void RoundController::CurrentMode()
{
    if (battle_->global_mode != MODE_GLOBAL_MANUAL)
        return;
    const std::optional<Op> command = commandedMode();
    if (!command)
        return;
    const int team = command->guid; // 1 or 2
    battle_->team_list[team - 1]->is_auto = command->mode == MODE_GLOBAL_AUTO;
    mode_changed = true;
}

std::optional<Op> RoundController::commandedMode()
{
    if (battle_->isReplay)
        return recordedMode();
    return battle_->fight_env == FIGHT_ENV_RT ? liveMode() : chosenMode();
}

std::optional<Op> RoundController::recordedMode()
{
    const Op* recorded = commander.PeekMode(battle_->ticks);
    return recorded && acceptMode(*recorded) ? std::optional(*recorded) : std::nullopt;
}

std::optional<Op> RoundController::liveMode()
{
    std::optional<Op> command;
    takeOps(OP_FLAG_MODE, [&](const Op& op) {
        if (op.tick != battle_->ticks || !acceptMode(op))
            return false;
        isAuto = op.mode == MODE_GLOBAL_AUTO; // only says what the last command was
        command = op;
        return true;
    });
    return command;
}

/// What the player of this device has chosen, if it changes anything. Recorded for a replay.
std::optional<Op> RoundController::chosenMode()
{
    const Team& attacker = battle_->team(SIDE_ATTACKER);
    if (!isAuto || *isAuto == attacker.is_auto)
        return {};
    const Op command = modeCommand(battle_->ticks, attacker, *isAuto ? MODE_GLOBAL_AUTO : MODE_GLOBAL_MANUAL);
    battle_->commands.push_back(command);
    isAuto.reset();
    return command;
}

Team* RoundController::Surrender()
{
    if (battle_->fight_env != FIGHT_ENV_RT)
        return nullptr;
    if (battle_->isReplay) {
        const Op* recorded = commander.PeekSurrender(battle_->ticks);
        return recorded && acceptSurrender(*recorded) ? battle_->team_list[recorded->guid - 1] : nullptr;
    }
    Team* loser = nullptr;
    takeOps(OP_FLAG_SURRENDER, [&](const Op& op) {
        if (op.tick == battle_->ticks && acceptSurrender(op))
            loser = battle_->team_list[op.guid - 1];
        return loser != nullptr;
    });
    return loser;
}

static bool isTeamIndex(int index)
{
    return index == 1 || index == 2;
}

bool RoundController::acceptMode(const Op& op)
{
    const bool isMode = op.mode == MODE_GLOBAL_AUTO || op.mode == MODE_GLOBAL_MANUAL;
    const bool isTeam = isTeamIndex(op.guid) && op.guid == op.spell; // both hold the team's number
    return traceOrReport(isTeam && isMode, "mode", op);
}

bool RoundController::acceptSurrender(const Op& op)
{
    return traceOrReport(battle_->fight_env == FIGHT_ENV_RT && isTeamIndex(op.guid), "surrender", op);
}

/// The casting that the command asks for; an empty one if the unit can't do that now, which is reported.
RoundController::Turn RoundController::acceptSpell(const Op& op)
{
    Turn turn;
    for (Unit* unit : battle_->warriors.list) {
        if (unit->guid != op.guid || *unit->is_auto)
            continue;
        SpellInfo* spell =
            op.spell >= SPELL_INDEX_SKILL && op.spell <= SPELL_INDEX_AUX ? unit->spell(op.spell) : nullptr;
        const bool isOfThatTeam = op.mode == unit->team()->team_list_idx; // `mode` names the team, as in `castCommand`
        if (spell && canCast(unit, spell) && isOfThatTeam)
            turn = {unit, spell};
        break;
    }
    traceOrReport(turn.unit, "spell", op);
    return turn;
}

bool RoundController::traceOrReport(bool isValid, const char* kind, const Op& op)
{
    if (isValid)
        battle_->tracer.RecordOp(op);
    else if (!battle_->option.force) // such a fight is won whatever happens in it
        alarm(fmt::format("tick:{} invalid {} op[flag:{},guid:{},spell:{},mode:{}]", battle_->ticks, kind, op.flag,
                          op.guid, op.spell, op.mode));
    return isValid;
}

/// Reports an invalid command. When it means that something is wrong, the fight's input is stored as well, once.
void RoundController::alarm(const std::string& text)
{
    battle_->env.logBattleError(text);
    if (!hasDumpedInput && !mayCommandsFail()) {
        battle_->env.dumpInput(battle_->source_data);
        hasDumpedInput = true;
    }
    battle_->tracer.RecordError(text);
}

// --- what units do by themselves

/// Ultimates that revive are only cast when a unit of the team is missing.
static bool canCastUltimate(const Unit* unit)
{
    if (unit->Died() || !unit->CanSuper())
        return false;
    const bool hasTeamLostUnits = unit->team()->live_unit_count < unit->team()->total_unit_count;
    return hasTeamLostUnits || !unit->spell(SPELL_INDEX_SUPER)->is_revive;
}

/// Whether the team is a player's: his present one, or one that the server has fixed for this fight (SPECIFY).
static bool isOfPlayer(const Team& team)
{
    return team.source == TEAM_SOURCE_PLAYER || team.source == TEAM_SOURCE_SPECIFY;
}

RoundController::Turn RoundController::ultimate()
{
    for (Team* team : battle_->team_list) {
        if (!team->is_auto || team->energy < team->maxEnergy)
            continue;
        // Players choose the order of their heroes' ultimates. In the game's own teams it is drawn who casts.
        if (Turn turn = isOfPlayer(*team) ? ultimateInOrder(*team) : randomUltimate(*team); turn.unit)
            return turn;
    }
    return {};
}

/// Draws who casts the ultimate, by the weight of each unit.
RoundController::Turn RoundController::randomUltimate(const Team& team)
{
    Units candidates;
    double total = 0;
    for (Unit* unit : team.units) {
        if (unit && unit->spell1_rate != 0 && canCastUltimate(unit)) {
            candidates.push_back(unit);
            total += unit->spell1_rate;
        }
    }
    if (candidates.size() <= 1)
        return candidates.empty() ? Turn{} : Turn{candidates[0], candidates[0]->spell(SPELL_INDEX_SUPER)};
    const double drawn = battle_->althm.Intn(total) + 1;
    double bound = 0;
    for (Unit* unit : candidates) {
        bound += unit->spell1_rate;
        if (bound >= drawn)
            return {unit, unit->spell(SPELL_INDEX_SUPER)};
    }
    return {};
}

/// The first of these units that can cast the team's ultimate.
static RoundController::Turn firstUltimate(std::span<Unit* const> units)
{
    for (Unit* unit : units)
        if (canCastUltimate(unit))
            return {unit, unit->spell(SPELL_INDEX_SUPER)};
    return {};
}

/// Brings a player's units into the order of their next ultimates, if it has changed: first comes who has cast the
/// fewest. Among equals, the order is the one that the player has chosen, `super_pri`.
void RoundController::sortForUltimates(std::span<Unit*> units, const Team& team) const
{
    if (mode_changed) // between automatic and manual play: the count begins anew
        std::ranges::sort(units, {}, [](const Unit* unit) { return std::pair(unit->super_pri, unit->guid); });
    else if (team.sround_changed) // somebody has cast an ultimate
        std::ranges::sort(units, {},
                          [](const Unit* unit) { return std::tuple(unit->sround, unit->super_pri, unit->guid); });
}

/// The next ultimate of a player's team. Also updates the team's order.
RoundController::Turn RoundController::ultimateInOrder(Team& team)
{
    const std::span<Unit*> units(team.super_prioritys.begin(), team.super_prioritys.end());
    sortForUltimates(units, team);
    if (mode_changed) {
        for (Unit* unit : units)
            unit->sround = 0;
        mode_changed = false; // by the game's rules, only the team that is asked first begins anew
    } else {
        team.sround_changed = false;
    }
    return firstUltimate(units);
}

RoundController::Turn RoundController::CurrentSuperUnit(const Team& team) const
{
    std::vector<Unit*> units(team.super_prioritys.begin(), team.super_prioritys.end());
    sortForUltimates(units, team);
    return firstUltimate(units);
}

RoundController::Turn RoundController::skill()
{
    for (Unit* unit : battle_->warriors.list)
        if (*unit->is_auto && !unit->Died() && unit->CanSkill())
            return {unit, unit->spell(SPELL_INDEX_SKILL)};
    return {};
}

/// The first unit that hasn't acted in this round. The tutorial makes some wait, with `ingoreStrike`.
RoundController::Turn RoundController::basicAttack()
{
    for (Unit* unit : battle_->warriors.list)
        if (unit->lastRound < round && unit->strike && !unit->Died() && !unit->ingoreStrike)
            return {.unit = unit, .spell = unit->strike, .isRoundAction = true};
    return {};
}

}
