#include "server/BattlefieldServer.h"
#include "app/rules/limits.h"
#include "app/rules/protocol.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/attempt.h"
#include "vz/Clock.h"
#include "vz/Digest.h"

namespace server {

namespace {

constexpr double SEARCH_SECONDS = 2.5;  // in which the player can still cancel the search
constexpr double OFFLINE_TIMEOUT = 30;  // seconds in which players who have lost their connection keep their place
constexpr double MIN_SECONDS_LEFT = 60; // seconds that must be left for somebody to join
constexpr int MAX_AT_ONCE = 10;         // requests of a client in one step

double now()
{
    return vz::Clock::get().now();
}

}

BattlefieldServer::BattlefieldServer(Server& server, std::string host) : server_(server), socket_(0, std::move(host)) {}

void BattlefieldServer::step()
{
    match();
    acceptClients();
    // A connection or a battlefield that causes an error is dropped, and the others go on.
    for (auto& client : clients_) {
        int64_t who = client.member ? client.member->player->state.owner : NO_PLAYER;
        bool hasFailed = attempt("a battlefield client", who, [&] { handleRequests(client); }) != proto::OK;
        if (hasFailed)
            client.connection->cut();
    }
    fields_.remove_if([this](auto& field) {
        bool hasFailed = attempt("a battlefield", NO_PLAYER, [&] { step(field); }) != proto::OK;
        if (hasFailed)
            removePlayers(field);
        return hasFailed || now() >= field.ends;
    });
    for (auto& client : clients_) {
        client.connection->writeSocket();
        if (client.connection->isOver())
            leave(client);
    }
    clients_.remove_if([](auto& client) { return client.connection->isOver(); });
}

// --- finding a battlefield

void BattlefieldServer::queueForMatch(Player& player)
{
    matchQueue_.emplace(player.info().id(), now());
}

void BattlefieldServer::giveUp(Player& player)
{
    matchQueue_.erase(player.info().id());
}

/// With it a client connects to its battlefield.
msg::BattleField BattlefieldServer::ticket(const std::string& key) const
{
    msg::BattleField ticket;
    ticket.set_addr(address());
    ticket.set_key(key);
    return ticket;
}

msg::BattleEnterRes BattlefieldServer::stateOf(Player& player)
{
    msg::BattleEnterRes state;
    state.set_status(matchQueue_.contains(player.info().id()) ? BATTLEFIELD_QUEUED : BATTLEFIELD_AWAY);
    for (auto& field : fields_)
        for (auto& [key, member] : field.keys)
            if (member->player.get() == &player) {
                state.set_status(BATTLEFIELD_JOINED);
                *state.mutable_battle_field() = ticket(key);
            }
    return state;
}

/// Players join a battlefield after some seconds. Those who are offline keep their place in the queue for a while.
void BattlefieldServer::match()
{
    for (auto seeker = matchQueue_.begin(); seeker != matchQueue_.end();) {
        auto [id, since] = *seeker;
        auto player = server_.player(id);
        bool isOnline = player && !player->connection.expired();
        if (now() < since + (isOnline ? SEARCH_SECONDS : OFFLINE_TIMEOUT)) {
            ++seeker;
            continue;
        }
        seeker = matchQueue_.erase(seeker);
        if (isOnline)
            attempt("joining a battlefield", id, [&] { sendToBattlefield(player); });
    }
}

void BattlefieldServer::sendToBattlefield(const std::shared_ptr<Player>& player)
{
    auto state = stateOf(*player);
    if (!state.has_battle_field()) { // else the player is on one already
        auto& field = fieldFor(*player);
        auto key = vz::newSecret();
        field.keys[key] = &join(field, player);
        *state.mutable_battle_field() = ticket(key);
    }
    msg::BattleMatchSuccessNotify notice;
    *notice.mutable_battle_field() = state.battle_field();
    player->send(notice);
}

/// The battlefield that the player joins: one that has begun if it has room and time left, so that players meet.
/// Otherwise a new one, filled with bots.
BattlefieldServer::Field& BattlefieldServer::fieldFor(Player& player)
{
    for (auto& field : fields_)
        if (field.battlefield.size() < Battlefield::MAXIMUM && now() < field.ends - MIN_SECONDS_LEFT)
            return field;
    auto seed = static_cast<uint64_t>(server_.botRandom.between(0, INT64_MAX));
    auto& field = fields_.emplace_back(Field{.battlefield = Battlefield(seed), .ends = now() + lasts});
    addBots(field, player);
    return field;
}

/// Most bots join before the player. The last four wait in `lateBots`, from where `step` lets one join every few
/// seconds.
void BattlefieldServer::addBots(Field& field, Player& player)
{
    constexpr size_t LATE_BOTS = 4;
    auto bots = server_.bots.similarBots(player, usualSize - 1);
    for (size_t i = 0; i < bots.size(); i++)
        if (i + LATE_BOTS < bots.size())
            join(field, bots[i]);
        else
            field.lateBots.push_back(bots[i]);
}

Battlefield::Member& BattlefieldServer::join(Field& field, std::shared_ptr<Player> player)
{
    auto& member = field.battlefield.join(std::move(player));
    msg::BattlefieldPlayerAddNotify notice;
    *notice.mutable_player() = field.battlefield.toMessage(member);
    notice.set_team(member.formation);
    sendToAll(field, notice);
    return member;
}

// --- the fields

void BattlefieldServer::step(Field& field)
{
    constexpr double JOIN_INTERVAL = 3; // seconds
    if (!field.lateBots.empty() && now() >= field.nextBotJoins) {
        field.nextBotJoins = now() + JOIN_INTERVAL;
        auto next = std::move(field.lateBots.back());
        field.lateBots.pop_back();
        join(field, std::move(next));
    }
    field.battlefield.step([&](auto& frame) { sendToAll(field, frame); });
    if (now() >= field.ends)
        end(field);
}

void BattlefieldServer::end(Field& field)
{
    msg::BattlefieldEndNotify notice;
    notice.set_points_a(field.battlefield.points(Battlefield::type_formation_a));
    notice.set_points_b(field.battlefield.points(Battlefield::type_formation_b));
    sendToAll(field, notice);
    removePlayers(field);
}

/// Closes the connections of everybody on the battlefield.
void BattlefieldServer::removePlayers(const Field& field)
{
    for (auto& client : clients_)
        if (client.field == &field) {
            client.connection->close();
            leave(client);
        }
}

void BattlefieldServer::sendToAll(const Field& field, const Message& message)
{
    for (auto& client : clients_)
        if (client.field == &field)
            client.connection->send(message);
}

// --- connections

void BattlefieldServer::acceptClients()
{
    while (auto connection = server_.acceptor.accept(socket_, ConnectionAcceptor::Purpose::Fight))
        clients_.push_back({connection});
}

/// Handles up to `MAX_AT_ONCE` requests of a client. The others wait for the next step, so that a flood from one client
/// doesn't hold up the rest.
void BattlefieldServer::handleRequests(Client& client)
{
    client.connection->readSocket();
    for (int i = 0; i < MAX_AT_ONCE; i++) {
        auto packet = client.connection->receive();
        if (!packet)
            return;
        if (!isPlausible(*packet->body)) // no honest client sends that
            return client.connection->cut();
        receive(client, *packet->body);
    }
}

void BattlefieldServer::receive(Client& client, const Message& request)
{
    if (auto entry = dynamic_cast<const msg::BattlefieldEnterReq*>(&request))
        return enter(client, *entry);
    auto reply = replyNamedLike(request);
    if (!reply) // the message isn't a request
        return;
    bool isPing = dynamic_cast<const msg::BattlefieldPingReq*>(&request) ||
                  dynamic_cast<const msg::BattlefieldHeartbeatReq*>(&request);
    if (isPing) // to measure the connection, with or without a battlefield
        return client.connection->send(*reply);
    if (!client.member) // only whoever has sent a valid key may do more
        return client.connection->close();
    client.connection->send(*reply, client.field->battlefield.handleRequest(*client.member, request));
}

/// The key proves who the player is. A new connection replaces the old one.
void BattlefieldServer::enter(Client& client, const msg::BattlefieldEnterReq& request)
{
    for (auto& field : fields_) {
        auto found = field.keys.find(request.key());
        if (found == field.keys.end() || found->second->player->info().id() != request.owner())
            continue;
        auto member = found->second;
        for (auto& other : clients_)
            if (&other != &client && other.member == member) {
                leave(other);
                other.connection->cut();
            }
        client.field = &field;
        client.member = member;
        client.connection->markSignedIn(member->player);
        member->setSteered(true);
        field.battlefield.resume(*member);
        msg::BattlefieldEnterRes reply;
        *reply.mutable_room() = field.battlefield.room();
        client.connection->send(reply);
        msg::BattlefieldStartNotify start;
        auto secondsLeft = static_cast<int64_t>(field.ends - now());
        start.set_end_time(server_.now() + secondsLeft);
        return client.connection->send(start);
    }
    client.connection->send(msg::BattlefieldEnterRes(), proto::NOT_FOUND);
    client.connection->close(); // not cut, so that the client still gets the refusal
}

/// The member acts automatically until the player comes back.
void BattlefieldServer::leave(Client& client)
{
    if (client.member)
        client.member->setSteered(false);
    client.member = nullptr;
    client.field = nullptr;
}

// --- requests to the game's server

namespace {

int queryState(Player& player, const msg::BattleEnterReq&, msg::BattleEnterRes& reply)
{
    reply = player.server.battlefields->stateOf(player);
    return 0;
}

/// The reply only says that the search has begun. `BattleMatchSuccessNotify` follows when a battlefield is found.
int beginMatching(Player& player, const msg::BattleMatchReq&, msg::BattleMatchRes&)
{
    player.server.battlefields->queueForMatch(player);
    return 0;
}

int cancelMatching(Player& player, const msg::BattleMatchCancelReq&, msg::BattleMatchCancelRes&)
{
    player.server.battlefields->giveUp(player);
    return 0;
}

Feature feature(FUNCTION_BATTLEFIELD, [] {
    on<msg::BattleEnterReq>(queryState);
    on<msg::BattleMatchReq>(beginMatching);
    on<msg::BattleMatchCancelReq>(cancelMatching);
});

}

}
