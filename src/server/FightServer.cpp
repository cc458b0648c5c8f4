#include "server/FightServer.h"
#include "app/models/logic/constants.h"
#include "server/attempt.h"
#include "vz/Clock.h"
#include "vz/Digest.h"
#include "vz/Log.h"

namespace server {

namespace {

constexpr int TURN = 2;               // ticks between two packets of operations
constexpr int COUNTDOWN = 3;          // seconds before the first tick
constexpr double READY_TIMEOUT = 60;  // seconds to connect and to be ready
constexpr double RESULT_TIMEOUT = 5;  // seconds after the end, for the clients' results
constexpr double KEPT_AFTER_END = 60; // seconds in which clients can still ask for the last turns
constexpr int MAX_WAITING = 10;       // operations of a player: more would hold up those of the other
constexpr int MAX_AT_ONCE = 10;       // packets of a client in one step

double now()
{
    return vz::Clock::get().now();
}

enum Status : int { ACCEPTED, REFUSED };
/// `value` is a status or, when the fight starts, the seconds of the countdown.
std::string answer(live::Command command, int value)
{
    return vz::ByteWriter().write<uint8_t>(command).write<uint8_t>(static_cast<uint8_t>(value)).bytes;
}

/// The operation that lets a team fight automatically.
live::Operation automaticMode(int team)
{
    auto number = static_cast<uint8_t>(team);
    // A change of the mode names the team twice. In other operations `guid` is a hero.
    return {.flag = logic::OP_FLAG_MODE, .guid = number, .value = logic::MODE_GLOBAL_AUTO, .team = number};
}

}

std::optional<FightServer::Ticket> FightServer::open(std::vector<Fighter> fighters)
{
    if (!engine_)
        engine_ = std::make_unique<Engine>();
    Fight fight{.ticket = {.id = ++last_}, .opened = now()};
    // Each client computes the fight with its own player as the attacker. So does the server, once for each player:
    // then everybody gets the result that his client has shown.
    for (auto& fighter : fighters) {
        auto& arg = fighter.fight;
        constexpr int WAVE = 0; // other fights can have several waves, a live fight has one
        std::string error;
        auto battle = createBattle(engine_->engine, arg.attackers(WAVE), arg.defenders(WAVE), arg.options(WAVE), error);
        if (!battle) {
            vz::logError("no live fight can be made: {}", error);
            return {};
        }
        fight.seats.push_back({.fighter = std::move(fighter), .battle = std::move(battle)});
        fight.ticket.passwords.push_back(vz::newSecret());
    }
    bool isAgainstBot = fight.seats.size() == 1;
    if (isAgainstBot)
        fight.waiting.push_back(automaticMode(fight.seats[0].team() == 1 ? 2 : 1)); // the other team
    for (auto& seat : fight.seats)
        giveUpAll(seat.fighter.id); // the player's other fights
    fights_.push_back(std::move(fight));
    return fights_.back().ticket;
}

FightServer::Fight* FightServer::find(int64_t id)
{
    auto found = std::ranges::find(fights_, id, [](auto& fight) { return fight.ticket.id; });
    return found == fights_.end() ? nullptr : &*found;
}

bool FightServer::isWaitingFor(int64_t fighter, int64_t id)
{
    auto fight = find(id);
    return fight && !fight->hasBegun() &&
           std::ranges::any_of(fight->seats, [=](auto& seat) { return seat.fighter.id == fighter && !seat.isHere; });
}

void FightServer::step()
{
    while (auto connection = acceptor_.accept(socket_, ConnectionAcceptor::Purpose::Fight))
        clients_.push_back({.connection = std::move(connection)});
    // A connection or a fight that causes an error is dropped, and the others go on.
    for (auto& client : clients_) {
        bool hasFailed = attempt("a live fight client", client.fight, [&] { handlePackets(client); }) != proto::OK;
        if (hasFailed)
            client.connection->cut();
    }
    std::erase_if(fights_, [this](auto& fight) {
        return attempt("a live fight", fight.ticket.id, [&] { advance(fight); }) != proto::OK;
    });
    std::erase_if(fights_, [](auto& fight) {
        if (fight.hasEnded())
            return now() > fight.endedAt + KEPT_AFTER_END;
        return !fight.hasBegun() && now() > fight.opened + READY_TIMEOUT;
    });
    for (auto& client : clients_) {
        if (!client.connection->isAnonymous() && !find(client.fight))
            client.connection->close(); // the fight is long over
        client.connection->writeSocket();
        if (client.connection->isOver())
            leave(client);
    }
    std::erase_if(clients_, [](auto& client) { return client.connection->isOver(); });
}

// --- packets from players

/// Leaves the rest for the next step, so that a flood from one client doesn't hold up the others.
void FightServer::handlePackets(Client& client)
{
    client.connection->readSocket();
    for (int i = 0; i < MAX_AT_ONCE; i++)
        if (auto packet = client.connection->receiveBytes())
            receive(client, *packet);
}

void FightServer::receive(Client& client, std::string_view bytes)
{
    vz::ByteReader packet(bytes);
    auto command = packet.read<uint8_t>();
    if (command == live::LOGIN)
        return signIn(client, packet);
    auto fight = find(client.fight);
    if (!fight)
        return;
    auto& seat = fight->seats[client.seat];
    if (command == live::PING) {
        client.connection->send(std::string(bytes));
    } else if (command == live::PREPARED) {
        prepare(client, *fight, packet.read<uint8_t>());
    } else if (command == live::OPERATION) {
        this->command(client, *fight, packet);
    } else if (command == live::FINISH) {
        seat.finish = live::readFinish(packet, seat.battle->option.urandom); // encoded with the fight's random numbers
        client.connection->send(answer(live::FINISH, ACCEPTED));
    } else if (command == live::TALK) {
        auto face = vz::ByteWriter().write<uint8_t>(live::TALK).write<uint8_t>(packet.read<uint8_t>());
        for (auto& other : clients_)
            if (&other != &client && other.fight == client.fight)
                other.connection->send(face.bytes);
    } else if (command == live::QUERY_OPERATIONS) { // the client has missed a turn
        auto turn = static_cast<size_t>(std::max<int16_t>(0, packet.read<int16_t>()) / TURN);
        if (turn < fight->sentTurns.size())
            client.connection->send(fight->sentTurns[turn]);
    }
}

/// A new connection takes the place of the old one.
void FightServer::signIn(Client& client, vz::ByteReader& packet)
{
    auto fight = find(packet.read<uint32_t>());
    int64_t id = packet.read<uint32_t>(), district = packet.read<uint32_t>();
    for (size_t seat = 0; fight && seat < fight->seats.size(); seat++) {
        auto& fighter = fight->seats[seat].fighter;
        if (fighter.id != id || fighter.district != district || fight->ticket.passwords[seat] != packet.rest())
            continue;
        for (auto& other : clients_)
            if (&other != &client && other.fight == fight->ticket.id && other.seat == seat) {
                other.fight = 0; // so that the end of this connection isn't taken for giving up
                other.connection->cut();
            }
        client.fight = fight->ticket.id;
        client.seat = seat;
        client.connection->markSignedIn();
        fight->seats[seat].isHere = true;
        return client.connection->send(answer(live::LOGIN, ACCEPTED));
    }
    client.connection->send(answer(live::LOGIN, REFUSED));
}

/// The fight begins when all its players are ready.
void FightServer::prepare(Client& client, Fight& fight, int team)
{
    auto& seat = fight.seats[client.seat];
    if (team != seat.team())
        return client.connection->send(answer(live::PREPARED, REFUSED));
    client.connection->send(answer(live::PREPARED, ACCEPTED));
    seat.isPrepared = true;
    if (!fight.hasBegun() && std::ranges::all_of(fight.seats, &Seat::isPrepared))
        begin(fight);
}

void FightServer::begin(Fight& fight)
{
    fight.startsAt = now() + COUNTDOWN;
    sendToAll(fight, answer(live::START, COUNTDOWN));
}

/// A player who isn't ready in time gives up, so that the other needn't wait, and nobody can avoid an opponent by
/// staying away. When neither is ready, nobody wins.
void FightServer::forfeitUnready(Fight& fight)
{
    if (now() <= fight.opened + READY_TIMEOUT)
        return;
    bool isAgainstBot = fight.seats.size() == 1; // whose team is always ready
    if (!isAgainstBot && std::ranges::none_of(fight.seats, &Seat::isPrepared))
        return; // `step` removes the fight
    for (auto& seat : fight.seats)
        if (!seat.isPrepared)
            giveUp(fight, seat);
    begin(fight);
}

/// Players can only command their own team.
void FightServer::command(Client& client, Fight& fight, vz::ByteReader& packet)
{
    auto team = static_cast<uint8_t>(fight.seats[client.seat].team());
    live::Operation operation{
        .flag = packet.read<uint8_t>(), .guid = packet.read<uint8_t>(), .value = packet.read<uint8_t>(), .team = team};
    if (operation.flag == logic::OP_FLAG_MODE) // here `guid` names a team, otherwise a hero
        operation.guid = team;
    // A player who has tapped too often can still surrender.
    int most = operation.flag == logic::OP_FLAG_SURRENDER ? MAX_WAITING + 1 : MAX_WAITING;
    bool isKnown = operation.at(0).has_value(); // to the engine
    if (isKnown && std::ranges::count(fight.waiting, team, &live::Operation::team) < most)
        fight.waiting.push_back(operation);
}

/// A player who leaves a running fight gives up.
void FightServer::leave(Client& client)
{
    auto fight = find(client.fight);
    if (fight && !fight->hasEnded())
        giveUp(*fight, fight->seats[client.seat]);
}

/// Nobody can be in two fights: whoever begins a new one gives up the others.
void FightServer::giveUpAll(int64_t fighter)
{
    for (auto& fight : fights_)
        for (auto& seat : fight.seats)
            if (seat.fighter.id == fighter && !fight.hasEnded())
                giveUp(fight, seat);
}

void FightServer::giveUp(Fight& fight, const Seat& seat)
{
    fight.waiting.push_back({.flag = logic::OP_FLAG_SURRENDER, .team = static_cast<uint16_t>(seat.team())});
}

// --- the fight

void FightServer::advance(Fight& fight)
{
    if (!fight.hasBegun())
        return forfeitUnready(fight);
    double tick = (now() - fight.startsAt) * logic::LOGIC_FPS;
    auto isTurnDue = [&] {
        // When the fight has ended here, clients that are a little behind still need turns, until they have ended, too.
        bool needsTurns = !fight.hasEnded() || !std::ranges::all_of(fight.seats, &Seat::isOver);
        // Turns are sent one ahead, because clients need the commands of a turn before they can compute it.
        return needsTurns && static_cast<double>(fight.sentTurns.size()) * TURN <= tick + TURN;
    };
    while (isTurnDue())
        sendTurn(fight);
    if (!fight.hasEnded())
        return;
    for (auto& seat : fight.seats)
        if (!seat.isOver && (seat.finish || now() > fight.endedAt + RESULT_TIMEOUT))
            finish(fight, seat);
}

/// Sends the players the commands of the turn that begins with that tick. Each tick has one command at most. Returns
/// them for the engine.
std::vector<logic::Op> FightServer::sendCommands(Fight& fight, int from)
{
    vz::ByteWriter packet;
    packet.write<uint8_t>(live::OPERATIONS)
        .write<uint16_t>(static_cast<uint16_t>(from))
        .write<uint16_t>(static_cast<uint16_t>(from + TURN));
    std::vector<logic::Op> ops;
    for (int tick = from; tick < from + TURN && !fight.waiting.empty(); tick++) {
        auto operation = fight.waiting.front();
        fight.waiting.pop_front();
        operation.write(packet);
        ops.push_back(*operation.at(tick));
        *fight.commands.Add() = messageOf(ops.back());
    }
    fight.sentTurns.push_back(packet.bytes);
    sendToAll(fight, packet.bytes);
    return ops;
}

/// Sends the next turn to the players, and computes it here as well.
void FightServer::sendTurn(Fight& fight)
{
    int from = static_cast<int>(fight.sentTurns.size()) * TURN;
    auto ops = sendCommands(fight, from);
    if (fight.hasEnded()) // here; a client that is behind still needs turns
        return;
    for (auto& seat : fight.seats)
        advanceBattle(*seat.battle, from + TURN, ops);
    if (!std::ranges::all_of(fight.seats, [](auto& seat) { return seat.battle->Done(); }))
        return;
    for (auto& seat : fight.seats)
        engine_->engine.tick(*seat.battle); // makes the result
    fight.endedAt = now();
}

/// The engine drops commands for later ticks, so each is added right before its own.
void FightServer::advanceBattle(logic::Battle& battle, int until, const std::vector<logic::Op>& ops)
{
    while (!battle.Done() && battle.ticks < until) {
        for (auto& op : ops)
            if (op.tick == battle.ticks)
                battle.round.addRealtimeOp(op);
        engine_->engine.tick(battle);
    }
}

/// Only the server's own result counts. A client that saw another has computed the fight differently.
void FightServer::finish(Fight& fight, Seat& seat)
{
    seat.isOver = true;
    auto result = resultOf(*seat.battle);
    *result.mutable_commands() = fight.commands;
    if (seat.finish && (seat.finish->result != result.result() || seat.finish->star != result.star()))
        vz::logError("live fight {}: the client of player {} saw another end", fight.ticket.id, seat.fighter.id);
    seat.fighter.onEnd(result);
}

void FightServer::sendToAll(const Fight& fight, const std::string& packet)
{
    for (auto& client : clients_)
        if (client.fight == fight.ticket.id)
            client.connection->send(packet);
}

}
