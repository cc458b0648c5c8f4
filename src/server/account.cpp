#include "app/manager/constants/fights.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/constants/items.h"
#include "app/rules/profile.h"
#include "app/rules/protocol.h"
#include "message/runs.pb.h"
#include "save/runs.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/growth.h"
#include "server/lineup.h"
#include "server/replyFromState.h"
#include "server/timeFields.h"
#include "vz/Clock.h"
#include "vz/Date.h"
#include "vz/calendar.h"
#include <fmt/format.h>
#include <openssl/evp.h>

namespace server {

/// Only this digest of a token is saved. It is enough to check a token, but not to sign in.
static std::string digest(const std::string& account, const std::string& token)
{
    std::string bytes(EVP_MAX_MD_SIZE, '\0');
    unsigned size = 0;
    std::string salted = account + '\0' + token;
    EVP_Digest(salted.data(), salted.size(), reinterpret_cast<unsigned char*>(bytes.data()), &size, EVP_sha256(),
               nullptr);
    bytes.resize(size);
    return bytes;
}

/// Answers a sign-in with `Reply`.
template<class Reply>
static void welcome(Connection& connection, const Server& server)
{
    // When the server was started, each time. If the last start that a reconnecting client knows isn't among them, the
    // server has gone back to an older copy of its data.
    msg::ServerRunsNotify runs;
    *runs.mutable_runs() = server.state.get<save::Runs>().began();
    runs.set_utc_offset(vz::offsetAt(server.now()));
    connection.send(runs);
    Reply reply;
    reply.set_version(server.options().version);
    reply.set_revision(server.options().revision);
    reply.set_timestamp(server.now());
    connection.send(reply);
}

/// If creating its character fails, the whole account goes.
std::shared_ptr<Player> Server::createAccount(Connection& connection, const std::string& name, const std::string& token)
{
    auto player = loadPlayer({newId(), name, token});
    Transaction::onRollback([this, player, &connection] {
        connection.player.reset(); // `signIn`, which sets it afterwards, is a part of the same transaction
        deletePlayer(*player);
    });
    world.write({player->state.owner, player->account, player->token});
    createCharacter(*player);
    return player;
}

/// Older clients used the name as the token. Such an account belongs to the first device that has a real one.
static void replaceOldToken(Server& server, Player& player, const std::string& token)
{
    if (player.token != digest(player.account, player.account))
        return;
    player.token = token;
    server.world.write({player.state.owner, player.account, player.token});
}

/// Sends what the client has missed, and tells the features that the player is back.
static void resume(Server& server, Player& player)
{
    // A client that only lost its connection keeps its state, and needs no more than the notifications that it missed.
    player.resendNotifications();
    player.isSigningIn = true; // if the player's day begins now, the features know that he was away
    server.change(player, [&] { return notifyFeatures(Moment::SignedIn, player), 0; });
    player.isSigningIn = false;
}

/// An account belongs to the device that created it, which proves itself by its token.
void Server::signIn(Connection& connection, const msg::LoginInfo& login, const Message& request)
{
    // A client that finds no account of that name asks again with this request, which creates it.
    bool mayCreate = dynamic_cast<const msg::GameplayReq*>(&request);
    auto refuse = [&](int status) {
        constexpr int MAX_REFUSALS = 10;
        if (++connection.refusals > MAX_REFUSALS)
            return connection.close();
        mayCreate ? connection.send(msg::GameplayRes(), status) : connection.send(msg::LoginRes(), status);
    };
    constexpr size_t LONGEST_NAME = 120; // bytes: thirty letters of any script
    bool isValid = !login.username().empty() && login.username().size() <= LONGEST_NAME && !login.token().empty();
    bool hasOtherAccount = connection.player && connection.player->account != login.username();
    if (!isValid || hasOtherAccount)
        return refuse(proto::SIGN_IN_REFUSED);
    std::string token = digest(login.username(), login.token());
    auto player = playerOf(login.username());
    if (player) {
        replaceOldToken(*this, *player, token);
        if (player->token != token)
            return refuse(proto::SIGN_IN_REFUSED);
    } else {
        if (!mayCreate)
            return refuse(proto::NOCHARACTERFOUND);
        if (!acceptor.addresses.allowNewAccount(*connection.address))
            return refuse(proto::LIMIT_REACHED);
        player = createAccount(connection, login.username(), token);
    }

    player->ticket = feedbackTicket(login.token()); // proves to the feedback board who writes
    enter(connection, player);
    mayCreate ? welcome<msg::GameplayRes>(connection, *this) : welcome<msg::LoginRes>(connection, *this);
    resume(*this, *player);
}

static void giveStartItems(Player& player)
{
    constexpr Price GOODS[] = {{ITEM_GOLD_ENTRY, 20000},
                               {ITEM_ENERGY_ENTRY, 120},
                               {ITEM_DIAMOND_ENTRY, 200},
                               {ITEM_VITALITY_ENTRY, 60},
                               {ITEM_TAVERN_NORMAL_TICKET, 3}};
    for (auto [item, amount] : GOODS)
        player.add(item, amount);
}

/// The first hero is also the player's portrait and figure, and alone in the line-up.
static void giveFirstHero(Player& player)
{
    player.addHero(HERO_ENTRY_BRENO);
    auto& info = player.changeInfo();
    info.set_avatar(HERO_ENTRY_BRENO);
    info.set_frame(DEFAULT_FRAME);
    info.set_model(defaultModelOf(HERO_ENTRY_BRENO));
    auto& lineup = lineupOf(player, LINEUP_TYPE_MAIN);
    lineup.set_units(1, HERO_ENTRY_BRENO);  // in the middle of the front row
    *info.mutable_units() = lineup.units(); // for others to see
}

void Server::createCharacter(Player& player)
{
    auto& info = player.changeInfo();
    info.set_id(player.state.owner);
    info.set_district(options_.district);
    info.set_server_name(options_.name);
    info.set_guid(guidOf(info.id(), info.district()));
    info.set_nickname(fmt::format("旅人{}", info.id()));
    info.set_level(1);
    info.set_created(now());
    giveStartItems(player);
    giveFirstHero(player);
    notifyFeatures(Moment::Created, player);
    beginDay(player);
    updateStrength(player);
}

/// Binds the player to the connection. One that he had before is closed.
void Server::enter(Connection& connection, std::shared_ptr<Player> player)
{
    if (auto old = player->connection.lock(); old && old.get() != &connection) {
        msg::DisconnectNotify notice;
        notice.set_reason(proto::SIGNED_IN_ELSEWHERE);
        old->send(notice);
        old->player.reset();
        old->close();
    }
    connection.markSignedIn(player);
    player->connection = connection.weak_from_this();
}

// --- the four snapshots

static int queryMyself(Player& player, const msg::QueryMyselfReq&, msg::QueryMyselfRes& reply)
{
    // Features may change the player's state once more at the end of each request. They do so now, because the client
    // gets later changes before this reply, whose older values would replace them.
    notifyFeatures(Moment::Changed, player);
    reply = player.state.get<msg::QueryMyselfRes>();
    reply.set_server_open_days(player.server.openDays());
    reply.set_server_open_time(player.server.opened());
    return 0;
}

static Feature account(ALWAYS_OPEN, [] {
    registerTimeFields<msg::QueryMyselfRes>({"player.created"});
    on<msg::QueryMyselfReq>(queryMyself);
    on(replyFromState<msg::QueryMyselfHeroReq, msg::QueryMyselfHeroRes>);
    on(replyFromState<msg::QueryMyselfStageReq, msg::QueryMyselfStageRes>);
    on(replyFromState<msg::QueryMyselfActivityReq, msg::QueryMyselfActivityRes>);
});

}
