#pragma once
#include "app/rules/battlefield.h"
#include "message/battlefield.pb.h"
#include "server/Player.h"
#include "vz/Random.h"
#include <array>
#include <deque>
#include <functional>

namespace table {
class BattleBuff;
class BattleBuild;
}

namespace server {

/// Two sides on three roads, and the things that stand there. It knows no connections: it is told what players want,
/// and sends frames with what has happened. A column without a player acts by itself.
class Battlefield : public LegendOfEmpireConfig
{
public:
    struct Thing
    {
        const table::BattleBuild* row;
        Position at;
        bool isShown = true;
        double respawnsAt = 0;
        const table::BattleBuff* buff = nullptr; // that lies there
    };
    /// A player or a bot on the battlefield, with all heroes.
    struct Column
    {
        std::shared_ptr<Player> player;
        int64_t number;
        Formation formation;
        Position at = {};
        Direction dir = {};
        Direction wanted = {}; // where the player points; the column goes on there after a fight
        bool isLed = false;    // by its player
        bool isFighting = false;
        double protectedUntil = 0; // it can't be attacked before that
        Thing* ore = nullptr;      // that it digs
        double digsUntil = 0;
        std::map<const table::BattleBuff*, double> buffs = {}; // until when
        // For a column that acts by itself
        double thinksAt = 0;
        Thing* goal = nullptr; // null: the enemy's fort

        /// The player has come or gone. The column then waits a while before it acts by itself.
        void setLed(bool isLed);
    };
    using Tell = std::function<void(const msg::BattlefieldFrameNotify&)>;

    static constexpr size_t MAXIMUM = 200; // columns

    explicit Battlefield(uint64_t seed);

    /// Adds a column on the side that has fewer.
    Column& join(std::shared_ptr<Player> player);
    Column* find(std::string_view guid);
    size_t size() const { return columns_.size(); }

    /// 0, or the error code.
    int handleRequest(Column& column, const Message& request);
    void step(const Tell& tell);

    msg::BattlefieldRoom room() const;
    msg::BattlefieldMember memberOf(const Column& column) const;
    int64_t points(Formation formation) const { return points_[formation - type_formation_a]; }

private:
    struct Fight
    {
        double ends;
        Column* attacker;
        Column* defender; // or a monster
        Thing* monster;
    };

    void advance();
    void walk(Column& column);
    void think(Column& column);
    void setOut(Column& column, const Position& to);
    void turn(Column& column, const Direction& dir);
    int use(Column& column, Thing* thing, BuildCatalog asked);
    int pass(Column& column, const Thing& gate);
    int dig(Column& column, Thing& ore);
    void stopDigging(Column& column, MiningStatus how);
    int pickUp(Column& column, Thing& place);
    int fight(Column& attacker, Column* defender);
    int fight(Column& attacker, Thing& monster);
    void decide(const Fight& fight);
    void decideMonster(const Fight& fight);
    void sendHome(Column& column);
    void goOn(Column& column);
    void hide(Thing& thing, double seconds);
    void show(Thing& thing);
    void win(const Column& column, int64_t points) { points_[column.formation - type_formation_a] += points; }

    Column* nearestFoe(const Column& column);
    bool isFree(const Column& column) const;
    double speedOf(const Column& column) const;
    Position homeOf(Formation formation);
    Thing* thing(int64_t id);
    msg::BattlefieldOp& add(OptionType type);
    msg::FightTeamInfo teamOf(const Column& column) const;

    vz::Random chance_;
    std::array<BattlefieldRoad, ROADS> roads_;
    std::deque<Column> columns_;
    std::deque<Thing> things_;
    std::deque<Fight> fights_; // who began first ends first
    std::array<int64_t, 2> points_{};
    msg::BattlefieldFrameNotify frame_;
    double next_;
};

}
