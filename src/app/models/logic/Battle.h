#pragma once
#include "app/models/logic/Alogrithm.h"
#include "app/models/logic/BattleEnvironment.h"
#include "app/models/logic/Casting.h"
#include "app/models/logic/Effect.h"
#include "app/models/logic/FightResult.h"
#include "app/models/logic/Group.h"
#include "app/models/logic/RoundController.h"
#include "app/models/logic/Team.h"
#include "app/models/logic/Tracer.h"
#include <fmt/format.h>

namespace logic {

/// One wave of a fight, from its input to its result, a tick at a time.
class Battle
{
public:
    explicit Battle(BattleEnvironment& env);
    Battle(const Battle&) = delete;
    Battle& operator=(const Battle&) = delete;

    void Init(const FightTeamArg& attacker, const FightTeamArg& defender, const Option& options);
    /// Empty, or the reason why these teams can't fight.
    std::string Validate() const;

    void BeforeFight();
    /// True when the wave is over.
    bool Tick();
    void AfterFight();
    bool Done() const;
    bool BattleDone() const { return teams[0]->IsCleared() || teams[1]->IsCleared() || TimeDone(); }
    /// The time limit is reached: from now on hp and anger don't change.
    bool TimeDone() const { return ticks >= max_tick; }
    /// The number of next ticks in which nothing would happen but counting down.
    int idleTicks();
    /// Skips so many of these ticks.
    void skipTicks(int count);

    int counter() { return ++count_; }

    /// Passes an event to all effects that listen to it, newest first. Afterwards it contains their changes.
    template<class Event>
    void Track(Event&& event)
    {
        constexpr int ID = std::remove_reference_t<Event>::ID;
        const List<Effect*>& listeners = listeners_[ID];
        for (size_t i = listeners.size(); i-- > 0;)
            if (Effect* effect = listeners[i]; effect->listensTo(ID)) // ended ones stay in the list until the next tick
                effect->notify(event);
    }
    void RegisterEvent(int event, Effect* effect) { listeners_[event].push_back(effect); }
    /// Notes that these events, one bit each, have lost a listener.
    void noteLostListeners(uint64_t events) { lostListeners_ |= events; }

    /// The units that a target code selects, from the view of `source`.
    Units Select(int target_code, Unit* source);

    /// Starts a casting immediately. Null when the unit is dead, can't act, or finds no target.
    Casting* ActionCast(Unit* unit, SpellInfo* spell, int ctype = CASTING_TYPE_OTHER, Unit* target = nullptr);
    /// The same, even if the unit is under control or silenced.
    Casting* ActionCastForce(Unit* unit, SpellInfo* spell, int ctype = CASTING_TYPE_OTHER, Unit* target = nullptr);
    void ActionBeforeFight(Unit* unit);
    void RemoveCasting(Casting* casting);

    void addUnit(Unit* unit);
    void removeUnit(Unit* unit);

    /// Null when the entry has no row.
    SpellInfo* GetSpellInfo(int64_t entry, double level, double firstRound = 0);
    /// For entries from the arguments of effect rows, which are doubles.
    SpellInfo* GetSpellInfo(double entry, double level);
    EffectInfo* GetEffectInfo(double entry, double level);

    void GenerateResult();
    /// The result of a wave that wasn't played to its end.
    void GenerateSkipResult();
    void SetToAuto() { round.isAuto = true; }
    bool isAttackerWin() const { return result.result == FIGHT_WIN; }
    struct EnergyGain
    {
        double base;
        double extra; ///< by the formation aura
    };
    /// The energy ("super value") that an action brings the player's team, which attacks: his screen shows it.
    EnergyGain getAttackerSuperValue() const;

    Team& team(int side) { return *teams[side - 1]; }
    const Team& team(int side) const { return *teams[side - 1]; }

    template<class... Values>
    void logBattleError(fmt::format_string<Values...> text, Values&&... values)
    {
        env.logBattleError(fmt::format(text, std::forward<Values>(values)...));
    }
    template<class... Values>
    void logBattle(fmt::format_string<Values...> text, Values&&... values)
    {
        if (env.isTracing)
            env.logBattle(fmt::format(text, std::forward<Values>(values)...));
    }

    BattleEnvironment& env;
    Arena arena;
    Alogrithm althm; ///< draws the random numbers
    Option option;
    int ticks = 0;
    int max_tick = MAX_TICK;
    int global_mode = MODE_GLOBAL_AUTO;
    int fight_env = 0;
    bool isReplay = false;
    /// The energy that each team gets at the end of a round.
    double round_recover_super = env.res.teamAngerEndturn;
    bool hasBegun = false;    ///< round 1 has begun
    int prioritySide = 0;     ///< the side whose ultimate holds back other castings in this tick; 0: none
    int bfaction_cnt = 0;     ///< castings of before-fight spells that still run
    Unit* cur_unit = nullptr; ///< the unit of the last round action
    Team* teams[2]{};         ///< attacker, defender: `team(side)`
    Team* team_list[2]{};     ///< the one that acts first, the other
    Team* surrender_team = nullptr;
    Group warriors;
    RoundController round;
    List<Casting*> pending;   ///< running castings in the order in which they started
    std::vector<Op> commands; ///< that the player has given, for a replay
    Tracer tracer;
    FightResult result;
    std::string source_data; ///< to be stored for diagnosis when a recorded command is wrong

    /// Counts effects that trigger one another, and stops them when table rows make them do so endlessly.
    class ChainGuard
    {
    public:
        explicit ChainGuard(Battle& battle) : battle_(battle) { ++battle_.depth_; }
        ChainGuard(const ChainGuard&) = delete;
        ChainGuard& operator=(const ChainGuard&) = delete;
        ~ChainGuard() { --battle_.depth_; }
        /// Counts one more effect. False when there are too many.
        bool mayContinue();

    private:
        Battle& battle_;
    };

private:
    struct Started
    {
        Casting* casting = nullptr;
        bool noTarget = false;
    };
    Started action(Unit* unit, SpellInfo* spell, int ctype, Unit* target = nullptr);
    void initTeams(const FightTeamArg& attacker, const FightTeamArg& defender);
    void orderTeams();
    void findPrioritySide();
    bool isHeldBack(const Casting& casting) const
    {
        return prioritySide != 0 && !(casting.source->side == prioritySide && casting.IsPriority());
    }
    void updateCastings();
    void cleanUp();
    void removeEndedListeners();
    void begin();
    bool letNextAct();
    /// Lets the next unit act: its action in this round, or a skill or ultimate in between. False when none could in
    /// this tick.
    bool act();
    void endRound();
    void startRound();
    /// Whether round 1 can begin.
    bool IsBFActionFinish() const { return bfaction_cnt <= 0 || ticks >= MAX_BEFORE_FIGHT_SPELL_OVER_TICK; }
    bool CanActionRound(const Unit* unit) const;
    bool CanActionInsert(const Unit* unit) const;
    void ActionLeaderRound(Unit* leader, SpellInfo* spell);
    void ActionUnitRound(Unit* unit, SpellInfo* spell);
    void ActionInsert(Unit* unit, SpellInfo* spell);
    void passTurn(Unit* unit, SpellInfo* spell);
    void castBeforeFight(Unit* unit, SpellInfo* mainSpell);
    void payInsert(Unit* unit, const SpellInfo* spell);
    void ShowDragon();
    bool attackerWins();
    bool attackerWinsToss() { return team_list[althm.index(2)]->side == SIDE_ATTACKER; }
    FightResult::Side resultOf(const Team& team) const;

    friend class Unit;
    int count_ = 0;
    std::vector<List<Effect*>> listeners_; ///< by event
    uint64_t lostListeners_ = 0;           ///< events that have lost a listener
    List<Unit*> unit_clean;
    bool need_clean_casting = false;
    int depth_ = 0; ///< how deeply effects have triggered one another
    int64_t chainedCount_ = 0;
    bool isWaiting_ = false; ///< nobody can act before something else happens: `idleTicks` tells when
};

}
