#pragma once
#include "app/models/logic/FightInput.h"
#include "app/models/logic/Unit.h"

namespace logic {

/// One side of one wave.
class Team
{
public:
    explicit Team(Battle* battle);

    /// The places in `filter` stay empty.
    void Init(const FightTeamArg& team, int side, const std::vector<int>& filter);
    void RecoverAnger(Unit* unit, double extra_value);
    bool IsCleared() const { return live_unit_count <= 0; }
    /// Returns an error, or an empty text.
    std::string Validate() const;
    double CalcTotalDamage() const;
    double CalcTotalAbility() const;
    struct HpShare
    {
        double percent;
        double hp;
    };
    HpShare CalcHPPercent() const;
    /// Removes a unit from the board for a while, and keeps its place free. False when it is away already.
    bool exile(Unit* unit);
    void returnFromExile(Unit* unit);
    bool isReservedForExile(int place) const;
    bool isAngerLocked() const { return anger_lock != 0; }
    void setEnergy(double value);

    /// The unit at a place from 1 to 6, or null.
    Unit*& at(int place) { return units[place - 1]; }
    Unit* at(int place) const { return units[place - 1]; }
    /// The rate at which living units gain team energy.
    double angerRate() const;

    Battle* battle;
    int source = 0;
    double refer = 0;
    double district = 0;
    double level = 0;
    int side = 0;
    std::array<Unit*, TEAM_MAX_UNIT_SIZE> units{};
    double energy = 0;
    double max_anger = 0;
    Unit* leader = nullptr;
    double ability = 0;
    List<Unit*> super_prioritys; ///< in the order of their ultimates
    List<Unit*> benches;         ///< replaced by a summoned unit
    List<Unit*> exiles;          ///< away from the board for a while
    int live_unit_count = 0;
    int total_unit_count = 0;
    double total_max_hp = 0;
    double max_attack = 0;
    double team_attack = 0; ///< used by ultimates instead of the caster's attack
    bool sround_changed = false;
    int anger_lock = 0;
    bool is_auto = false;
    int team_list_idx = 0;
    std::string name;

private:
    void createUnits(const FightTeamArg& team, const std::vector<int>& filter, const NpcGroupRow* group);
    void placeUnit(Unit* unit, const FightTeamArg& team);
    void initTotals(const FightTeamArg& team, const NpcGroupRow* group);
    void makeLeader(const FightTeamArg& team, const NpcGroupRow* group);
    void addLeaderSpell(const SpellArg& spell, const char* missing);
    void orderUltimates(const std::vector<int64_t>& super_pris);
    bool isOfNpcs() const { return source == TEAM_SOURCE_NPC || source == TEAM_SOURCE_NPC_GROUP; }
};

}
