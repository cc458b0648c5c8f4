#include "app/models/logic/Casting.h"
#include "app/models/logic/Battle.h"
#include "app/models/logic/EffectTypes.h"
#include "app/models/logic/numbers.h"
#include <algorithm>
#include <limits>

namespace logic {

static double distance(double x1, double y1, double x2, double y2)
{
    return std::max(std::fabs(x1 - x2), std::fabs(y1 - y2));
}

Casting::Casting(int guid, Unit* source, SpellInfo* spell, int ctype, Unit* target, Battle* battle)
    : battle(battle), guid(guid), source(source), spell(spell), ctype(ctype), effect_infos(battle->arena),
      effects(battle->arena), can_dodged(spell->can_dodged), deltas_(battle->arena), dodges_(battle->arena)
{
    if (target) // all effects hit this unit, whatever their rows say
        change_target = TargetChange{.priority = CHANGE_TARGET_FIXED, .rows = {}, .fixed = target};
}

// --- setting up

bool Casting::Init()
{
    gatherRows();
    battle->Track(event::BeforeCastSelectTarget{this});
    chooseTargets();

    const bool hasTarget = !targets_group.empty() && !targets_group[0].empty();
    // If a guard takes the blow for the `recipient`, the guard is the target now, but the caster still runs to the
    // recipient. Another effect may have changed the targets since; then nobody is guarded.
    const bool isGuarded = recipient && change_target && change_target->priority == CHANGE_TARGET_ASSISTANCE;
    if (!isGuarded)
        recipient = nullptr;
    if (hasTarget)
        mark = isGuarded ? recipient : targets_group[0].front();
    beginMove();
    return mark;
}

void Casting::gather(const SpellInfo& spell)
{
    for (EffectInfo* row : spell.effect_infos)
        effect_infos.push_back(row);
}

void Casting::gatherOtherBeforeFightSpells()
{
    const auto isOther = [this](const SpellInfo& known) { return known.entry != spell->entry; };
    if (source->tran && isOther(*source->tran)) // `tran` is the unit's own before-fight spell
        gather(*source->tran);
    for (const SpellInfo* known : source->bfspells) {
        const bool isMisplaced = !isCastBeforeFight(known->trigger); // by a mistake in the tables
        if (isOther(*known) && !isMisplaced)
            gather(*known);
    }
}

/// Adds the effects of a leader's other spells for this round. By the game's rules, these include a second copy of
/// `spell`, unlike before the fight.
void Casting::gatherOtherLeaderSpells()
{
    for (const SpellInfo* known : source->leader_round_spells)
        if (known != spell && source->CanLeaderRound(*known))
            gather(*known);
}

/// One before-fight casting does the work of all the caster's before-fight spells,
/// and a leader's round casting that of all its spells for this round.
void Casting::gatherRows()
{
    // `spell` itself comes last.
    if (ctype == CASTING_TYPE_BEFORE_FIGHT)
        gatherOtherBeforeFightSpells();
    else if (ctype == CASTING_TYPE_ROUND)
        gatherOtherLeaderSpells();
    if (effect_infos.empty())
        effect_infos = spell->effect_infos; // there is only this spell: shares its list instead of copying it
    else
        gather(*spell);
}

std::span<std::optional<Units>> Casting::makeRowLists()
{
    return battle->arena.makeArray<std::optional<Units>>(effect_infos.size());
}

void Casting::redirectEnemyRows(Unit* unit, int priority)
{
    if (!mayChangeTarget(priority))
        return;
    const auto rows = makeRowLists();
    for (size_t i = 0; i < rows.size(); ++i)
        if (aimsAtEnemies(effect_infos[i]->target))
            rows[i] = Units{unit};
    change_target = TargetChange{priority, rows};
}

void Casting::chooseTargets()
{
    constexpr int NO_TARGETS = 0;
    const std::span<Units> lists = battle->arena.makeArray<Units>(effect_infos.size());
    targets_group = lists;
    for (size_t i = 0; i < lists.size(); ++i) {
        const int code = effect_infos[i]->target;
        if (change_target && change_target->fixed) // the casting was started for this target
            lists[i] = {change_target->fixed};
        else if (change_target) // some rows have new targets; all others use `Select`, even for the special codes below
            lists[i] = change_target->rows[i] ? *change_target->rows[i] : battle->Select(code, source);
        else if (code == NO_TARGETS)
            battle->logBattle("[EFFECT INFO TARGET IS 0]: effect:entry:{}", effect_infos[i]->entry);
        else if (code == SAME_AS_FIRST_ROW)
            lists[i] = i > 0 ? lists[0] : Units{};
        else
            lists[i] = battle->Select(code, source);
    }
}

/// Starts the run to the target. `px` and `py` are set to its goal at once, `px0` and `py0` to its beginning.
void Casting::beginMove()
{
    const bool staysInPlace = spell->cast_style <= 0;
    if (staysInPlace) {
        enterPhase(UNIT_STATE_BAR, spell->bar); // the time before the strike
        return;
    }
    source->px0 = source->px;
    source->py0 = source->py;
    enterPhase(UNIT_STATE_SPRINT, 0);
    if (!mark) // the casting won't start
        return;
    Point goal{0, 0}; // a caster whose spell has no speed jumps to the centre of the board
    if (spell->speed > 0) {
        goal = sprintGoal();
        const double way = distance(source->px0, source->py0, goal.x, goal.y);
        enterPhase(UNIT_STATE_SPRINT, whole(roundHalf(way / spell->speed)));
    }
    source->px = goal.x;
    source->py = goal.y;
}

Casting::Point Casting::sprintGoal() const
{
    // Everything lies on the target's half of the board; that of side 1 has the negative x.
    const double half = mark->side == SIDE_ATTACKER ? -1 : 1;
    switch (spell->cast_style) {
    case 1: // the caster's own place
        return {source->def_px, source->def_py};
    case 12: // the middle of the board, on the target's line
        return {0, mark->def_py};
    case 13: // in front of the target's side, on its line; who already stands on that line stays
        if (source->py0 == mark->def_py)
            return {source->px0, source->py0};
        return {half * 500, mark->def_py};
    case 21:
    case 23: // the centre of the target's side
        return {half * 2000, 0};
    case 22: // the centre of the board
        return {0, 0};
    case 24:
    case 25: // in front of the target's side
        return {half * 500, 0};
    case 31: // the middle of the target's row
        return {half * (mark->row == 0 ? 1500 : 2500), 0};
    default: // one cell in front of the target
        return {mark->def_px - half * 1000, mark->def_py};
    }
}

// --- a tick

void Casting::enterPhase(int phase, int ticks)
{
    state = phase;
    delay = journey = ticks;
}

void Casting::Update()
{
    if (state == UNIT_STATE_CAST)
        return updateCast();
    if (state == UNIT_STATE_IDLE)
        return endCasting();
    if (delay > 1) {
        --delay;
        return;
    }
    // This phase is over.
    switch (state) {
    case UNIT_STATE_SPRINT: // it has reached its target
        enterPhase(UNIT_STATE_BAR, spell->bar);
        break;
    case UNIT_STATE_BAR: // the time before the strike is over
        state = UNIT_STATE_CAST;
        delay = 0;
        cast();
        journey = spell->aar; // for the screen, which times the strike by it
        break;
    case UNIT_STATE_AAR: // the time after the strike is over: the caster goes back
        battle->Track(event::AfterAar{this});
        reset();
        break;
    case UNIT_STATE_RESET: // it is back in its place
        enterPhase(UNIT_STATE_IDLE, 0);
        break;
    }
}

int Casting::idleTicks() const
{
    if (state == UNIT_STATE_IDLE) // ends in the next tick
        return 0;
    int untilNext = delay;
    if (state == UNIT_STATE_CAST) {
        if (cast_tick == 0 || effects.empty()) // the next tick brings the caster anger, or ends this phase
            return 0;
        untilNext = std::numeric_limits<int>::max();
        for (const Effect* effect : effects) // used effects are removed in the next tick
            untilNext = std::min(untilNext, effect->used ? 1 : effect->delay);
    } else if (state == UNIT_STATE_RESET && !letsFriendsAct()) { // they can once it has walked back for `TICKS_BACK`
        const int walked = journey - delay;
        untilNext = std::min(untilNext, TICKS_BACK - walked);
    }
    return std::max(0, untilNext - 1); // what has no delay happens in the next tick, too
}

void Casting::skipTicks(int count)
{
    if (state != UNIT_STATE_CAST) {
        delay -= count;
        return;
    }
    cast_tick += count;
    for (Effect* effect : effects)
        effect->delay -= count;
}

void Casting::cast()
{
    for (size_t i = 0; i < effect_infos.size(); ++i) {
        EffectInfo* row = effect_infos[i];
        for (Unit* target : targets_group[i]) {
            if (!battle->althm.Happen(row->chance)) {
                battle->logBattle("[EFFECT CHANCE FAILED]: casting:{}, effect:entry:{}, target:{}", guid, row->entry,
                                  target->guid);
                continue;
            }
            const EffectType* type = findEffectType(row->effect_type);
            if (!type) {
                battle->logBattleError("cannot found effect type {}", row->effect_type);
                continue;
            }
            Effect* effect = type->make(battle->arena);
            effect->Init(source, target, row, this, battle);
            effects.insert(row->delay == 0 ? 0 : effects.size(), effect); // without a delay it lands before all others
        }
    }
}

void Casting::updateCast()
{
    ++cast_tick;
    for (size_t i = 0; i < effects.size(); ++i) {
        Effect* effect = effects[i];
        if (effect->used)
            continue;
        if (effect->delay > 1)
            --effect->delay;
        else
            land(effect);
    }
    if (cast_tick == 1)
        source->RecoverAngerByCast(this);
    effects.drop([](const Effect* effect) { return effect->used; });
    if (effects.empty())
        finishCast();
}

void Casting::land(Effect* effect)
{
    effect->delay = 0;
    effect->used = true;
    if (effect->ei->effect_type != DIRECT_DAMAGE && effect->target->Died()) // direct damage still shows its hit
        return;
    // An effect with several stages stays for the next one, unless the target refused it.
    if (effect->target->AddEffect(effect) && effect->multistage)
        effect->used = false;
}

/// All effects have landed. If the caster was interrupted before that, it stops now.
void Casting::finishCast()
{
    battle->Track(event::CastDone{this});
    if (intr_state == INTERRUPT_STATE_IDLE)
        enterPhase(UNIT_STATE_IDLE, 0);
    else if (intr_state == INTERRUPT_STATE_RESET)
        reset();
    else
        enterPhase(UNIT_STATE_AAR, std::max(0, spell->aar - cast_tick));
}

/// Starts the way back to the caster's own place.
void Casting::reset()
{
    source->px0 = source->px;
    source->py0 = source->py;
    source->px = source->def_px;
    source->py = source->def_py;
    const double way = distance(source->px0, source->py0, source->def_px, source->def_py);
    // By the game's rules this is rounded down, unlike the time for the way there.
    enterPhase(UNIT_STATE_RESET, spell->speed > 0 ? whole(std::floor(way / spell->speed)) : 0);
}

void Casting::endCasting()
{
    if (source->casting_ins == this)
        source->casting_ins = nullptr;
    battle->RemoveCasting(this);
}

// --- interruptions

void Casting::calCurPosition()
{
    if (state != UNIT_STATE_SPRINT && state != UNIT_STATE_RESET)
        return;
    if (journey <= 0) { // it would have jumped in the next tick, so it is still where it began
        source->px = source->px0;
        source->py = source->py0;
        return;
    }
    const double part = static_cast<double>(journey - delay) / journey;
    source->px = std::floor(part * (source->px - source->px0) + source->px0);
    source->py = std::floor(part * (source->py - source->py0) + source->py0);
}

void Casting::dropEffectsOnTheWay()
{
    for (Effect* effect : effects)
        if (effect->ei->live_by_giver == 1)
            effect->used = true;
}

/// Ends the casting early. With `INTERRUPT_STATE_RESET` the caster goes back to its place. With `INTERRUPT_STATE_IDLE`
/// it stays where it is, because it has died or begins another casting.
void Casting::Interrupt(int interruption)
{
    if (interruption == intr_state || intr_state == INTERRUPT_STATE_IDLE) // the latter is final
        return;
    intr_state = interruption;
    battle->logBattle("[INTERRUPT CASTING]: guid:{}, state:{}, interrupt:{}", guid, state, interruption);
    if (state == UNIT_STATE_CAST) {
        dropEffectsOnTheWay(); // when the others have landed, `finishCast` does the rest
    } else if (interruption == INTERRUPT_STATE_RESET && !isOver()) {
        calCurPosition();
        reset();
    } else if (interruption == INTERRUPT_STATE_IDLE) {
        calCurPosition();
        enterPhase(UNIT_STATE_IDLE, 0);
    }
    if (interruption == INTERRUPT_STATE_IDLE)
        source->casting_ins = nullptr; // free for the next one, even while effects of this one still have to land
}

// --- what effects and the screen ask

void Casting::UpdateDelta(const Unit* target, int attribute, double value, double scale)
{
    for (Delta& delta : deltas_)
        if (delta.guid == target->guid && delta.attribute == attribute)
            return delta.layer.add(scale, value);
    deltas_.push_back({target->guid, attribute, {1 + scale, value}});
}

const Scaled* Casting::delta(const Unit* target, int attribute) const
{
    for (const Delta& delta : deltas_)
        if (delta.guid == target->guid && delta.attribute == attribute)
            return &delta.layer;
    return nullptr;
}

Casting::Dodge& Casting::dodge(const Unit* target)
{
    for (Dodge& dodge : dodges_)
        if (dodge.guid == target->guid)
            return dodge;
    dodges_.push_back({target->guid});
    return dodges_.back();
}

bool Casting::isDodgedBy(const Unit* target) const
{
    return std::any_of(dodges_.begin(), dodges_.end(),
                       [&](const Dodge& dodge) { return dodge.guid == target->guid && dodge.dodged; });
}

bool Casting::IsTarget(const Unit* unit, const EffectInfo* row) const
{
    for (size_t i = 0; i < targets_group.size(); ++i)
        if ((!row || effect_infos[i] == row) && targets_group[i].contains(unit))
            return true;
    return false;
}

static bool isLinked(const Unit* unit, const Unit* other)
{
    for (const Effect* effect : unit->effects)
        if (effect->valid)
            for (const Unit* linked : effect->linked())
                if (linked->guid == other->guid && !linked->Died())
                    return true;
    return false;
}

static bool hasNewTargetsEachStage(const EffectInfo& row)
{
    return row.effect_type == DIRECT_DAMAGE && row.args[1] == 1;
}

bool Casting::IsProbableTarget(const Unit* unit) const
{
    if (revive_unit && revive_unit->guid == unit->guid)
        return true;
    for (const EffectInfo* row : spell->effect_infos) {
        if (hasNewTargetsEachStage(*row)) // by the game's rules this decides alone, even if other rows help friends
            return unit->side != source->side;
        if (row->effect_type == CAST_ON_LINKED && unit->side == source->side &&
            (isLinked(source, unit) || isLinked(unit, source)))
            return true;
    }
    return IsTarget(unit);
}

Unit* Casting::GetTargetByIndex(int index) const
{
    if (index == 0)
        return mark;
    if (!effect_infos.empty() && hasNewTargetsEachStage(*effect_infos[0]) && !effects.empty())
        return effects[0]->target;
    return targets_group.empty() || targets_group[0].empty() ? nullptr : targets_group[0].front();
}
}
