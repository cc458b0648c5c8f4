#include "server/Battlefield.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/fights.h"
#include "app/models/logic/constants.h"
#include "server/Server.h"
#include "server/fights.h"
#include "server/fillPlayerInfo.h"
#include "table/spells.pb.h"
#include "vz/Clock.h"
#include "vz/Text.h"

namespace server {

namespace {

constexpr int64_t MAP = 1;
constexpr double FRAME = .1;                             // seconds
constexpr double SPEED = 150;                            // map units a second
constexpr double ATTACK_RANGE = 230, PICKUP_RANGE = 110; // map units
constexpr double FIGHTING_DISTANCE = 95;                 // map units between two that fight
constexpr double FIGHT_SECONDS = 6, PROTECTION_SECONDS = 5;
constexpr double BUFF_SECONDS = 30;    // seconds, unless the buff has a time of its own
constexpr double MONSTER_RESPAWN = 40; // seconds
constexpr int64_t WIN_POINTS = 10, MONSTER_POINTS = 20;

double now()
{
    return vz::Clock::get().now();
}

double distance(const Battlefield::Position& one, const Battlefield::Position& other)
{
    return one.road == other.road ? std::hypot(one.x - other.x, one.y - other.y) : INFINITY;
}

// Positions and directions are sent packed into one number, in both directions alike. The functions for that have the
// names that fit a client, which packs what it sends to the server.
int64_t packed(const Battlefield::Position& at)
{
    return Battlefield::posClientToServer(at);
}
int64_t packed(const Battlefield::Direction& dir)
{
    return Battlefield::dirClientToServer(dir.x, dir.y);
}
Battlefield::Direction unpackedDirection(int64_t dir)
{
    return Battlefield::dirServerToClient(dir);
}

/// Whether a buff does something here: the table also has other kinds.
bool hasEffect(const table::BattleBuff& buff)
{
    return buff.catalog() == Battlefield::attribute_buff || buff.catalog() == Battlefield::speed_buff;
}

double secondsOf(const table::BattleBuff& buff)
{
    return buff.catalog() == Battlefield::attribute_buff ? static_cast<double>(buff.arg(Battlefield::BUFF_DURATION))
                                                         : BUFF_SECONDS;
}

enum MineArgument { MINE_POINTS, MINE_SECONDS }; // columns of `str_arg`

int64_t pointsOf(const Battlefield::MapObject& mine)
{
    return static_cast<int64_t>(vz::toNumber(mine.row->str_arg(MINE_POINTS)).value_or(0));
}

double miningSeconds(const Battlefield::MapObject& mine)
{
    return vz::toNumber(mine.row->str_arg(MINE_SECONDS)).value_or(0);
}

/// What can be done with an object: small mines work like others.
Battlefield::BuildCatalog catalogOf(const Battlefield::MapObject& object)
{
    auto catalog = static_cast<Battlefield::BuildCatalog>(object.row->catalog());
    return catalog == Battlefield::small_ore_catalog ? Battlefield::ore_catalog : catalog;
}

/// The enemy's fort, near the other end of the member's road: where it walks when nobody steers it.
Battlefield::Position enemyFort(const Battlefield::Member& member)
{
    constexpr double FROM_END = 300;
    bool isLeft = member.formation == Battlefield::type_formation_b;
    return {member.at.road, isLeft ? FROM_END : BattlefieldRoad::LENGTH - FROM_END, member.at.y};
}
}

Battlefield::Battlefield(uint64_t seed) : random_(seed), nextFrame_(now())
{
    for (int64_t road = 0; road < ROADS; road++) {
        roads_[road] = BattlefieldRoad::read(MAP, road);
        for (auto& build : roads_[road].build)
            if (auto row = tables().getBattleBuildById(build.id))
                objects_.push_back({row, build.at});
    }
    for (auto& object : objects_)
        show(object);
    frame_.clear_ops(); // players who join get all objects with the room
}

// --- members

void Battlefield::Member::setSteered(bool steered)
{
    constexpr double DECISION_DELAY = 10; // seconds
    isSteered = steered;
    wanted = {}; // whoever comes back isn't holding the joystick yet
    decidesAt = now() + DECISION_DELAY;
}

Battlefield::Member& Battlefield::join(std::shared_ptr<Player> player)
{
    bool isPlayer = !isBot(*player);
    // Players join the side with fewer players, bots the side with fewer members.
    auto sizeOf = [&](Formation side) {
        return std::ranges::count_if(members_, [&](auto& member) {
            bool counts = !isPlayer || !isBot(*member.player);
            return counts && member.formation == side;
        });
    };
    auto side = sizeOf(type_formation_a) <= sizeOf(type_formation_b) ? type_formation_a : type_formation_b;
    auto& member = members_.emplace_back(
        Member{.player = std::move(player), .number = static_cast<int64_t>(members_.size()) + 1, .formation = side});
    member.at = startPosition(side);
    member.protectedUntil = now() + PROTECTION_SECONDS;
    if (isPlayer)
        member.setSteered(false); // until the player's client has connected
    return member;
}

Battlefield::Member* Battlefield::find(std::string_view guid)
{
    auto found = std::ranges::find(
        members_, guid, [](auto& member) -> auto& { return member.player->info().guid(); });
    return found == members_.end() ? nullptr : &*found;
}

msg::BattlefieldMember Battlefield::toMessage(const Member& member) const
{
    auto& info = member.player->info();
    msg::BattlefieldMember message;
    message.set_guid(info.guid());
    message.set_number(member.number);
    fillPlayerInfo(message, info);
    message.set_model(figureOf(*member.player));
    auto& stats = *message.mutable_stats();
    stats.set_pos(packed(member.at));
    stats.set_attack_radius(static_cast<int64_t>(ATTACK_RANGE));
    stats.set_speed(static_cast<int64_t>(speedOf(member)));
    stats.set_dir(packed(member.dir));
    return message;
}

msg::BattlefieldRoom Battlefield::room() const
{
    msg::BattlefieldRoom room;
    room.set_map_idx(MAP);
    for (auto& member : members_)
        *(member.formation == type_formation_a ? room.add_team_a() : room.add_team_b()) = toMessage(member);
    for (auto& object : objects_) {
        auto& status = *room.mutable_room_stats()->add_builds();
        status.set_id(object.row->id());
        status.set_show(object.isShown);
        if (object.buff)
            status.add_args(object.buff->id());
    }
    return room;
}

Battlefield::Position Battlefield::startPosition(Formation formation)
{
    constexpr double FROM_EDGE = 230, WIDE = 150, MARGIN = 30;
    double x = FROM_EDGE + random_.real() * WIDE;
    return {random_.between(0, ROADS - 1), formation == type_formation_a ? x : BattlefieldRoad::LENGTH - x,
            MARGIN + random_.real() * (BattlefieldRoad::DEPTH - 2 * MARGIN)};
}

/// Whether a fight with this member can begin.
bool Battlefield::isFree(const Member& member) const
{
    return !member.isFighting && now() >= member.protectedUntil;
}

double Battlefield::speedOf(const Member& member) const
{
    double bonus = 0;
    for (auto [buff, until] : member.buffs)
        if (buff->catalog() == speed_buff && now() < until)
            bonus += static_cast<double>(buff->arg(SPEED_PERCENT)) / 100;
    return SPEED * (1 + bonus);
}

// --- time

void Battlefield::step(const Send& send)
{
    constexpr double MAX_BEHIND = 2; // seconds; what was missed before that is skipped
    // Computing a fight takes a while, so there is at most one in a step.
    if (!fights_.empty() && now() >= fights_.front().ends) {
        auto fight = fights_.front();
        fights_.pop_front();
        fight.monster ? finishMonsterFight(fight) : finishFight(fight);
    }
    for (nextFrame_ = std::max(nextFrame_, now() - MAX_BEHIND); nextFrame_ <= now(); nextFrame_ += FRAME) {
        advance();
        frame_.set_frame(frame_.frame() + 1);
        frame_.set_points_a(points(type_formation_a));
        frame_.set_points_b(points(type_formation_b));
        send(frame_);
        frame_.clear_ops();
    }
}

/// One frame: objects come back, and members walk, mine and, without a player, decide what to do.
void Battlefield::advance()
{
    for (auto& object : objects_)
        if (!object.isShown && now() >= object.respawnsAt)
            show(object);
    for (auto& member : members_) {
        if (member.isFighting)
            continue;
        walk(member);
        if (member.mine && now() >= member.minesUntil)
            stopMining(member, option_type_mining_complete);
        if (!member.isSteered && !member.mine && now() >= member.decidesAt)
            decideMove(member);
    }
}

void Battlefield::walk(Member& member)
{
    if (member.dir)
        member.at = roads_[member.at.road].walk(member.at, member.dir, speedOf(member) * FRAME);
}

msg::BattlefieldOp& Battlefield::addOperation(OptionType type)
{
    auto& op = *frame_.add_ops();
    op.set_catalog(type);
    return op;
}

// --- objects on the map

Battlefield::MapObject* Battlefield::findObject(int64_t id)
{
    auto found = std::ranges::find(objects_, id, [](auto& object) { return object.row->id(); });
    return found == objects_.end() ? nullptr : &*found;
}

/// Puts an object on the map. Each time that a buff comes back, it is another one.
void Battlefield::show(MapObject& object)
{
    object.isShown = true;
    if (object.row->catalog() == buff_catalog) {
        std::vector<const table::BattleBuff*> buffs;
        for (auto& buff : tables().getTable<table::BattleBuff>())
            if (hasEffect(buff))
                buffs.push_back(&buff);
        object.buff = buffs.empty() ? nullptr : random_.oneOf(buffs);
    }
    auto& op = *addOperation(option_type_build).mutable_build_op();
    op.set_id(object.row->id());
    op.set_event(build_status_show);
    if (object.buff)
        op.add_args(object.buff->id());
}

void Battlefield::hide(MapObject& object, double seconds)
{
    object.isShown = false;
    object.respawnsAt = now() + seconds;
    auto& op = *addOperation(option_type_build).mutable_build_op();
    op.set_id(object.row->id());
    op.set_event(build_status_hide);
}

// --- requests

int Battlefield::handleRequest(Member& member, const Message& request)
{
    if (auto move = dynamic_cast<const msg::BattlefieldMoveReq*>(&request)) {
        member.wanted = unpackedDirection(move->dir()); // during a fight it applies afterwards
        if (!member.isFighting)
            turn(member, member.wanted);
        return 0;
    }
    if (member.isFighting)
        return proto::NOT_YET;
    if (auto portal = dynamic_cast<const msg::BattlefieldTransferReq*>(&request))
        return useObject(member, findObject(portal->id()), transmit_catalog);
    if (auto mine = dynamic_cast<const msg::BattlefieldCollectReq*>(&request))
        return useObject(member, findObject(mine->id()), ore_catalog);
    if (auto buff = dynamic_cast<const msg::BattlefieldGetBuffReq*>(&request))
        return useObject(member, findObject(buff->id()), buff_catalog);
    if (auto monster = dynamic_cast<const msg::BattlefieldFightNpcReq*>(&request))
        return useObject(member, findObject(monster->id()), monster_catalog);
    if (auto foe = dynamic_cast<const msg::BattlefieldFightReq*>(&request))
        return fight(member, find(foe->guid()));
    return proto::NOT_FOUND;
}

/// Lets a member walk in another direction, or stop with the direction 0, 0. Either ends its mining. The direction's
/// length is limited to 1, so that a client can't make its player faster.
void Battlefield::turn(Member& member, const Direction& dir)
{
    stopMining(member, option_type_mining_cancel);
    double length = std::max(1., std::hypot(dir.x, dir.y));
    member.dir = {dir.x / length, dir.y / length};
    auto& op = *addOperation(option_type_move).mutable_move_op();
    op.set_number(member.number);
    op.set_pos(packed(member.at));
    op.set_dir(packed(member.dir));
    op.set_speed(static_cast<int64_t>(speedOf(member)));
}

int Battlefield::useObject(Member& member, MapObject* object, BuildCatalog asked)
{
    if (!object || catalogOf(*object) != asked)
        return proto::NOT_FOUND;
    if (distance(member.at, object->at) > PICKUP_RANGE)
        return proto::NOT_YET;
    if (asked == monster_catalog)
        return fight(member, *object); // also answers when the monster isn't there
    if (!object->isShown)
        return proto::NOT_YET;
    return asked == transmit_catalog ? usePortal(member, *object)
           : asked == ore_catalog    ? startMining(member, *object)
                                     : pickUp(member, *object);
}

int Battlefield::usePortal(Member& member, const MapObject& portal)
{
    auto other = findObject(portal.row->arg(OTHER_GATE));
    if (!other)
        return proto::NOT_FOUND;
    stop(member);
    member.at = other->at;
    auto& op = *addOperation(option_type_transmit).mutable_transfer_op();
    op.set_number(member.number);
    op.set_id(portal.row->id());
    return 0;
}

int Battlefield::startMining(Member& member, MapObject& mine)
{
    if (std::ranges::any_of(members_, [&](auto& other) { return other.mine == &mine; }))
        return proto::ALREADY_DONE;
    stop(member);
    member.mine = &mine;
    member.minesUntil = now() + miningSeconds(mine);
    auto& op = *addOperation(option_type_mining).mutable_collect_op();
    op.set_status(option_type_mining_start);
    op.set_number(member.number);
    return 0;
}

void Battlefield::stopMining(Member& member, MiningStatus how)
{
    auto mine = std::exchange(member.mine, nullptr);
    if (!mine)
        return;
    auto& op = *addOperation(option_type_mining).mutable_collect_op();
    op.set_status(how);
    op.set_number(member.number);
    if (how != option_type_mining_complete)
        return;
    addPoints(member, pointsOf(*mine));
    hide(*mine, static_cast<double>(mine->row->arg(RESPAWN_SECONDS)));
}

int Battlefield::pickUp(Member& member, MapObject& object)
{
    if (!object.buff)
        return proto::NOT_FOUND;
    auto& buff = *object.buff;
    member.buffs[&buff] = now() + secondsOf(buff);
    auto& op = *addOperation(option_type_buff).mutable_get_buff_op();
    op.set_number(member.number);
    op.set_buff(buff.id());
    op.set_seconds(static_cast<int64_t>(secondsOf(buff)));
    hide(object, static_cast<double>(object.row->arg(RESPAWN_SECONDS)));
    turn(member, member.dir); // sends the new speed
    return 0;
}

// --- fights

/// Begins a fight with an enemy nearby. Its result is computed when its time is over, in `finishFight`.
int Battlefield::fight(Member& attacker, Member* defender)
{
    if (!defender || defender->formation == attacker.formation)
        return proto::NOT_FOUND;
    if (!isFree(attacker) || !isFree(*defender) || distance(attacker.at, defender->at) > ATTACK_RANGE)
        return proto::NOT_YET;
    // The attacker steps up to the defender.
    double x = defender->at.x + (attacker.at.x <= defender->at.x ? -FIGHTING_DISTANCE : FIGHTING_DISTANCE);
    if (roads_[defender->at.road].isGround(x, defender->at.y))
        attacker.at = {defender->at.road, x, defender->at.y};
    for (auto member : {&attacker, defender}) {
        stop(*member);
        member->isFighting = true;
    }
    fights_.push_back({.ends = now() + FIGHT_SECONDS, .attacker = &attacker, .defender = defender, .monster = nullptr});
    auto& op = *addOperation(option_type_battle).mutable_fight_op();
    op.set_status(option_type_battle_start);
    op.set_attacker(attacker.number);
    op.set_defender(defender->number);
    return 0;
}

/// Begins a fight with a monster, unless somebody else already fights it or has beaten it. All players are told whether
/// the fight has begun or the monster is taken, so the request itself never fails.
int Battlefield::fight(Member& attacker, MapObject& monster)
{
    bool isTaken = !monster.isShown || std::ranges::find(fights_, &monster, &Fight::monster) != fights_.end();
    auto& op = *addOperation(option_type_monster).mutable_fight_npc_op();
    op.set_status(isTaken ? option_type_monster_error : option_type_monster_start);
    op.set_number(attacker.number);
    if (isTaken)
        return 0;
    stop(attacker);
    attacker.isFighting = true;
    fights_.push_back({.ends = now() + FIGHT_SECONDS, .attacker = &attacker, .defender = nullptr, .monster = &monster});
    return 0;
}

/// The team, with the buffs that the member has picked up.
msg::FightTeamInfo Battlefield::teamOf(const Member& member) const
{
    auto team = server::teamOf(*member.player, LINEUP_TYPE_MAIN);
    for (auto [buff, until] : member.buffs) {
        if (buff->catalog() != attribute_buff || now() >= until)
            continue;
        for (auto& unit : *team.mutable_units())
            for (auto& attribute : *unit.mutable_attrs())
                if (attribute.type() == buff->arg(BUFF_ATTRIBUTE))
                    attribute.set_value(attribute.value() * (1 + static_cast<double>(buff->arg(BUFF_PERCENT)) / 100));
    }
    return team;
}

/// Computes the fight, tells everybody the result, and sends the loser back to the start.
void Battlefield::finishFight(const Fight& fight)
{
    auto &attacker = *fight.attacker, &defender = *fight.defender;
    auto& server = attacker.player->server;
    auto arg = fightBetween(FIGHT_TYPE_CROSS_SERVER, teamOf(attacker), teamOf(defender), random_);
    auto results = computeFight(arg); // empty if the engine refuses a team
    bool hasPlayer = !isBot(*attacker.player) || !isBot(*defender.player);
    if (hasPlayer) // only such fights can be watched again
        keepReport(server, arg, results);
    bool isWon = !results.empty() && results[0].result() == FIGHT_WIN; // by the attacker
    addPoints(isWon ? attacker : defender, WIN_POINTS);

    auto& op = *addOperation(option_type_battle).mutable_fight_op();
    op.set_status(option_type_battle_complete);
    op.set_attacker(attacker.number);
    op.set_defender(defender.number);
    op.mutable_fight_result()->set_result(isWon ? FIGHT_WIN : FIGHT_FAIL);
    if (hasPlayer && !results.empty())
        op.mutable_fight_result()->set_reporter_id(results[0].reporter_id());
    for (auto member : {&attacker, &defender}) {
        member->isFighting = false;
        member->protectedUntil = now() + PROTECTION_SECONDS;
    }
    sendToStart(isWon ? defender : attacker);
    for (auto member : {&attacker, &defender})
        resume(*member);
}

void Battlefield::resume(Member& member)
{
    if (member.isSteered && !member.isFighting && !member.mine)
        turn(member, member.wanted);
}

void Battlefield::finishMonsterFight(const Fight& fight)
{
    auto& member = *fight.attacker;
    auto arg = fightBetween(FIGHT_TYPE_CROSS_SERVER, teamOf(member), {}, random_);
    auto& monsters = *arg.mutable_defenders(0)->mutable_team_info(); // the empty team
    monsters.set_source(logic::TEAM_SOURCE_NPC_GROUP);
    monsters.set_refer(fight.monster->row->arg(MONSTER_GROUP));
    arg.mutable_options(0)->set_fight_env(logic::FIGHT_ENV_PVE);
    bool isWon = server::isWon(arg, computeFight(arg));
    member.isFighting = false;
    member.protectedUntil = now() + PROTECTION_SECONDS;
    auto& op = *addOperation(option_type_monster).mutable_fight_npc_op();
    op.set_status(option_type_monster_complete);
    op.set_number(member.number);
    if (isWon) {
        addPoints(member, MONSTER_POINTS);
        hide(*fight.monster, MONSTER_RESPAWN);
    } else {
        sendToStart(member);
    }
    resume(member);
}

void Battlefield::sendToStart(Member& member)
{
    member.at = startPosition(member.formation);
    stop(member);
}

// --- members that act automatically

Battlefield::Member* Battlefield::nearestEnemy(const Member& member)
{
    Member* nearest = nullptr;
    double least = ATTACK_RANGE;
    for (auto& other : members_) {
        if (other.formation == member.formation || !isFree(other))
            continue;
        if (double away = distance(member.at, other.at); away <= least) {
            least = away;
            nearest = &other;
        }
    }
    return nearest;
}

/// Chooses an object on the member's road: always when it has reached the enemy's fort, elsewhere by chance. Null when
/// it goes on to the fort.
Battlefield::MapObject* Battlefield::chooseGoal(const Member& member, const Position& fort)
{
    constexpr double EXPLORE_CHANCE = .6;
    std::vector<MapObject*> objects;
    for (auto& object : objects_)
        if (object.isShown && object.at.road == member.at.road && distance(member.at, object.at) > PICKUP_RANGE)
            objects.push_back(&object);
    bool looksAround = distance(member.at, fort) <= PICKUP_RANGE || random_.real() < EXPLORE_CHANCE;
    return !objects.empty() && looksAround ? random_.oneOf(objects) : nullptr;
}

/// What a member does that nobody steers: it attacks an enemy nearby, or uses the object that it has reached, or walks
/// on to another object on its road or to the enemy's fort.
void Battlefield::decideMove(Member& member)
{
    constexpr double FIGHT_CHANCE = .4;
    member.decidesAt = now() + .5 + random_.real();
    if (isFree(member) && random_.real() < FIGHT_CHANCE && fight(member, nearestEnemy(member)) == 0)
        return;
    auto& goal = member.goal;
    if (goal && distance(member.at, goal->at) <= PICKUP_RANGE) {
        useObject(member, goal, catalogOf(*goal));
        goal = nullptr;
        return;
    }
    auto fort = enemyFort(member);
    bool canReachGoal = goal && goal->isShown && goal->at.road == member.at.road;
    if (!canReachGoal)
        goal = chooseGoal(member, fort);
    walkTo(member, goal ? goal->at : fort);
}

void Battlefield::walkTo(Member& member, const Position& to)
{
    double x = to.x - member.at.x, y = to.y - member.at.y, length = std::max(1., std::hypot(x, y));
    member.decidesAt = std::min(member.decidesAt, now() + length / speedOf(member)); // on arrival at the latest
    constexpr double SAME_DIRECTION = .99; // cosine of the angle: the member walks there already
    if (member.dir.x * x / length + member.dir.y * y / length < SAME_DIRECTION)
        turn(member, {x / length, y / length});
}

}
