#pragma once
#include "app/models/logic/FightInput.h"

namespace logic {

struct FightUnitStat
{
    int pos = 0;
    double refer = 0;
    double damage = 0;
    double heal = 0;
    double hp = 0;
    double max_hp = 0;
    double anger = 0;
    double max_anger = 0;
    double super_damage = 0;
    double skill_damage = 0;
    double aux_damage = 0;
    double kill = 0;
    double injure = 0;
    double ability = 0;
    int died_order = 0;
};

struct FightResult
{
    struct Side
    {
        std::vector<FightUnitDelta> deltas;
        std::vector<FightUnitStat> stats;
        FightUnitStat team_stats; ///< the leader's; without a `died_order`
        double district = 0;
        double refer = 0;
        double energy = 0; ///< `team_delta`
    };

    int result = 0; ///< `FIGHT_*`
    bool surrender = false;
    int star = 0;
    std::vector<int> except_units;
    Side attacker;
    Side defender;
    std::vector<Op> commands;
    std::string revision;
    int tick = 0;
    bool upload = false;
};

}
