#include "server/comeback.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/stores.h"
#include "app/rules/comeback.h"
#include "app/rules/prize.h"
#include "app/rules/protocol.h"
#include "app/rules/vip.h"
#include "message/festival.pb.h"
#include "save/festival.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/mail.h"
#include "server/replyFromState.h"
#include "table/player.pb.h"
#include "vz/Digest.h"
#include "vz/Json.h"
#include "vz/Random.h"

namespace server {

namespace {

/// The role that a player who comes back after a long time had on a server that has been closed since. There is no such
/// server, so the role is made up, the same each time.
struct OldRole
{
    int64_t id;
    std::string name;
    int64_t level, vip;
    int64_t money; // paid there
};

int64_t closedServer(const Server& server)
{
    return server.options().id + 1;
}

std::optional<OldRole> oldRoleOf(Player& player)
{
    constexpr int64_t FIRST_ID = 500000;
    if (!player.state.get<save::Festivals>().returned())
        return {};
    int64_t id = player.info().id();
    vz::Random random(static_cast<uint64_t>(id));
    OldRole role{.id = FIRST_ID + id,
                 .name = Bots::randomName(random),
                 .level = random.between(25, 60),
                 .vip = random.between(1, 4),
                 .money = 0};
    role.money = privilegeAt(VIP_EXPERIENCE, role.vip) / DIAMONDS_PER_MONEY; // as much as that level needs
    return role;
}

msg::OldPlayerBindQueryRes& ownBinding(Player& player)
{
    return player.state.change<msg::OldPlayerBindQueryRes>();
}

/// Whether a request means the role that was offered to the player.
bool isThatRole(Player& player, const std::optional<OldRole>& role, int64_t server, int64_t id)
{
    return role && server == closedServer(player.server) && id == role->id;
}

int queryRole(Player& player, const msg::OldPlayerQueryReq& request, msg::OldPlayerQueryRes& reply)
{
    auto role = oldRoleOf(player);
    if (!isThatRole(player, role, request.server_id(), request.user_id()))
        return proto::NOT_FOUND;
    reply.set_user_id(role->id);
    reply.set_vip(role->vip);
    reply.set_level(role->level);
    return 0;
}

/// Binds the old role to the player, once. That brings a gift for its VIP level, and a part of what was paid there.
int bind(Player& player, const msg::OldPlayerBindReq& request, msg::OldPlayerBindRes& reply)
{
    constexpr int64_t MAIL = 27;
    auto role = oldRoleOf(player);
    if (!isThatRole(player, role, request.server_id(), request.user_id()))
        return proto::NOT_FOUND;
    auto& state = ownBinding(player);
    if (state.server_id())
        return proto::ALREADY_DONE;
    state.set_server_id(request.server_id());
    state.set_nickname(role->name);
    state.set_level(role->level);
    state.set_vip(role->vip);
    if (int64_t gift = returnedPlayersGift(role->vip))
        player.give(roll(player.server, gift, player.level()));
    if (int64_t diamonds = returnedPlayersRebate(role->vip, role->money).value_or(0)) {
        Mail mail{.entry = MAIL};
        *mail.prizes.Add() = makePrize(ITEM_DIAMOND_ENTRY, diamonds);
        sendMail(player, mail);
    }
    reply.set_server_id(state.server_id());
    reply.set_nickname(state.nickname());
    reply.set_level(state.level());
    reply.set_vip(state.vip());
    return 0;
}

int queryMoney(Player& player, const msg::OldPlayerBackRechargeQueryReq&, msg::OldPlayerBackRechargeQueryRes& reply)
{
    auto role = oldRoleOf(player);
    reply.set_money(role ? role->money : 0);
    return 0;
}

Feature feature(ALWAYS_OPEN, [] {
    on<msg::OldPlayerQueryReq>(queryRole);
    on<msg::OldPlayerBindReq>(bind);
    on(replyFromState<msg::OldPlayerBindQueryReq, msg::OldPlayerBindQueryRes>);
    on<msg::OldPlayerBackRechargeQueryReq>(queryMoney);
});

}

vz::Json closedServers(const Server& server)
{
    constexpr int64_t MIN_DAYS_AWAY = 30, MAINTENANCE = 4;
    constexpr int64_t HEAD_START = 30 * vz::DAY; // that server only has to look older than this one
    auto list = vz::Json::array();
    if (server.openDays() > MIN_DAYS_AWAY) // before, nobody can have come back
        list.push_back({{"server_id", closedServer(server)},
                        {"name", "晴城舊區"},
                        {"status", MAINTENANCE},
                        {"opentime", server.opened() - HEAD_START},
                        {"is_recommend", "0"},
                        {"socket_domain", server.options().host},
                        {"socket_port", server.port()}});
    return list;
}

vz::HttpServer::Response oldRoles(Server& server, const vz::HttpServer::Request& request)
{
    // The request comes before sign-in, from anybody. A hash of the name and a salt proves that it comes from a client.
    constexpr size_t MAX_LENGTH = 10000; // bytes; parsing a long text would block the server
    // Quietly, or strangers could fill the log.
    auto question = vz::readJsonQuietly(std::string_view(request.body).substr(0, MAX_LENGTH));
    auto account = vz::textIn(question, "username");
    auto player = server.playerOf(account);
    auto salt = std::string(tables().getVariable("ROLE_QUERY_SALT").text());
    constexpr int REFUSED = 0, ANSWERED = 1;
    if (!player || vz::textIn(question, "sign") != vz::md5(account + salt))
        return {200, vz::Json{{"status", REFUSED}}.dump()};
    auto roles = vz::Json::array();
    if (auto role = oldRoleOf(*player))
        roles.push_back({{"guid", role->id},
                         {"level", role->level},
                         {"vip", role->vip},
                         {"serverId", closedServer(server)},
                         {"roleName", role->name}});
    return {200, vz::Json{{"status", ANSWERED}, {"data", roles}}.dump()};
}

}
