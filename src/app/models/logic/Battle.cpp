#include "app/models/logic/Battle.h"
#include "app/models/logic/numbers.h"
#include <algorithm>
#include <limits>

/// Runs a wave: its set-up, its ticks, its end.
namespace logic {

static constexpr std::string_view DASHES = "-----------------------------------";
static constexpr std::string_view PLUSES = "+++++++++++++++++++++++++++++++++++";

Battle::Battle(BattleEnvironment& env)
    : env(env), warriors(arena), round(this), pending(arena), listeners_(EVENT_END, List<Effect*>(arena)),
      unit_clean(arena)
{}

void Battle::Init(const FightTeamArg& attacker, const FightTeamArg& defender, const Option& options)
{
    option = options;
    isReplay = option.reporter_mode;
    round.commander.Init(option.commands);
    if (!althm.Init(option.urandom)) // the random numbers
        logBattleError("length of urandom invalid");
    if (option.urandom.empty()) // stores the drawn numbers, so that the fight can be computed again
        option.urandom.assign(althm.urandom.begin(), althm.urandom.end());
    constexpr int MAX_TICKS = 300000; // larger limits in the input are cut to this one
    if (option.max_tick != 0)
        max_tick = std::min(option.max_tick, MAX_TICKS);
    if (option.mode != 0)
        global_mode = option.mode;
    fight_env = option.fight_env;

    initTeams(attacker, defender);
    orderTeams();
    // The order in which the units act.
    for (int place = 1; place <= TEAM_MAX_UNIT_SIZE; ++place)
        for (Team* team : teams)
            if (Unit* unit = team->at(place))
                warriors.Join(unit);
    for (Unit* unit : warriors.list)
        unit->guid = counter();
}

void Battle::initTeams(const FightTeamArg& attacker, const FightTeamArg& defender)
{
    for (Team*& team : teams)
        team = arena.make<Team>(this);
    const std::vector<int> nobodyFallen{};
    teams[0]->Init(attacker, SIDE_ATTACKER, option.except_units); // places of those who fell in an earlier wave
    teams[1]->Init(defender, SIDE_DEFENDER, nobodyFallen);        // each wave has its own defenders
    teams[0]->is_auto = global_mode == MODE_GLOBAL_AUTO;
    teams[1]->is_auto = fight_env != FIGHT_ENV_RT; // only in live fights a player commands the defenders
}

/// The order of the teams must be the same on both players' clients and the server, no matter who attacks.
void Battle::orderTeams()
{
    Team *attacker = teams[0], *defender = teams[1];
    bool attackerFirst = true;
    if (fight_env != FIGHT_ENV_PVE) {
        const auto strength = [](const Team* team) { return std::tuple(team->ability, team->level, team->district); };
        attackerFirst = strength(attacker) != strength(defender) ? strength(attacker) > strength(defender)
                                                                 : attacker->refer >= defender->refer;
    }
    team_list[0] = attackerFirst ? attacker : defender;
    team_list[1] = attackerFirst ? defender : attacker;
    team_list[0]->team_list_idx = 1;
    team_list[1]->team_list_idx = 2;
    warriors.bigger_side = team_list[0]->side; // of two units on the same place, that of this side acts first
}

std::string Battle::Validate() const
{
    const std::string attacker = teams[0]->Validate(), defender = teams[1]->Validate();
    if (attacker.empty() && defender.empty())
        return {};
    return fmt::format("attacker OK={}, err={}, defender OK={}, err={}", attacker.empty(), attacker, defender.empty(),
                       defender);
}

bool Battle::ChainGuard::mayContinue()
{
    constexpr int MAX_DEPTH = 100;
    constexpr int64_t AT_ONCE = 50000, EACH_TICK = 50;
    if (battle_.depth_ <= MAX_DEPTH && ++battle_.chainedCount_ <= AT_ONCE + EACH_TICK * battle_.ticks)
        return true;
    battle_.logBattleError("effects answer one another without end");
    return false;
}

/// How likely a spell is cast by chance. That depends on how often in a row it has failed. For example, {2, .3} and
/// {5, .6} stand for 30 % after up to two failures, 60 % after up to five, and never again after the sixth.
static std::span<const RateStep> chanceOf(const SpellRow& row, Battle& battle)
{
    static constexpr RateStep NEVER[] = {{.failures = 0, .probability = 0}};
    static constexpr RateStep UNTIL_IT_FAILS[] = {{.failures = 0, .probability = 1}};
    if (row.chance == 0) // the spell isn't cast by chance
        return NEVER;
    const auto& lists = battle.env.res.spellRates; // `row.chance` is the number of one of them, from 1
    if (row.chance >= 1 && row.chance <= static_cast<int64_t>(lists.size()))
        return lists[row.chance - 1];
    battle.logBattleError("spell rate {} not found", row.chance); // a mistake in the tables
    return UNTIL_IT_FAILS;
}

SpellInfo* Battle::GetSpellInfo(int64_t entry, double level, double firstRound)
{
    const SpellRow* row = env.res.spell(limitedEntry(entry)); // as the rows' own entries are
    return row ? arena.make<SpellInfo>(*row, chanceOf(*row, *this), level, firstRound, arena) : nullptr;
}

SpellInfo* Battle::GetSpellInfo(double entry, double level)
{
    return GetSpellInfo(entryOf(entry), level);
}

EffectInfo* Battle::GetEffectInfo(double entry, double level)
{
    const EffectRow* row = env.res.effect(entryOf(entry));
    return row ? arena.make<EffectInfo>(*row, level) : nullptr;
}

// --- a tick

/// When a side has fallen or the time is up, running castings may still end, until ten seconds after the time
/// limit.
bool Battle::Done() const
{
    return surrender_team || (BattleDone() && (pending.empty() || ticks - max_tick >= MAX_OVER_TICK));
}

bool Battle::Tick()
{
    if (Done())
        return true;
    logBattle("\n{} Tick: {}", DASHES, ticks);
    removeEndedListeners();
    Track(event::TickUpdate{});
    surrender_team = round.Surrender();
    round.CurrentMode(); // switches a team to automatic or manual play, if its player has asked for it
    findPrioritySide();
    updateCastings();
    cleanUp();
    // Nobody begins to act when the fight is decided, or while spells from before it still run.
    const bool mayAct = !BattleDone() && IsBFActionFinish();
    isWaiting_ = !mayAct || !letNextAct();
    return false;
}

/// Lets the next unit act. False if none could, and the next tick would decide the same.
bool Battle::letNextAct()
{
    if (!hasBegun)
        begin();
    const int before = althm.position();
    const bool hasActed = act();
    const bool hasDrawn = althm.position() != before; // random numbers: the next tick draws others
    tracer.RecordTeams(*teams[0], *teams[1]);
    return hasActed || hasDrawn;
}

/// Removes effects from the lists of events to which they don't listen any more. `lostListeners_` has a bit for each
/// event with such an effect.
void Battle::removeEndedListeners()
{
    for (int event = 0; lostListeners_; ++event, lostListeners_ >>= 1)
        if (lostListeners_ & 1)
            listeners_[event].drop([&](const Effect* effect) { return !effect->listensTo(event); });
}

/// Finds the side with a running ultimate that it has inserted, which means cast between two round actions. It holds
/// back all castings but the ultimates of its own side. Only players' ultimates do so, and none in a live fight.
void Battle::findPrioritySide()
{
    prioritySide = 0;
    if (fight_env == FIGHT_ENV_RT)
        return;
    for (const Casting* casting : pending) {
        const int side = casting->source->side;
        const bool isOfPlayer = side == SIDE_ATTACKER || fight_env == FIGHT_ENV_PVP; // in PVP, so are the defenders
        if (casting->valid && isOfPlayer && casting->IsPriority()) {
            prioritySide = side;
            return;
        }
    }
}

void Battle::updateCastings()
{
    // Castings that start in this loop are updated from the next tick on.
    for (size_t i = 0, running = pending.size(); i < running; ++i) {
        Casting* casting = pending[i];
        if (!casting->valid)
            continue;
        casting->isPause = isHeldBack(*casting);
        if (!casting->isPause)
            casting->Update();
    }
}

void Battle::cleanUp()
{
    if (need_clean_casting) {
        pending.drop([](const Casting* casting) { return !casting->valid; });
        need_clean_casting = false;
    }
    for (Unit* unit : unit_clean)
        unit->CleanEffect();
    unit_clean.clear();
}

void Battle::begin()
{
    hasBegun = true;
    Track(event::Ready{});
    startRound();
}

void Battle::startRound()
{
    logBattle("\n\n{} Round: {} {}", PLUSES, round.round, PLUSES);
    ShowDragon(); // the leaders' spells
    Track(event::BeforeRound{round.round});
}

void Battle::endRound()
{
    Track(event::AfterRound{round.round});
    for (Team* team : team_list)
        if (!team->IsCleared())
            team->RecoverAnger(round_recover_super); // energy for the next ultimate
    round.Next();
    startRound();
}

bool Battle::act()
{
    const auto [unit, spell, isRoundAction] = round.Current();
    if (!unit) { // all have acted: the round ends with the last casting
        if (!pending.empty())
            return false;
        endRound();
        return true;
    }
    if (!isRoundAction) {
        if (!CanActionInsert(unit))
            return false;
        ActionInsert(unit, spell);
        return true;
    }
    if (!CanActionRound(unit))
        return false;
    event::BeforeRoundAction event{unit, spell};
    Track(event);
    if (event.insert_cast) // an effect has made the unit cast something else first
        return true;
    if (unit->isLeader())
        ActionLeaderRound(unit, spell);
    else
        ActionUnitRound(unit, spell);
    return true;
}

int Battle::idleTicks()
{
    if (!isWaiting_ || pending.empty() || surrender_team) // the next tick acts, or ends the round or the wave
        return 0;
    findPrioritySide(); // for `isHeldBack`: it has changed if an ultimate has just ended

    // Nothing happens before the first of these moments.
    int idle = std::numeric_limits<int>::max();
    const auto endAt = [&](int tick) { idle = std::min(idle, tick - ticks); };
    endAt(TimeDone() ? max_tick + MAX_OVER_TICK : max_tick); // the time limit; castings may still end after it
    if (!IsBFActionFinish())
        endAt(MAX_BEFORE_FIGHT_SPELL_OVER_TICK); // round 1 begins, even if spells from before the fight still run
    endAt(round.commander.nextTick(ticks));      // a player's command, in a replay
    for (const Effect* effect : listeners_[EVENT_TICK_UPDATE])
        if (effect->listensTo(EVENT_TICK_UPDATE))
            endAt(whole(effect->nextTick()));
    for (const Casting* casting : pending)
        if (!isHeldBack(*casting))
            idle = std::min(idle, casting->idleTicks());
    return std::max(idle, 0);
}

void Battle::skipTicks(int count)
{
    if (count == 0)
        return;
    cleanUp(); // as each of these ticks would do
    for (Casting* casting : pending)
        if (!isHeldBack(*casting))
            casting->skipTicks(count);
    ticks += count;
}

/// Shows the spells that the leaders are still to cast in this round, 0 for none. Players see the leaders as dragons.
void Battle::ShowDragon()
{
    const auto nextSpell = [this](const Team* team) -> int64_t {
        const bool hasActed = team->leader->lastRound >= round.round;
        const SpellInfo* spell = hasActed ? nullptr : team->leader->roundSpell();
        return spell ? spell->entry : 0;
    };
    env.showDragon(nextSpell(teams[0]), nextSpell(teams[1]));
}

// --- before and after

void Battle::BeforeFight()
{
    logBattle("\n{} Before Fight {}\n", DASHES, DASHES);
    for (Team* team : team_list)
        castBeforeFight(team->leader, team->leader->aureole);
    for (size_t i = 0; i < warriors.list.size(); ++i) // by index: spells can add units
        ActionBeforeFight(warriors.list[i]);
}

/// Brings back a unit that is still in exile when the wave ends: it counts in the result.
static void endExile(Team& team, Unit* unit)
{
    constexpr int EXILE = 92;
    for (size_t i = 0; i < unit->effects.size(); ++i)
        if (unit->effects[i]->ei->effect_type == EXILE)
            unit->effects[i]->end();
    team.returnFromExile(unit);
}

void Battle::AfterFight()
{
    logBattle("\n{} After Fight {}", DASHES, DASHES);
    for (Team* team : teams) {
        while (!team->exiles.empty())
            endExile(*team, team->exiles[0]);
        for (Unit* unit : team->benches) // the fallen, in whose places summoned units stand
            team->at(unit->place) = unit;
    }
    for (int place = 1; place <= TEAM_MAX_UNIT_SIZE; ++place) {
        for (Team* team : teams) {
            Unit* unit = team->at(place);
            if (!unit)
                continue;
            unit->ClearAllEffectsForce();
            if (unit->type != UNIT_TYPE_NORMAL) // summoned units aren't in the result
                team->at(place) = nullptr;
        }
    }
    for (Team* team : teams)
        team->leader->ClearAllEffectsForce();
    GenerateResult();
}

void Battle::addUnit(Unit* unit)
{
    unit->guid = counter();
    unit->team()->addUnit(unit);
    warriors.Join(unit);
}

void Battle::removeUnit(Unit* unit)
{
    unit->team()->removeUnitByPlace(unit->place);
    warriors.Leave(unit);
}

Battle::EnergyGain Battle::getAttackerSuperValue() const
{
    EnergyGain gain{0, 0};
    if (const auto& constants = env.res.fightAttrConstant) {
        const auto found = std::ranges::find(*constants, UNIT_ATTR_TEAM_ANGER, &AttrValue::id);
        if (found != constants->end())
            gain.base = found->value * teams[0]->energyRate();
    }
    for (const Effect* effect : teams[0]->leader->effects)
        if (effect->valid)
            gain.extra = effect->getSuperValue().value_or(gain.extra); // only the formation aura has such a value
    return gain;
}

}
