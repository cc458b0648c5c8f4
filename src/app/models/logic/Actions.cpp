#include "app/models/logic/Battle.h"

/// The actions of units: how they start castings, and what they cost and give in anger and energy.
namespace logic {

/// Starts a casting, unless the unit is dead or the spell finds no target.
Battle::Started Battle::action(Unit* unit, SpellInfo* spell, int ctype, Unit* target)
{
    ChainGuard chain(*this); // stops spells that start one another without end
    if (unit->Died() || !chain.mayContinue())
        return {};
    unit->Interrupt(INTERRUPT_STATE_IDLE); // ends what it is still casting
    Casting* casting = arena.make<Casting>(counter(), unit, spell, ctype, target, this);
    if (!casting->Init())
        return {.noTarget = true};
    unit->casting_ins = casting;
    Track(event::BeforeCast{unit, casting});
    pending.push_back(casting);
    logBattle("[NEW CASTING]: guid:{}, source:{}, spell:{}, type:{}", casting->guid, unit->guid, spell->entry, ctype);
    env.showCasting(casting);
    return {.casting = casting};
}

Casting* Battle::ActionCast(Unit* unit, SpellInfo* spell, int ctype, Unit* target)
{
    return unit->CanAction(spell) ? action(unit, spell, ctype, target).casting : nullptr;
}

Casting* Battle::ActionCastForce(Unit* unit, SpellInfo* spell, int ctype, Unit* target)
{
    return spell ? action(unit, spell, ctype, target).casting : nullptr;
}

void Battle::RemoveCasting(Casting* casting)
{
    casting->valid = false;
    need_clean_casting = true;
    logBattle("[REMOVE CASTING]: guid:{}", casting->guid);
    env.removeCasting(casting);
    Track(event::AfterCast{casting});
    if (casting->ctype == CASTING_TYPE_BEFORE_FIGHT)
        --bfaction_cnt; // round 1 begins when all of these have ended
}

// --- before the fight

void Battle::ActionBeforeFight(Unit* unit)
{
    castBeforeFight(unit, unit->tran);
}

/// The before-fight spell that the screen shows: if possible, one with an animation. The unit's main one comes before
/// its others, which are in `bfspells`.
static SpellInfo* shownBeforeFight(const Unit* unit, SpellInfo* mainSpell)
{
    const auto firstOther = [unit](int trigger) {
        const auto found = std::ranges::find(unit->bfspells, trigger, &SpellInfo::trigger);
        return found == unit->bfspells.end() ? nullptr : *found;
    };
    const bool isMainAnimated = mainSpell && mainSpell->trigger != SPELL_TRIGGER_BEFORE_FIGHT_NO_ACTION;
    if (isMainAnimated)
        return mainSpell;
    if (SpellInfo* animated = firstOther(SPELL_TRIGGER_BEFORE_FIGHT))
        return animated;
    return mainSpell ? mainSpell : firstOther(SPELL_TRIGGER_BEFORE_FIGHT_NO_ACTION);
}

/// Casts all the unit's before-fight spells at once. The casting is that of the spell which the screen shows; it
/// gathers the effects of the others itself. The main spell is a hero's `tran`, or a leader's `aureole`.
void Battle::castBeforeFight(Unit* unit, SpellInfo* mainSpell)
{
    SpellInfo* shown = shownBeforeFight(unit, mainSpell);
    if (!shown)
        return;
    if (Casting* casting = action(unit, shown, CASTING_TYPE_BEFORE_FIGHT).casting) {
        casting->not_recover_anger = true;
        ++bfaction_cnt;
    }
}

// --- round actions

static bool isOfFriend(const Casting& casting, const Unit* unit)
{
    return casting.source != unit && casting.source->side == unit->side;
}

/// Whether the unit's round action can begin. It waits for the end of all castings. But while a friend is walking back,
/// it can begin already, unless he comes from a skill or ultimate, an inserted casting.
bool Battle::CanActionRound(const Unit* unit) const
{
    for (const Casting* casting : pending) {
        const bool isFriendWalkingBack = isOfFriend(*casting, unit) && casting->letsFriendsAct();
        const bool isInserted = casting->ctype == CASTING_TYPE_INSERT;
        const bool mayStillRun = isFriendWalkingBack && !isInserted;
        if (casting->valid && !mayStillRun)
            return false;
    }
    return true;
}

/// An action ends when the next one begins.
void Battle::passTurn(Unit* unit, SpellInfo* spell)
{
    Unit* previous = cur_unit;
    cur_unit = unit;
    if (previous)
        Track(event::AfterAction{previous, unit});
    Track(event::BeforeAction{unit, spell});
}

/// A leader isn't on the field: it only casts the team's spells. Unlike a unit's turn, its own brings no anger or
/// energy.
void Battle::ActionLeaderRound(Unit* leader, SpellInfo* spell)
{
    passTurn(leader, spell);
    if (spell)
        if (Casting* casting = action(leader, spell, CASTING_TYPE_ROUND).casting)
            casting->not_recover_anger = true;
    leader->lastRound = round.round;
}

/// The unit's turn brings anger to its whole team, and energy for the next ultimate.
static void gainFromTurn(const Unit* unit)
{
    const Battle& battle = *unit->battle;
    Team& team = *unit->team();
    // A small team of NPCs has fewer turns in a round, but gains as much as one of six.
    const bool isOfNpcs = battle.fight_env == FIGHT_ENV_PVE && team.side == SIDE_DEFENDER;
    const double factor = isOfNpcs ? static_cast<double>(TEAM_MAX_UNIT_SIZE) / std::max(1, team.total_unit_count) : 1;
    for (Unit* friendly : team.units)
        if (friendly)
            friendly->AngerUpdate(std::floor(friendly->Get(UNIT_ATTR_FRIEND_ANGER) * factor), nullptr,
                                  {.round_action = true});
    team.RecoverAnger(unit); // energy, in spite of its name
}

void Battle::ActionUnitRound(Unit* unit, SpellInfo* spell)
{
    passTurn(unit, spell);
    const bool isCasting = unit->casting_ins;
    if (!isCasting && !unit->Died() && unit->CanAction(spell)) {
        if (unit->CanAux()) { // by chance, its auxiliary spell replaces the basic attack
            event::BeforeActionAux event{unit, unit->spell(SPELL_INDEX_AUX)};
            Track(event);
            spell = event.spell; // effects may have chosen another one
        }
        if (spell)
            action(unit, spell, CASTING_TYPE_ROUND);
    }

    // The turn counts even if the unit couldn't act.
    gainFromTurn(unit);
    unit->lastRound = round.round;
}

// --- skills and ultimates between the round actions

/// Whether a friend of the caster can insert a skill or ultimate while this casting still runs.
static bool letsFriendsInsert(const Casting& casting)
{
    if (casting.ctype != CASTING_TYPE_INSERT)
        return false;
    if (casting.spell->clas == SPELL_CLASS_SUPER)
        return casting.isOver();
    const bool isPreparing = casting.state == UNIT_STATE_SPRINT || casting.state == UNIT_STATE_BAR;
    return !isPreparing; // a skill must have begun to strike
}

/// Whether the unit can insert its skill or ultimate now.
bool Battle::CanActionInsert(const Unit* unit) const
{
    if (!*unit->is_auto) // a player's command needn't wait
        return true;
    for (const Casting* casting : pending) {
        const bool letsInsert = isOfFriend(*casting, unit) && letsFriendsInsert(*casting);
        if (casting->valid && !letsInsert)
            return false;
    }
    return true;
}

/// An ultimate costs the team's whole energy; a skill costs anger, and brings some.
void Battle::payInsert(Unit* unit, const SpellInfo* spell)
{
    if (spell->clas == SPELL_CLASS_SUPER)
        unit->team()->energy = 0;
    else // `spell->energy` is the skill's price in anger; the unit's bonuses for anger don't change it
        unit->AngerUpdate(unit->Get(UNIT_ATTR_SPELL_ANGER) - spell->energy, nullptr, {.skip_mul = true});
}

void Battle::ActionInsert(Unit* unit, SpellInfo* spell)
{
    tracer.RecordOp(
        {.tick = ticks, .guid = unit->guid, .spell = spell->clas, .flag = OP_FLAG_SPELL, .mode = global_mode});
    if (spell->clas == SPELL_CLASS_SUPER) { // counts it: units that have cast fewer ultimates come first next time
        ++unit->sround;
        unit->team()->sround_changed = true;
    }
    payInsert(unit, spell);
    Track(event::WhenActionInsert{unit, spell});
    // By the game's rules, a casting that finds no target costs twice.
    if (unit->CanAction(spell) && action(unit, spell, CASTING_TYPE_INSERT).noTarget)
        payInsert(unit, spell);
}

}
