#include "server/Server.h"
#include "app/manager/protocol.h"
#include "message/player.pb.h"
#include "vz/Clock.h"
#include "vz/Date.h"
#include "vz/Files.h"
#include "vz/Http.h"
#include "vz/Json.h"
#include "vz/Log.h"
#include <filesystem>
#include <gmock/gmock.h>

using server::Server;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace {

constexpr int64_t MORNING = 1782000000; // some day in June 2026

/// A player's program: talks to the server over a real socket and takes the answers in the order in which they come.
struct Client
{
    Server& server;
    vz::TcpLink link{"127.0.0.1", std::to_string(server.port())};
    std::vector<Packet> heard;

    explicit Client(Server& server) : server(server) {}

    void steps(int count = 5)
    {
        for (; count > 0; count--) {
            link.step();
            server.step();
            while (auto bytes = link.receive())
                heard.push_back(std::move(*decode(*bytes)));
        }
    }
    void say(const google::protobuf::Message& request)
    {
        link.send(encode(request, {}));
    }
    /// Takes the first message of that type out of what was heard.
    template<class Message>
    std::optional<Message> next(int* status = nullptr)
    {
        for (int tries = 0; tries < 200; tries++) {
            for (auto packet = heard.begin(); packet != heard.end(); ++packet) {
                auto message = dynamic_cast<Message*>(packet->body.get());
                if (!message)
                    continue;
                if (status)
                    *status = static_cast<int>(packet->head.status());
                Message found = *message;
                heard.erase(packet);
                return found;
            }
            steps(1);
        }
        return {};
    }
    template<class Reply>
    Reply ask(const google::protobuf::Message& request, int* status = nullptr)
    {
        say(request);
        auto reply = next<Reply>(status);
        EXPECT_TRUE(reply) << "no answer to " << request.GetTypeName();
        return reply.value_or(Reply());
    }

    template<class Request = msg::LoginReq, class Reply = msg::LoginRes>
    int signIn(const std::string& name, const std::string& token)
    {
        Request request;
        request.mutable_login_info()->set_username(name);
        request.mutable_login_info()->set_token(token);
        int status = 0;
        ask<Reply>(request, &status);
        return status;
    }
    int create(const std::string& name) { return signIn<msg::GameplayReq, msg::GameplayRes>(name, name + "'s token"); }
    msg::QueryMyselfRes role() { return ask<msg::QueryMyselfRes>(msg::QueryMyselfReq()); }
};

struct LocalServer : testing::Test
{
    std::string save = testing::TempDir() + "server-save";
    std::unique_ptr<Server> server;

    LocalServer()
    {
        std::filesystem::remove(save);
        vz::Clock::get().setDeviceTime(MORNING);
        start();
    }
    void start(uint16_t port = 0)
    {
        server = std::make_unique<Server>(Server::Options{.save = save, .port = port, .seed = 7});
    }
};

}

TEST_F(LocalServer, TellsWhereToPlay)
{
    vz::Http http;
    vz::Owner screen;
    auto ask = [&](std::string name, std::string body) {
        vz::Json reply;
        http.send({server->httpAddress() + name, "POST", {}, body}, screen.life(),
                  [&](auto& answer) { reply = vz::readJson(answer.body); });
        for (int i = 0; i < 2000 && http.pending(); i++)
            http.step(), server->step();
        return vz::partOf(reply, "data");
    };
    auto known = ask("server/", "gameId=1&opId=1&appId=1.game&columns=a");
    auto own = known["list"][0];
    EXPECT_EQ(vz::numberIn(own, "socket_port"), server->port());
    EXPECT_EQ(ask("getRecommendServer/", "opId=1")["recommend"][0], own["server_id"]);
    EXPECT_EQ(ask("server/server/list.php?", "gameId=1&opId=1&gameOpId=2")[0], own);
    std::string id = own["server_id"].dump();
    EXPECT_EQ(ask("getServerStatus/", "serverId=" + id)["status"], 0);
    server->status = 1;
    EXPECT_EQ(ask("getServerStatus/", "serverId=" + id)["status"], 1);
    EXPECT_EQ(ask("getServerStatus/", "serverId=5")["status"], 3);
    EXPECT_FALSE(ask("getNoticeList/", "lang=tw")["list"].empty());

    Client client(*server);
    msg::QuerySrvInfoReq query;
    query.set_server_id(std::stoll(id));
    auto info = client.ask<msg::QuerySrvInfoRes>(query);
    EXPECT_EQ(info.addr(), "127.0.0.1:" + std::to_string(server->port()));
}

TEST_F(LocalServer, AnAccountBelongsToItsToken)
{
    std::string log;
    vz::onLog([&](auto, auto line) { log += line; });
    Client client(*server);
    EXPECT_EQ(client.signIn("小明", "secret-ticket"), proto::NOCHARACTERFOUND);
    EXPECT_EQ((client.signIn<msg::GameplayReq, msg::GameplayRes>("小明", "secret-ticket")), 0);
    auto role = client.role();
    EXPECT_EQ(role.player().level(), 1);
    EXPECT_EQ(role.server_open_days(), 1);

    Client thief(*server);
    EXPECT_EQ(thief.signIn("小明", "guess"), proto::SIGN_IN_REFUSED);
    EXPECT_EQ(thief.signIn("小明", ""), proto::SIGN_IN_REFUSED);
    EXPECT_FALSE(thief.next<msg::QueryMyselfRes>());
    thief.say(msg::QueryMyselfReq());
    thief.steps(20);
    EXPECT_EQ(thief.link.state(), vz::TcpLink::State::Closed) << "who hasn't signed in hears nothing";

    // The second sign-in ends the first, which hears why.
    Client again(*server);
    EXPECT_EQ(again.signIn("小明", "secret-ticket"), 0);
    EXPECT_EQ(client.next<msg::DisconnectNotify>()->reason(), 1);
    client.steps(20);
    EXPECT_EQ(client.link.state(), vz::TcpLink::State::Closed);
    EXPECT_EQ(again.role().player().id(), role.player().id());

    vz::onLog({});
    EXPECT_THAT(log, Not(HasSubstr("secret-ticket")));
    server.reset();
    EXPECT_THAT(*vz::readFile(save), Not(HasSubstr("secret-ticket")));
}

TEST_F(LocalServer, ChangesAreToldFieldByFieldBeforeTheReplyOrNotAtAll)
{
    Client client(*server);
    client.create("小明");
    auto player = server->player(client.role().player().id());
    player->add(1, 500);

    EXPECT_EQ(server->change(*player,
                             [&] {
                                 player->info().set_level(31);
                                 player->info().set_vip(4);
                                 player->add(1, 150);
                                 return 0;
                             }),
              0);
    auto told = client.next<msg::ClientNotification>();
    ASSERT_TRUE(told);
    std::map<int64_t, msg::NotificationDelta> deltas;
    for (auto& delta : told->notifications())
        deltas[delta.ident()] = delta;
    EXPECT_EQ(deltas[proto::PLAYER_CHANGED].flags(), "\x05");
    EXPECT_THAT(deltas[proto::PLAYER_CHANGED].data(), ElementsAre(31, 4));
    EXPECT_THAT(deltas[proto::ITEM_CHANGED].data(), ElementsAre(1, player->amount(1)));

    int64_t gold = player->amount(1);
    EXPECT_EQ(server->change(*player,
                             [&] {
                                 player->add(1, -100);
                                 return +proto::NOT_ENOUGH;
                             }),
              proto::NOT_ENOUGH);
    EXPECT_EQ(player->amount(1), gold);
    client.steps(10);
    EXPECT_TRUE(client.heard.empty());
}

TEST_F(LocalServer, KeepsItsPlayersAcrossARestart)
{
    Client client(*server);
    client.create("小明");
    auto before = client.role();
    uint16_t port = server->port();
    server.reset();
    start(port);
    Client again(*server);
    EXPECT_EQ(again.signIn("小明", "小明's token"), 0);
    EXPECT_EQ(again.role().SerializeAsString(), before.SerializeAsString());

    std::string whole = *vz::readFile(save);
    server.reset();
    vz::writeFile(save, whole.substr(0, whole.size() / 2));
    start();
    EXPECT_TRUE(server->players().empty());
    EXPECT_TRUE(std::filesystem::exists(save + ".broken"));
}

TEST_F(LocalServer, MidnightIsAnnounced)
{
    Client client(*server);
    client.create("小明");
    client.role();
    server->setTime(vz::startOfDay(server->now()) + 86400 - 1);
    client.steps(10);
    EXPECT_TRUE(client.heard.empty());
    vz::Clock::get().step(1);
    EXPECT_TRUE(client.next<msg::MyselfZeroNotify>());
    EXPECT_EQ(client.role().server_open_days(), 2);
}

TEST_F(LocalServer, HasBadDaysWhenTold)
{
    Client client(*server);
    client.create("小明");
    server->refuseNext(proto::NOT_YET);
    int status = 0;
    client.ask<msg::QueryMyselfRes>(msg::QueryMyselfReq(), &status);
    EXPECT_EQ(status, proto::NOT_YET);

    server->delay(2);
    client.say(msg::QueryMyselfReq());
    client.steps(50);
    EXPECT_TRUE(client.heard.empty());
    vz::Clock::get().step(2);
    EXPECT_TRUE(client.next<msg::QueryMyselfRes>());
    server->delay(0);

    server->cut();
    client.steps(10);
    EXPECT_EQ(client.link.state(), vz::TcpLink::State::Closed);
    server->refuseLinks(true);
    Client refused(*server);
    refused.steps(20);
    EXPECT_EQ(refused.link.state(), vz::TcpLink::State::Closed);
}
