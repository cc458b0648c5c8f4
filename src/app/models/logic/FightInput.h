#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

/// The input of a fight: two teams, and the options of the wave.
namespace logic {

struct AttributeArg
{
    int type = 0;
    double value = 0;
};

struct SpellArg
{
    int64_t id = 0;
    double level = 0;
    double offset = 0; ///< first round, for spells that are cast each round; 0: that of the row
};

struct FightUnitArg
{
    int64_t refer = 0; ///< hero entry
    int64_t name = 0;  ///< text id
    int clas = 0;
    int vocation_id = 0;
    int gender = 0;
    double level = 0;
    double star = 0;
    double star_level = 0;
    double quality = 0;
    double grade = 0;
    double ability = 0;
    int position = 0;
    int64_t strike = 0;
    int64_t tran = 0;
    int64_t aureole = 0;
    std::vector<SpellArg> spells;
    double spell1_rate = 0;
    std::vector<AttributeArg> attrs;
};

struct FightTeamInfo
{
    int source = 0; ///< `TEAM_SOURCE_*`
    double refer = 0;
    double district = 0;
    double level = 0;
    std::vector<int64_t> lineups; ///< npc entries by place
    std::vector<FightUnitArg> units;
    std::vector<SpellArg> spells;
    std::vector<int64_t> super_pris; ///< hero entries in the order of their ultimates
    std::string name;
};

struct AttributeDelta
{
    int attr = 0;
    double scale = 0;
    double value = 0;
};

/// The state of a unit at the end of a wave, or of the team under place 0. The next wave begins with it.
struct FightUnitDelta
{
    int pos = 0;
    double refer = 0;
    std::vector<AttributeDelta> deltas;
};

struct FightTeamArg
{
    FightTeamInfo team_info;
    std::vector<SpellArg> effects; ///< team spells that the fight's mode adds
    std::vector<FightUnitDelta> deltas;
    double energy = 0; ///< `team_delta`: added to the starting energy
};

/// A player's command, at the tick in which it took effect.
struct Op
{
    int tick = 0;
    int guid = 0;  ///< of the caster; or the team's number, 1 or 2 (`team_list_idx`)
    int spell = 0; ///< spell slot; the team's number again for a change of mode
    int flag = 0;  ///< `OP_FLAG_*`
    int mode = 0;  ///< number of the caster's team; or the new play mode
};

/// The settings of one wave.
struct Option
{
    int fight_type = 0;
    int mode = 0;
    int max_tick = 0;
    int flag = 0;
    int max_star = 3;
    std::vector<int> except_units; ///< attacker places that stay empty
    bool reporter_mode = false;    ///< replays `commands`
    std::vector<double> urandom;
    std::vector<Op> commands;
    int fight_env = 0; ///< 0 for a fight without an environment
    int round = 1;     ///< number of the wave
    double revision = 0;
    bool force = false; ///< the attacker wins with 3 stars, however the fight goes
};

/// A whole fight as the server sends it: teams and options for each wave. When a list is shorter, its last entry counts
/// for all further waves.
struct FightArg
{
    int fight_type = 0;
    std::vector<FightTeamArg> attackers;
    std::vector<FightTeamArg> defenders;
    std::vector<Option> options;
};

}
