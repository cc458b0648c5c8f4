#pragma once
#include "app/models/logic/FightInput.h"
#include "app/models/logic/Unit.h"

namespace logic {

/// One side of one wave.
class Team
{
public:
    explicit Team(Battle* battle);

    void Init(const FightTeamArg& team, int side, const std::vector<int>& fallenPlaces);
    /// Adds energy for the next ultimate, unless an effect keeps it from changing: what an action of the unit brings,
    /// or a given amount.
    void RecoverAnger(const Unit* unit);
    void RecoverAnger(double extra_value);
    bool isAngerLocked() const { return anger_lock != 0; }
    bool IsCleared() const { return live_unit_count <= 0; }
    /// Returns an error, or an empty text.
    std::string Validate() const;
    double CalcTotalDamage() const;
    double CalcTotalAbility() const;
    struct HpShare
    {
        double percent; ///< from 0 to 1
        double hp;
    };
    HpShare CalcHPPercent() const;
    /// For guests that join and leave during the fight. They aren't counted: the team is defeated when its own units
    /// have fallen.
    void addUnit(Unit* unit);
    void removeUnitByPlace(int place);
    /// Removes a unit from the board for a while, and keeps its place free. False when it is away already.
    bool exile(Unit* unit);
    void returnFromExile(Unit* unit);
    bool isReservedForExile(int place) const;
    void setEnergy(double value);

    /// The unit at a place from 1 to 6, or null.
    Unit*& at(int place) { return units[place - 1]; }
    Unit* at(int place) const { return units[place - 1]; }
    /// The factor of the energy that an action brings, by the number of living units.
    double energyRate() const;

    Battle* battle;
    int source = 0;
    double refer = 0;
    double district = 0;
    double level = 0;
    int side = 0;
    std::array<Unit*, TEAM_MAX_UNIT_SIZE> units{};
    double energy = 0;
    double maxEnergy = 0;
    Unit* leader = nullptr;
    double ability = 0;
    List<Unit*> super_prioritys; ///< in the order of their ultimates
    List<Unit*> benches;         ///< fallen units in whose place a summoned one stands
    List<Unit*> exiles;          ///< away from the board for a while
    int live_unit_count = 0;
    int total_unit_count = 0;
    double total_max_hp = 0;
    double max_attack = 0;
    double team_attack = 0;      ///< used by ultimates instead of the caster's attack
    bool sround_changed = false; ///< cast since `super_prioritys` was last sorted
    int anger_lock = 0;          ///< effects that keep the energy from changing
    bool is_auto = false;
    int team_list_idx = 0; ///< 1 for the team that acts first, 2 for the other
    std::string name;

private:
    void createUnits(const FightTeamArg& team, const std::vector<int>& fallenPlaces, const NpcGroupRow* group);
    void placeUnit(Unit* unit, const FightTeamArg& team);
    void initTotals(const NpcGroupRow* group);
    double attackOfUltimates(double attackOfAll, double defenceOfAll) const;
    void initEnergy(const FightTeamArg& team);
    void makeLeader(const FightTeamArg& team, const NpcGroupRow* group);
    void addLeaderSpell(const SpellArg& spell, const char* missing);
    void orderUltimates(const std::vector<int64_t>& super_pris);
    bool isOfNpcs() const { return source == TEAM_SOURCE_NPC || source == TEAM_SOURCE_NPC_GROUP; }
};

}
