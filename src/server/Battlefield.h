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

/// A fight of two sides on three roads. It has no connections: it handles requests, and sends frames that say what has
/// happened. Bots, and players whose connection is lost, act automatically.
class Battlefield : public LegendOfEmpireConfig
{
public:
    /// Something on the map that can be used: a portal, a mine, a buff or a monster.
    struct MapObject
    {
        const table::BattleBuild* row;
        Position at;
        bool isShown = true;
        double respawnsAt = 0;
        const table::BattleBuff* buff = nullptr; // if it is one
    };
    /// A player or a bot on the battlefield, with all heroes.
    struct Member
    {
        std::shared_ptr<Player> player;
        int64_t number;
        Formation formation;
        Position at = {};
        Direction dir = {};
        Direction wanted = {};  // what the player last asked for; it applies again after a fight
        bool isSteered = false; // by its player; otherwise it acts automatically
        bool isFighting = false;
        double protectedUntil = 0; // until then it can't be attacked
        MapObject* mine = nullptr; // in which it is working
        double minesUntil = 0;
        std::map<const table::BattleBuff*, double> buffs = {}; // until when
        // For acting automatically
        double decidesAt = 0;
        MapObject* goal = nullptr; // null: the enemy's fort

        /// To be called when the player connects or disconnects. Without a player, the member acts automatically after
        /// a while.
        void setSteered(bool isSteered);
    };
    using Send = std::function<void(const msg::BattlefieldFrameNotify&)>;

    static constexpr size_t MAXIMUM = 200; // members

    explicit Battlefield(uint64_t seed);

    /// Adds a member on the side that has fewer.
    Member& join(std::shared_ptr<Player> player);
    Member* find(std::string_view guid);
    size_t size() const { return members_.size(); }

    /// 0, or the error code.
    int handleRequest(Member& member, const Message& request);
    /// Lets a member walk on after a fight, as its player last asked to. One whose player is just back stands still, or
    /// goes on with its fight or its mining.
    void resume(Member& member);
    void step(const Send& send);

    msg::BattlefieldRoom room() const;
    msg::BattlefieldMember toMessage(const Member& member) const;
    int64_t points(Formation formation) const { return points_[formation - type_formation_a]; }

private:
    struct Fight
    {
        double ends;
        Member* attacker;
        Member* defender;   // null in a fight against a monster
        MapObject* monster; // null in a fight between members
    };

    void advance();
    void walk(Member& member);
    void decideMove(Member& member);
    MapObject* chooseGoal(const Member& member, const Position& fort);
    void walkTo(Member& member, const Position& to);
    void turn(Member& member, const Direction& dir);
    void stop(Member& member) { turn(member, {}); }
    int useObject(Member& member, MapObject* object, BuildCatalog asked);
    int usePortal(Member& member, const MapObject& portal);
    int startMining(Member& member, MapObject& mine);
    void stopMining(Member& member, MiningStatus how);
    int pickUp(Member& member, MapObject& object);
    int fight(Member& attacker, Member* defender);
    int fight(Member& attacker, MapObject& monster);
    void finishFight(const Fight& fight);
    void finishMonsterFight(const Fight& fight);
    void sendToStart(Member& member);
    void hide(MapObject& object, double seconds);
    void show(MapObject& object);
    void addPoints(const Member& member, int64_t points) { points_[member.formation - type_formation_a] += points; }

    Member* nearestEnemy(const Member& member);
    bool isFree(const Member& member) const;
    double speedOf(const Member& member) const;
    Position startPosition(Formation formation);
    MapObject* findObject(int64_t id);
    msg::BattlefieldOp& addOperation(OptionType type);
    msg::FightTeamInfo teamOf(const Member& member) const;

    vz::Random random_;
    std::array<BattlefieldRoad, ROADS> roads_;
    std::deque<Member> members_;
    std::deque<MapObject> objects_;
    std::deque<Fight> fights_; // the oldest first
    std::array<int64_t, 2> points_{};
    msg::BattlefieldFrameNotify frame_;
    double nextFrame_;
};

}
