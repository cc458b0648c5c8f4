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

/// Two formations on three roads, and what stands there. Knows no lines: it hears what players want, and tells in its
/// frames what has happened. A column that nobody leads goes its own way.
class Battlefield : public LegendOfEmpireConfig
{
public:
    struct Thing
    {
        const table::BattleBuild* row;
        Position at;
        bool isShown = true;
        double backAt = 0;
        const table::BattleBuff* buff = nullptr; // that lies there
    };
    /// A player with his heroes.
    struct Column
    {
        std::shared_ptr<Player> player;
        int64_t number;
        Formation formation;
        Position at = {};
        Direction dir = {};
        Direction wanted = {}; // as his player points; after a fight he goes on there
        bool isLed = false;    // by his own hand
        bool isFighting = false;
        double restsUntil = 0; // nobody fights it before
        Thing* ore = nullptr;  // that it digs
        double dugAt = 0;
        std::map<const table::BattleBuff*, double> buffs = {}; // until when
        // For a column that goes its own way
        double thinksAt = 0;
        Thing* goal = nullptr; // else the fort of the others

        /// His player has come or gone. While he is expected the column stands.
        void wait(bool isLed);
    };
    using Tell = std::function<void(const msg::BattlefieldFrameNotify&)>;

    static constexpr size_t MOST = 200; // columns

    explicit Battlefield(uint64_t seed);

    /// On the side that needs him more.
    Column& join(std::shared_ptr<Player> player);
    Column* find(std::string_view guid);
    size_t size() const { return columns_.size(); }

    /// 0, or the code with which it is refused.
    int want(Column& column, const Message& request);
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
