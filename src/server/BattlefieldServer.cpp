#include "server/BattlefieldServer.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/rules/limits.h"
#include "app/rules/protocol.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/attempt.h"
#include "server/playersNear.h"
#include "table/functions.pb.h"
#include "vz/Clock.h"
#include "vz/Digest.h"

namespace server {

namespace {

constexpr double LOOKING = 2.5;         // seconds until a field is found
constexpr double MIN_SECONDS_LEFT = 60; // seconds that must be left for somebody to join
constexpr int MAX_AT_ONCE = 10;         // requests of a guest in one step

double now()
{
    return vz::Clock::get().now();
}

}

BattlefieldServer::BattlefieldServer(Server& server, std::string host) : server_(server), socket_(0, std::move(host)) {}

void BattlefieldServer::step()
{
    match();
    acceptGuests();
    // A connection or a battlefield that causes an error is dropped, and the others go on.
    for (auto& guest : guests_)
        if (attempt("a guest's line", guest.column ? guest.column->player->state.owner : 0,
                    [&] { handleRequests(guest); }))
            guest.link->cut();
    fields_.remove_if([this](auto& field) {
        bool hasFailed = attempt("a battlefield", 0, [&] { step(field); }) != 0;
        if (hasFailed)
            clear(field);
        return hasFailed || now() >= field.ends;
    });
    for (auto& guest : guests_) {
        guest.link->writeSocket();
        if (guest.link->isOver())
            leave(guest);
    }
    guests_.remove_if([](auto& guest) { return guest.link->isOver(); });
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

msg::BattleField BattlefieldServer::ticket(const std::string& key) const
{
    msg::BattleField ticket;
    ticket.set_addr(address());
    ticket.set_key(key);
    return ticket;
}

msg::BattleEnterRes BattlefieldServer::stateOf(Player& player)
{
    enum Status { AWAY, LOOKS, FIGHTS };
    msg::BattleEnterRes state;
    state.set_status(matchQueue_.contains(player.info().id()) ? LOOKS : AWAY);
    for (auto& field : fields_)
        for (auto& [key, column] : field.keys)
            if (column->player.get() == &player) {
                state.set_status(FIGHTS);
                *state.mutable_battle_field() = ticket(key);
            }
    return state;
}

void BattlefieldServer::match()
{
    for (auto seeker = matchQueue_.begin(); seeker != matchQueue_.end();) {
        auto [id, since] = *seeker;
        if (now() < since + LOOKING) {
            ++seeker;
            continue;
        }
        seeker = matchQueue_.erase(seeker);
        auto player = server_.player(id);
        if (player && !player->link.expired())
            attempt("the way to a battlefield", id, [&] { place(player); });
    }
}

void BattlefieldServer::place(const std::shared_ptr<Player>& player)
{
    auto state = stateOf(*player);
    if (!state.has_battle_field()) {
        auto& field = fieldFor(*player);
        auto key = vz::newSecret();
        field.keys[key] = &join(field, player);
        *state.mutable_battle_field() = ticket(key);
    }
    msg::BattleMatchSuccessNotify notice;
    *notice.mutable_battle_field() = state.battle_field();
    player->tell(notice);
}

/// Prefers a battlefield that has begun and has room left, so that players meet.
BattlefieldServer::Field& BattlefieldServer::fieldFor(Player& player)
{
    for (auto& field : fields_)
        if (field.ground.size() < Battlefield::MAXIMUM && now() < field.ends - MIN_SECONDS_LEFT)
            return field;
    auto& field = fields_.emplace_back(
        Field{Battlefield(static_cast<uint64_t>(server_.botRandom.between(0, INT64_MAX))), now() + lasts});
    addBots(field, player);
    return field;
}

/// Most bots are there before the player, the last ones come later.
void BattlefieldServer::addBots(Field& field, Player& player)
{
    constexpr size_t LATE = 4;
    auto bots = server_.bots.similarPlayers(player, usualSize - 1, isBot);
    for (size_t i = 0; i + LATE < bots.size(); i++)
        join(field, bots[i]);
    field.lateBots.assign(bots.end() - static_cast<ptrdiff_t>(std::min(LATE, bots.size())), bots.end());
}

Battlefield::Column& BattlefieldServer::join(Field& field, std::shared_ptr<Player> player)
{
    auto& column = field.ground.join(std::move(player));
    msg::BattlefieldPlayerAddNotify notice;
    *notice.mutable_player() = field.ground.memberOf(column);
    notice.set_team(column.formation);
    tell(field, notice);
    return column;
}

// --- the fields

void BattlefieldServer::step(Field& field)
{
    constexpr double BETWEEN = 3; // seconds
    if (!field.lateBots.empty() && now() >= field.nextBotJoins) {
        field.nextBotJoins = now() + BETWEEN;
        auto next = std::move(field.lateBots.back());
        field.lateBots.pop_back();
        join(field, std::move(next));
    }
    field.ground.step([&](auto& frame) { tell(field, frame); });
    if (now() >= field.ends)
        end(field);
}

void BattlefieldServer::end(Field& field)
{
    msg::BattlefieldEndNotify notice;
    notice.set_points_a(field.ground.points(Battlefield::type_formation_a));
    notice.set_points_b(field.ground.points(Battlefield::type_formation_b));
    tell(field, notice);
    clear(field);
}

void BattlefieldServer::clear(const Field& field)
{
    for (auto& guest : guests_)
        if (guest.field == &field) {
            guest.link->close();
            leave(guest);
        }
}

void BattlefieldServer::tell(const Field& field, const Message& message)
{
    for (auto& guest : guests_)
        if (guest.field == &field)
            guest.link->send(message);
}

// --- connections

void BattlefieldServer::acceptGuests()
{
    while (auto link = server_.entrance.accept(socket_, Entrance::To::Fight))
        guests_.push_back({link});
}

/// Leaves the rest for the next step, so that a flood from one client doesn't hold up the others.
void BattlefieldServer::handleRequests(Guest& guest)
{
    guest.link->readSocket();
    for (int i = 0; i < MAX_AT_ONCE; i++) {
        auto packet = guest.link->receive();
        if (!packet)
            return;
        if (isPlausible(*packet->body) && clampNumbers(*packet->body))
            receive(guest, *packet->body);
        else
            guest.link->cut();
    }
}

void BattlefieldServer::receive(Guest& guest, const Message& request)
{
    if (auto entry = dynamic_cast<const msg::BattlefieldEnterReq*>(&request))
        return enter(guest, *entry);
    auto reply = replyOf(request);
    if (!reply)
        return;
    bool isSignOfLife = dynamic_cast<const msg::BattlefieldPingReq*>(&request) ||
                        dynamic_cast<const msg::BattlefieldHeartbeatReq*>(&request);
    if (!isSignOfLife && !guest.column)
        return guest.link->close();
    guest.link->send(*reply, isSignOfLife ? 0 : guest.field->ground.handleRequest(*guest.column, request));
}

/// Only the player has the key, so it tells who it is. A new connection takes the place of the old one.
void BattlefieldServer::enter(Guest& guest, const msg::BattlefieldEnterReq& request)
{
    for (auto& field : fields_) {
        auto found = field.keys.find(request.key());
        if (found == field.keys.end() || found->second->player->info().id() != request.owner())
            continue;
        auto column = found->second;
        for (auto& other : guests_)
            if (&other != &guest && other.column == column) {
                leave(other);
                other.link->cut();
            }
        guest.field = &field;
        guest.column = column;
        guest.link->markSignedIn(column->player);
        column->setLed(true);
        msg::BattlefieldEnterRes reply;
        *reply.mutable_room() = field.ground.room();
        guest.link->send(reply);
        msg::BattlefieldStartNotify start;
        start.set_end_time(server_.now() + static_cast<int64_t>(field.ends - now()));
        return guest.link->send(start);
    }
    guest.link->send(msg::BattlefieldEnterRes(), proto::NOT_FOUND);
    guest.link->close();
}

/// The column acts by itself until the player comes back.
void BattlefieldServer::leave(Guest& guest)
{
    if (guest.column)
        guest.column->setLed(false);
    guest.column = nullptr;
    guest.field = nullptr;
}

// --- requests to the game's server

namespace {

int tellState(Player& player, const msg::BattleEnterReq&, msg::BattleEnterRes& reply)
{
    reply = player.server.battlefields->stateOf(player);
    return 0;
}

int beginMatching(Player& player, const msg::BattleMatchReq&, msg::BattleMatchRes&)
{
    auto function = tables().getFunctionByEntry(FUNCTION_BATTLEFIELD);
    if (!function || player.level() < function->player_level())
        return proto::LEVEL_TOO_LOW;
    player.server.battlefields->queueForMatch(player);
    return 0;
}

int cancelMatching(Player& player, const msg::BattleMatchCancelReq&, msg::BattleMatchCancelRes&)
{
    player.server.battlefields->giveUp(player);
    return 0;
}

Feature feature(FUNCTION_BATTLEFIELD, [] {
    on<msg::BattleEnterReq>(tellState);
    on<msg::BattleMatchReq>(beginMatching);
    on<msg::BattleMatchCancelReq>(cancelMatching);
});

}

}
