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
        bool isRoundAction = false; ///< each unit has one a round; skills and ultimates come in between
    };

    /// The next turn, or an empty one at the end of the round.
    Turn Current();
    void Next() { ++round; }
    /// Switches between automatic and manual play as the players command.
    void CurrentMode();
    /// Takes the commands to surrender. Returns the team that does so in this tick, or null.
    Team* Surrender();
    /// The unit that casts a player team's next ultimate, for the screen.
    Turn CurrentSuperUnit(const Team& team) const;
    /// Whether a player can cast this skill or ultimate now.
    bool canCast(const Unit* unit, const SpellInfo* spell) const;

    /// Adds a player's manual cast. It starts next, unless the unit can't cast it then.
    void addManualOption(Unit* unit, SpellInfo* spell) { casts_.push_back({unit, spell}); }
    void addRealtimeOp(const Op& op) { ops_.push_back(op); }
    /// The command that switches a team to automatic or manual play.
    static Op modeCommand(int tick, const Team& team, GlobalMode mode);

    int round = 1; ///< the number of the present one
    Commander commander;
    bool hasDumpedInput = false; ///< the fight's input was already stored for diagnosis
    bool mode_changed = false;   ///< the order of ultimates begins anew
    /// What the player of this device has chosen for the attacker: automatic or manual play from the next tick on.
    /// Empty when nothing is to change. Live fights ignore it: there the server sends such commands.
    std::optional<bool> isAuto = false;

private:
    Turn leaderTurn();
    Turn commandedCast();
    bool mayCommandsFail() const;
    Turn recordedCast();
    Turn liveCast();
    Turn manualCast();
    std::optional<Op> commandedMode();
    std::optional<Op> recordedMode();
    std::optional<Op> liveMode();
    std::optional<Op> chosenMode();
    Turn ultimate();
    Turn randomUltimate(const Team& team);
    Turn ultimateInOrder(Team& team);
    void sortForUltimates(std::span<Unit*> units, const Team& team) const;
    Turn skill();
    Turn basicAttack();
    /// Removes the commands of one kind from the queue, newest first, up to the first that is valid now.
    template<class Take>
    void takeOps(int flag, Take take);

    bool acceptMode(const Op& op);
    Turn acceptSpell(const Op& op);
    bool acceptSurrender(const Op& op);
    /// Shows a valid command in the trace, or reports an invalid one. Returns `isValid`.
    bool traceOrReport(bool isValid, const char* kind, const Op& op);
    void alarm(const std::string& text);

    Battle* battle_;
    std::vector<Turn> casts_;
    std::vector<Op> ops_;
};

}
