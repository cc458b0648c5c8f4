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
    /// Empty, or why these teams can't fight.
    std::string Validate() const;

    void BeforeFight();
    /// True when the wave is over.
    bool Tick();
    void AfterFight();
    bool Done() const;
    bool BattleDone() const { return teams[0]->IsCleared() || teams[1]->IsCleared() || TimeDone(); }
    /// From then on nothing changes hp or anger any more.
    bool TimeDone() const { return ticks >= max_tick; }
    /// How many ticks from here on would only count down what is running.
    int quietTicks();
    /// Takes so many quiet ticks at once.
    void skipTicks(int count);

    int counter() { return ++count_; }

    /// Tells an event to all who hear it, newest first. What they changed is in the record.
    template<class Event>
    void Track(Event&& event)
    {
        const List<Effect*>& hearers = hearers_[std::remove_reference_t<Event>::ID];
        for (size_t i = hearers.size(); i-- > 0;)
            if (Effect* effect = hearers[i]; effect->hears(std::remove_reference_t<Event>::ID))
                effect->hear(event);
    }
    void RegisterEvent(int event, Effect* effect) { hearers_[event].push_back(effect); }
    /// These events, one bit each, lost a hearer.
    void forget(uint64_t events) { left_ |= events; }

    /// The units that a target code names, seen from the source.
    Units Select(int target_code, Unit* source);

    /// Starts a casting at once; none when the unit is dead, can't act, or finds no target.
    Casting* ActionCast(Unit* unit, SpellInfo* spell, int ctype = CASTING_TYPE_OTHER, Unit* target = nullptr);
    /// The same, whatever holds the unit back.
    Casting* ActionCastForce(Unit* unit, SpellInfo* spell, int ctype = CASTING_TYPE_OTHER, Unit* target = nullptr);
    void ActionBeforeFight(Unit* unit);
    void RemoveCasting(Casting* casting);

    void addUnit(Unit* unit);
    void removeUnit(Unit* unit);

    /// None when the entry has no row. Arguments of effect rows serve as entries, too.
    SpellInfo* GetSpellInfo(double entry, double level, double offset = 0);
    EffectInfo* GetEffectInfo(double entry, double level);

    void GenerateResult();
    void GenerateSkipResult();
    void SetToAuto() { round.isAuto = true; }
    bool isAttackerWin() const { return result.result == FIGHT_WIN; }
    struct SuperValue
    {
        double base;
        double extra;
    };
    /// What an action gives to the attacker's energy, and what its formation adds.
    SuperValue getAttackerSuperValue() const;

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
        if (env.traces)
            env.logBattle(fmt::format(text, std::forward<Values>(values)...));
    }

    BattleEnvironment& env;
    Arena arena;
    Alogrithm althm;
    Option option;
    int ticks = 0;
    int max_tick = MAX_TICK;
    int global_mode = MODE_GLOBAL_AUTO;
    int fight_env = 0;
    bool reporter_mode = false;
    /// The energy that the end of a round brings each team.
    double round_recover_super = env.res.teamAngerEndturn;
    bool ready = false;       ///< round 1 has begun
    int priority = 0;         ///< the side whose ultimate holds the other castings back in this tick
    int bfaction_cnt = 0;     ///< before-fight castings still running
    Unit* cur_unit = nullptr; ///< whose round action came last
    Team* teams[2]{};         ///< attacker, defender: `team(side)`
    Team* team_list[2]{};     ///< the one that acts first, the other
    Team* surrender_team = nullptr;
    Group warriors;
    RoundController round;
    List<Casting*> pending;   ///< running castings in the order in which they started
    std::vector<Op> reporter; ///< what the player did in a live fight
    Tracer tracer;
    FightResult result;
    std::string source_data; ///< the input's text, to be written when a recorded command is wrong

    /// Effects answer one another. Rows that make them do so without end are cut off here.
    class Answer
    {
    public:
        explicit Answer(Battle& battle) : battle_(battle) { ++battle_.depth_; }
        Answer(const Answer&) = delete;
        Answer& operator=(const Answer&) = delete;
        ~Answer() { --battle_.depth_; }
        bool isTooMuch();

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
    void orderTeams();
    void findPriority();
    bool isHeldBack(const Casting& casting) const
    {
        return priority != 0 && !(casting.source->side == priority && casting.IsPriority());
    }
    void updateCastings();
    void cleanUp();
    void dropLeftHearers();
    void begin();
    /// False when nobody could do anything in this tick.
    bool act();
    void endRound();
    void startRound();
    bool IsBFActionFinish() const { return bfaction_cnt <= 0 || ticks >= MAX_BEFORE_FIGHT_SPELL_OVER_TICK; }
    bool CanActionRound(const Unit* unit) const;
    bool CanActionInsert(const Unit* unit) const;
    void ActionLeaderRound(Unit* leader, SpellInfo* spell);
    void ActionUnitRound(Unit* unit, SpellInfo* spell);
    void ActionInsert(Unit* unit, SpellInfo* spell);
    void passTurn(Unit* unit, SpellInfo* spell);
    void castBeforeFight(Unit* unit, SpellInfo* own);
    void payInsert(Unit* unit, const SpellInfo* spell);
    void ShowDragon();
    bool attackerWins();
    bool attackerWinsToss() { return team_list[althm.index(2)]->side == SIDE_ATTACKER; }
    FightResult::Side resultOf(const Team& team) const;

    friend class Unit;
    int count_ = 0;
    std::vector<List<Effect*>> hearers_; ///< by event
    uint64_t left_ = 0;                  ///< events that somebody stopped hearing
    List<Unit*> unit_clean;
    bool need_clean_casting = false;
    int depth_ = 0; ///< of answers within answers
    int64_t answers_ = 0;
    bool isWaiting_ = false; ///< until a running casting moves on
};

}
