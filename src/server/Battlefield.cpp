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
constexpr double FRAME = .1;                // seconds
constexpr double SPEED = 150;               // map units a second
constexpr double REACH = 230, BESIDE = 110; // map units: from where one can attack, and pick up something
constexpr double APART = 95;                // map units between two that fight
constexpr double FIGHT_SECONDS = 6, PROTECTION_SECONDS = 5; // seconds
constexpr double BUFF_SECONDS = 30;                         // seconds, unless the buff has a time of its own
constexpr double MONSTER_RESPAWN = 40;                      // seconds
constexpr int64_t FOR_WIN = 10, MONSTER_POINTS = 20;        // points

double now()
{
    return vz::Clock::get().now();
}

double distance(const Battlefield::Position& one, const Battlefield::Position& other)
{
    return one.road == other.road ? std::hypot(one.x - other.x, one.y - other.y) : INFINITY;
}

double secondsOf(const table::BattleBuff& buff)
{
    return buff.catalog() == Battlefield::attribute_buff ? static_cast<double>(buff.arg(2)) : BUFF_SECONDS;
}

/// The number in a text argument.
int64_t numberAt(const table::BattleBuild& row, int place)
{
    return static_cast<int64_t>(vz::toNumber(row.str_arg(place)).value_or(0));
}

}

Battlefield::Battlefield(uint64_t seed) : chance_(seed), next_(now())
{
    for (int64_t road = 0; road < ROADS; road++) {
        roads_[road] = BattlefieldRoad::read(MAP, road);
        for (auto& build : roads_[road].build)
            if (auto row = tables().getBattleBuildById(build.id))
                things_.push_back({row, build.at});
    }
    for (auto& thing : things_)
        show(thing);
    frame_.clear_ops();
}

// --- columns

void Battlefield::Column::setLed(bool led)
{
    constexpr double PATIENCE = 10; // seconds
    isLed = led;
    thinksAt = now() + PATIENCE;
}

Battlefield::Column& Battlefield::join(std::shared_ptr<Player> player)
{
    // Players join the side with fewer players, bots the side with fewer columns.
    auto count = [&](Formation side, bool onlyPlayers) {
        return std::ranges::count_if(columns_, [&](auto& column) {
            return column.formation == side && !(onlyPlayers && Residents::isOne(*column.player));
        });
    };
    bool isPlayer = !Residents::isOne(*player);
    auto side =
        count(type_formation_a, isPlayer) <= count(type_formation_b, isPlayer) ? type_formation_a : type_formation_b;
    auto& column = columns_.emplace_back(
        Column{.player = std::move(player), .number = static_cast<int64_t>(columns_.size()) + 1, .formation = side});
    column.at = homeOf(side);
    column.protectedUntil = now() + PROTECTION_SECONDS;
    if (isPlayer)
        column.setLed(false);
    return column;
}

Battlefield::Column* Battlefield::find(std::string_view guid)
{
    auto found = std::ranges::find(
        columns_, guid, [](auto& column) -> auto& { return column.player->info().guid(); });
    return found == columns_.end() ? nullptr : &*found;
}

msg::BattlefieldMember Battlefield::memberOf(const Column& column) const
{
    auto& info = column.player->info();
    msg::BattlefieldMember member;
    member.set_guid(info.guid());
    member.set_number(column.number);
    fillPlayerInfo(member, info);
    member.set_model(figureOf(*column.player));
    auto& stats = *member.mutable_stats();
    stats.set_pos(posClientToServer(column.at));
    stats.set_attack_radius(static_cast<int64_t>(REACH));
    stats.set_speed(static_cast<int64_t>(speedOf(column)));
    stats.set_dir(dirClientToServer(column.dir.x, column.dir.y));
    return member;
}

msg::BattlefieldRoom Battlefield::room() const
{
    msg::BattlefieldRoom room;
    room.set_map_idx(MAP);
    for (auto& column : columns_)
        *(column.formation == type_formation_a ? room.add_team_a() : room.add_team_b()) = memberOf(column);
    for (auto& thing : things_) {
        auto& status = *room.mutable_room_stats()->add_builds();
        status.set_id(thing.row->id());
        status.set_show(thing.isShown);
        if (thing.buff)
            status.add_args(thing.buff->id());
    }
    return room;
}

Battlefield::Position Battlefield::homeOf(Formation formation)
{
    constexpr double FROM_EDGE = 230, WIDE = 150, MARGIN = 30;
    double x = FROM_EDGE + chance_.real() * WIDE;
    return {chance_.between(0, ROADS - 1), formation == type_formation_a ? x : BattlefieldRoad::LENGTH - x,
            MARGIN + chance_.real() * (BattlefieldRoad::DEPTH - 2 * MARGIN)};
}

bool Battlefield::isFree(const Column& column) const
{
    return !column.isFighting && now() >= column.protectedUntil;
}

double Battlefield::speedOf(const Column& column) const
{
    double more = 0;
    for (auto [buff, until] : column.buffs)
        if (buff->catalog() == speed_buff && now() < until)
            more += static_cast<double>(buff->arg(0)) / 100;
    return SPEED * (1 + more);
}

// --- time

void Battlefield::step(const Tell& tell)
{
    constexpr double MAX_BEHIND = 2; // seconds; what was missed before that is skipped
    // Computing a fight takes a while, so there is at most one in a step.
    if (!fights_.empty() && now() >= fights_.front().ends) {
        auto fight = fights_.front();
        fights_.pop_front();
        fight.monster ? decideMonster(fight) : decide(fight);
    }
    for (next_ = std::max(next_, now() - MAX_BEHIND); next_ <= now(); next_ += FRAME) {
        advance();
        frame_.set_frame(frame_.frame() + 1);
        frame_.set_points_a(points(type_formation_a));
        frame_.set_points_b(points(type_formation_b));
        tell(frame_);
        frame_.clear_ops();
    }
}

void Battlefield::advance()
{
    for (auto& thing : things_)
        if (!thing.isShown && now() >= thing.respawnsAt)
            show(thing);
    for (auto& column : columns_) {
        if (column.isFighting)
            continue;
        walk(column);
        if (column.ore && now() >= column.digsUntil)
            stopDigging(column, option_type_mining_complete);
        if (!column.isLed && !column.ore && now() >= column.thinksAt)
            think(column);
    }
}

void Battlefield::walk(Column& column)
{
    if (column.dir)
        column.at = roads_[column.at.road].walk(column.at, column.dir, speedOf(column) * FRAME);
}

msg::BattlefieldOp& Battlefield::add(OptionType type)
{
    auto& op = *frame_.add_ops();
    op.set_catalog(type);
    return op;
}

// --- things on the roads

Battlefield::Thing* Battlefield::thing(int64_t id)
{
    auto found = std::ranges::find(things_, id, [](auto& thing) { return thing.row->id(); });
    return found == things_.end() ? nullptr : &*found;
}

void Battlefield::show(Thing& thing)
{
    thing.isShown = true;
    if (thing.row->catalog() == buff_catalog) {
        std::vector<const table::BattleBuff*> buffs;
        for (auto& buff : tables().getTable<table::BattleBuff>())
            if (buff.catalog() == attribute_buff || buff.catalog() == speed_buff)
                buffs.push_back(&buff);
        thing.buff = buffs.empty() ? nullptr : chance_.oneOf(buffs);
    }
    auto& op = *add(option_type_build).mutable_build_op();
    op.set_id(thing.row->id());
    op.set_event(build_status_show);
    if (thing.buff)
        op.add_args(thing.buff->id());
}

void Battlefield::hide(Thing& thing, double seconds)
{
    thing.isShown = false;
    thing.respawnsAt = now() + seconds;
    auto& op = *add(option_type_build).mutable_build_op();
    op.set_id(thing.row->id());
    op.set_event(build_status_hide);
}

// --- requests

int Battlefield::handleRequest(Column& column, const Message& request)
{
    if (auto move = dynamic_cast<const msg::BattlefieldMoveReq*>(&request)) {
        column.wanted = dirServerToClient(move->dir());
        if (!column.isFighting)
            turn(column, column.wanted);
        return 0;
    }
    if (column.isFighting)
        return proto::NOT_YET;
    if (auto gate = dynamic_cast<const msg::BattlefieldTransferReq*>(&request))
        return use(column, thing(gate->id()), transmit_catalog);
    if (auto ore = dynamic_cast<const msg::BattlefieldCollectReq*>(&request))
        return use(column, thing(ore->id()), ore_catalog);
    if (auto buff = dynamic_cast<const msg::BattlefieldGetBuffReq*>(&request))
        return use(column, thing(buff->id()), buff_catalog);
    if (auto monster = dynamic_cast<const msg::BattlefieldFightNpcReq*>(&request))
        return use(column, thing(monster->id()), monster_catalog);
    if (auto foe = dynamic_cast<const msg::BattlefieldFightReq*>(&request))
        return fight(column, find(foe->guid()));
    return proto::NOT_FOUND;
}

/// Cuts the direction to a length of 1, so that a client can't make its player faster.
void Battlefield::turn(Column& column, const Direction& dir)
{
    stopDigging(column, option_type_mining_cancel);
    double length = std::max(1., std::hypot(dir.x, dir.y));
    column.dir = {dir.x / length, dir.y / length};
    auto& op = *add(option_type_move).mutable_move_op();
    op.set_number(column.number);
    op.set_pos(posClientToServer(column.at));
    op.set_dir(dirClientToServer(column.dir.x, column.dir.y));
    op.set_speed(static_cast<int64_t>(speedOf(column)));
}

int Battlefield::use(Column& column, Thing* thing, BuildCatalog asked)
{
    int64_t catalog = thing ? thing->row->catalog() : 0;
    if (catalog == small_ore_catalog)
        catalog = ore_catalog;
    if (catalog != asked)
        return proto::NOT_FOUND;
    if (distance(column.at, thing->at) > BESIDE)
        return proto::NOT_YET;
    if (asked == monster_catalog)
        return fight(column, *thing);
    if (!thing->isShown)
        return proto::NOT_YET;
    return asked == transmit_catalog ? pass(column, *thing)
           : asked == ore_catalog    ? dig(column, *thing)
                                     : pickUp(column, *thing);
}

int Battlefield::pass(Column& column, const Thing& gate)
{
    auto other = thing(gate.row->arg(1));
    if (!other)
        return proto::NOT_FOUND;
    turn(column, {});
    column.at = other->at;
    auto& op = *add(option_type_transmit).mutable_transfer_op();
    op.set_number(column.number);
    op.set_id(gate.row->id());
    return 0;
}

int Battlefield::dig(Column& column, Thing& ore)
{
    if (std::ranges::any_of(columns_, [&](auto& other) { return other.ore == &ore; }))
        return proto::ALREADY_DONE;
    turn(column, {});
    column.ore = &ore;
    column.digsUntil = now() + static_cast<double>(numberAt(*ore.row, 1));
    auto& op = *add(option_type_mining).mutable_collect_op();
    op.set_status(option_type_mining_start);
    op.set_number(column.number);
    return 0;
}

void Battlefield::stopDigging(Column& column, MiningStatus how)
{
    auto ore = std::exchange(column.ore, nullptr);
    if (!ore)
        return;
    auto& op = *add(option_type_mining).mutable_collect_op();
    op.set_status(how);
    op.set_number(column.number);
    if (how != option_type_mining_complete)
        return;
    win(column, numberAt(*ore->row, 0));
    hide(*ore, static_cast<double>(ore->row->arg(1)));
}

int Battlefield::pickUp(Column& column, Thing& place)
{
    if (!place.buff)
        return proto::NOT_FOUND;
    auto& buff = *place.buff;
    column.buffs[&buff] = now() + secondsOf(buff);
    auto& op = *add(option_type_buff).mutable_get_buff_op();
    op.set_number(column.number);
    op.set_buff(buff.id());
    op.set_seconds(static_cast<int64_t>(secondsOf(buff)));
    hide(place, static_cast<double>(place.row->arg(1)));
    turn(column, column.dir); // tells the new speed
    return 0;
}

// --- fights

int Battlefield::fight(Column& attacker, Column* defender)
{
    if (!defender || defender->formation == attacker.formation)
        return proto::NOT_FOUND;
    if (!isFree(attacker) || !isFree(*defender) || distance(attacker.at, defender->at) > REACH)
        return proto::NOT_YET;
    // The attacker steps up to the defender.
    double x = defender->at.x + (attacker.at.x <= defender->at.x ? -APART : APART);
    if (roads_[defender->at.road].isGround(x, defender->at.y))
        attacker.at = {defender->at.road, x, defender->at.y};
    for (auto column : {&attacker, defender}) {
        turn(*column, {});
        column->isFighting = true;
    }
    fights_.push_back({now() + FIGHT_SECONDS, &attacker, defender, nullptr});
    auto& op = *add(option_type_battle).mutable_fight_op();
    op.set_status(option_type_battle_start);
    op.set_attacker(attacker.number);
    op.set_defender(defender->number);
    return 0;
}

int Battlefield::fight(Column& attacker, Thing& monster)
{
    bool isTaken = !monster.isShown || std::ranges::find(fights_, &monster, &Fight::monster) != fights_.end();
    auto& op = *add(option_type_monster).mutable_fight_npc_op();
    op.set_status(isTaken ? option_type_monster_error : option_type_monster_start);
    op.set_number(attacker.number);
    if (isTaken)
        return 0;
    turn(attacker, {});
    attacker.isFighting = true;
    fights_.push_back({now() + FIGHT_SECONDS, &attacker, nullptr, &monster});
    return 0;
}

/// The team, with the buffs that the column has picked up.
msg::FightTeamInfo Battlefield::teamOf(const Column& column) const
{
    auto team = server::teamOf(*column.player, LINEUP_TYPE_MAIN);
    for (auto [buff, until] : column.buffs) {
        if (buff->catalog() != attribute_buff || now() >= until)
            continue;
        for (auto& unit : *team.mutable_units())
            for (auto& attribute : *unit.mutable_attrs())
                if (attribute.type() == buff->arg(0))
                    attribute.set_value(attribute.value() * (1 + static_cast<double>(buff->arg(1)) / 100));
    }
    return team;
}

/// A side without heroes loses. Fights of players are kept, so that they can be watched.
void Battlefield::decide(const Fight& fight)
{
    auto &attacker = *fight.attacker, &defender = *fight.defender;
    auto& server = attacker.player->server;
    auto arg = fightBetween(FIGHT_TYPE_CROSS_SERVER, teamOf(attacker), teamOf(defender), chance_);
    auto results = computeFight(arg);
    bool isSeen = !Residents::isOne(*attacker.player) || !Residents::isOne(*defender.player);
    if (isSeen)
        keepReport(server, arg, results);
    bool isWon = !results.empty() && results[0].result() == FIGHT_WIN;
    win(isWon ? attacker : defender, FOR_WIN);

    auto& op = *add(option_type_battle).mutable_fight_op();
    op.set_status(option_type_battle_complete);
    op.set_attacker(attacker.number);
    op.set_defender(defender.number);
    op.mutable_fight_result()->set_result(isWon ? FIGHT_WIN : FIGHT_FAIL);
    if (isSeen && !results.empty())
        op.mutable_fight_result()->set_reporter_id(results[0].reporter_id());
    for (auto column : {&attacker, &defender}) {
        column->isFighting = false;
        column->protectedUntil = now() + PROTECTION_SECONDS;
    }
    sendHome(isWon ? defender : attacker);
    for (auto column : {&attacker, &defender})
        goOn(*column);
}

/// Marches on in the direction that the player asked for last.
void Battlefield::goOn(Column& column)
{
    if (column.isLed)
        turn(column, column.wanted);
}

void Battlefield::decideMonster(const Fight& fight)
{
    auto& column = *fight.attacker;
    auto arg = fightBetween(FIGHT_TYPE_CROSS_SERVER, teamOf(column), {}, chance_);
    auto& monsters = *arg.mutable_defenders(0)->mutable_team_info();
    monsters.set_source(logic::TEAM_SOURCE_NPC_GROUP);
    monsters.set_refer(fight.monster->row->arg(1));
    arg.mutable_options(0)->set_fight_env(logic::FIGHT_ENV_PVE);
    bool isWon = server::isWon(arg, computeFight(arg));
    column.isFighting = false;
    column.protectedUntil = now() + PROTECTION_SECONDS;
    auto& op = *add(option_type_monster).mutable_fight_npc_op();
    op.set_status(option_type_monster_complete);
    op.set_number(column.number);
    if (isWon) {
        win(column, MONSTER_POINTS);
        hide(*fight.monster, MONSTER_RESPAWN);
    } else {
        sendHome(column);
    }
    goOn(column);
}

void Battlefield::sendHome(Column& column)
{
    column.at = homeOf(column.formation);
    turn(column, {});
}

// --- columns that act by themselves

Battlefield::Column* Battlefield::nearestFoe(const Column& column)
{
    Column* nearest = nullptr;
    double least = REACH;
    for (auto& other : columns_) {
        if (other.formation == column.formation || !isFree(other))
            continue;
        if (double way = distance(column.at, other.at); way <= least) {
            least = way;
            nearest = &other;
        }
    }
    return nearest;
}

/// Attacks an enemy nearby, uses what it has come for, or else marches on: to something on its road, or to the enemy's
/// fort.
void Battlefield::think(Column& column)
{
    constexpr double BOLD = .4, CURIOUS = .6, FORT = 300;
    column.thinksAt = now() + .5 + chance_.real();
    if (isFree(column) && chance_.real() < BOLD && fight(column, nearestFoe(column)) == 0)
        return;
    auto& goal = column.goal;
    if (goal && distance(column.at, goal->at) <= BESIDE) {
        use(column, goal,
            static_cast<BuildCatalog>(goal->row->catalog() == small_ore_catalog ? ore_catalog : goal->row->catalog()));
        goal = nullptr;
        return;
    }
    bool isRight = column.formation == type_formation_b;
    Position fort{column.at.road, isRight ? FORT : BattlefieldRoad::LENGTH - FORT, column.at.y};
    if (!goal || !goal->isShown || goal->at.road != column.at.road) {
        std::vector<Thing*> things;
        for (auto& thing : things_)
            if (thing.isShown && thing.at.road == column.at.road && distance(column.at, thing.at) > BESIDE)
                things.push_back(&thing);
        bool looksAround = distance(column.at, fort) <= BESIDE || chance_.real() < CURIOUS;
        goal = !things.empty() && looksAround ? chance_.oneOf(things) : nullptr;
    }
    setOut(column, goal ? goal->at : fort);
}

void Battlefield::setOut(Column& column, const Position& to)
{
    double x = to.x - column.at.x, y = to.y - column.at.y, way = std::max(1., std::hypot(x, y));
    column.thinksAt = std::min(column.thinksAt, now() + way / speedOf(column));
    constexpr double STRAIGHT = .99; // the column marches there already
    if (column.dir.x * x / way + column.dir.y * y / way < STRAIGHT)
        turn(column, {x / way, y / way});
}

}
