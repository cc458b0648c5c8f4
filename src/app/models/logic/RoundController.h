#pragma once
#include "app/models/logic/Commander.h"
#include "app/models/logic/Unit.h"

namespace logic {

class Battle;
class Team;

/// Decides in every tick which unit acts next and with which spell, and handles the players' commands.
class RoundController
{
public:
    explicit RoundController(Battle* battle) : battle_(battle) {}

    struct Turn
    {
        Unit* unit = nullptr;
        SpellInfo* spell = nullptr;
        bool isRound = true; ///< a round action; false: an inserted skill or ultimate
    };

    void Next() { ++round; }
    Turn Current();
    void CurrentMode();
    /// The team that surrenders in this tick, or null.
    Team* Surrender();
    /// The unit that casts a player team's next ultimate. With `logic` false nothing changes, for the screen.
    Turn CurrentSuperUnit(Team& team, bool logic);
    bool available(const Unit* unit, const SpellInfo* spell) const;

    /// Adds a player's manual cast. It starts as soon as it can.
    void addManualOption(Unit* unit, SpellInfo* spell) { casts_.push_back({unit, spell, false}); }
    void addRealtimeOp(const Op& op) { ops_.push_back(op); }

    int round = 1;
    Commander commander;
    bool dump = false; ///< the fight's input was already stored for diagnosis
    bool mode_changed = false;
    std::optional<bool> isAuto = false; ///< a pending switch of the attacker's play mode

private:
    Turn leaderTurn();
    Turn commandedCast();
    Turn ultimate();
    Turn randomUltimate(Team& team);
    Turn skill();
    Turn basicAttack();
    /// Removes the commands of one kind from the queue, newest first, up to the first that is valid now.
    template<class Take>
    void takeOps(int flag, Take take);

    bool isValidMode(const Op& op);
    Turn validSpell(const Op& op);
    bool isValidSurrender(const Op& op);
    bool check(bool valid, const char* kind, const Op& op);
    void alarm(const std::string& text);

    Battle* battle_;
    std::vector<Turn> casts_;
    std::vector<Op> ops_;
};

}
