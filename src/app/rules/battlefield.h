#pragma once
#include <cstdint>
#include <set>
#include <vector>

inline constexpr int64_t FUNCTION_BATTLEFIELD = 1009;

/// What a player is doing: the `status` of BattleEnterRes.
enum BattlefieldStatus : int64_t { BATTLEFIELD_AWAY, BATTLEFIELD_QUEUED, BATTLEFIELD_JOINED };

/// Constants that the battlefield's server and client share, and values that are packed into one number.
struct LegendOfEmpireConfig
{
    enum OptionType : int64_t {
        option_type_transmit = 1,
        option_type_build,
        option_type_move,
        option_type_battle,
        option_type_mining,
        option_type_monster,
        option_type_buff,
    };
    enum BattleStatus : int64_t { option_type_battle_start = 1, option_type_battle_complete };
    enum MiningStatus : int64_t {
        option_type_mining_start = 1,
        option_type_mining_complete,
        option_type_mining_cancel
    };
    enum MonsterStatus : int64_t {
        option_type_monster_start = 1,
        option_type_monster_complete,
        option_type_monster_error, // somebody else is fighting it
    };
    enum BuildStatus : int64_t { build_status_hide, build_status_show };
    enum Formation : int64_t { type_formation_a = 1, type_formation_b };
    /// Kinds of objects on the roads.
    enum BuildCatalog : int64_t { transmit_catalog = 1, ore_catalog, small_ore_catalog, buff_catalog, monster_catalog };
    /// Columns of `battle_build.arg`. What is in the second one depends on the kind of object.
    enum BuildArg : int { BUILD_ROAD, OTHER_GATE, RESPAWN_SECONDS = 1, MONSTER_GROUP = 1 };
    /// Kinds of buffs that can be picked up there. The other kinds have no effect yet.
    enum BuffCatalog : int64_t { attribute_buff = 1, speed_buff = 4 };

    /// Columns of `battle_buff.arg`. Buffs that make faster only have SPEED_PERCENT.
    enum BuffArg : int { BUFF_ATTRIBUTE, BUFF_PERCENT, BUFF_DURATION, SPEED_PERCENT = 0 };

    static constexpr int64_t ROADS = 3; // 0 is the farthest one

    struct Position
    {
        int64_t road = 0;
        double x = 0, y = 0; // map units, 0 to 16383; y grows into the distance
    };
    static Position posServerToClient(int64_t packed);
    static int64_t posClientToServer(int64_t road, double x, double y);
    static int64_t posClientToServer(const Position& at) { return posClientToServer(at.road, at.x, at.y); }

    struct Direction
    {
        double x = 0, y = 0;
        explicit operator bool() const { return x != 0 || y != 0; }
    };
    static Direction dirServerToClient(int64_t packed);
    static int64_t dirClientToServer(double x, double y);

    struct Moment
    {
        int64_t moveNum = 0, frame = 0;
    };
    static Moment frameServerToClient(int64_t packed);
    static int64_t frameClientToServer(int64_t moveNum, int64_t frame);
};

/// A road of a map: where players can walk, and the objects on it.
struct BattlefieldRoad
{
    using Position = LegendOfEmpireConfig::Position;

    struct Build
    {
        int64_t id = 0;
        Position at;
    };
    std::vector<Build> build;
    std::set<std::pair<int64_t, int64_t>> cells;

    static constexpr double LENGTH = 2272, DEPTH = 240; // map units

    /// Empty when its file is missing or damaged.
    static BattlefieldRoad read(int64_t map, int64_t road);
    const Build* find(int64_t id) const;
    bool isGround(double x, double y) const;
    /// Moves a position. At the edge of the ground it goes along the edge.
    Position walk(const Position& from, const LegendOfEmpireConfig::Direction& dir, double distance) const;
};
