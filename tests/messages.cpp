#include "app/manager/Scene.h"
#include "app/manager/constants/items.h"
#include "app/manager/merge.h"
#include "app/models/ModelBase.h"
#include "app/rules/Codec.h"
#include "app/rules/notification.h"
#include "app/rules/protocol.h"
#include "field.h"
#include "fuzz.h"
#include "lines.h"
#include "message/arena.pb.h"
#include "message/friends.pb.h"
#include "message/login.pb.h"
#include "message/store.pb.h"
#include "message/trials.pb.h"
#include "server/Feature.h"
#include "server/refusals.h"
#include "vz/Clock.h"
#include "vz/Log.h"
#include "vz/Stage.h"
#include "vz/TcpServer.h"
#include <gmock/gmock.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

/// The client's game socket against a server that says what the test tells it to.
struct Connection : testing::Test
{
    vz::TcpServer server{0};
    std::unique_ptr<vz::TcpLink> link;
    std::vector<std::string> asked;
    std::vector<std::string> told; // events of the socket
    vz::Owner listener;

    void SetUp() override
    {
        auto tell = [this](const char* what) { return [this, what] { told.push_back(what); }; };
        listener.listen(app.sockets->events, EVENT_CONNECTED, tell("connected"));
        listener.listen(app.sockets->events, EVENT_CONNECT_FAILURE, tell("failed"));
        listener.listen(app.sockets->events, EVENT_CLOSED, tell("closed"));
        connect();
    }
    void TearDown() override { app.sockets->removeAll(); }

    void connect()
    {
        app.sockets->connect(SOCKET_GAME, "127.0.0.1", std::to_string(server.port()));
        run([this] { return app.sockets->isConnected(SOCKET_GAME) && link; });
    }

    /// Both sides, until it has come about.
    void run(const std::function<bool()>& done)
    {
        for (int i = 0; i < 10000 && !done(); i++) {
            if (auto accepted = server.accept())
                link = std::move(accepted);
            if (link) {
                link->step();
                while (auto bytes = link->receive())
                    asked.push_back(decode(*bytes)->name());
            }
            app.sockets->step();
        }
        ASSERT_TRUE(done());
    }
    void answer(const google::protobuf::Message& reply, int64_t status = 0)
    {
        msg::MessageHead head;
        if (status)
            head.set_status(status);
        link->send(encode(reply, head));
    }
};

struct ShopModel : ModelBase
{
    std::vector<std::string>& heard;
    std::string name;
    vz::Pass pass = vz::Pass::On;

    ShopModel(std::vector<std::string>& heard, std::string name) : heard(heard), name(std::move(name))
    {
        onMessage(&ShopModel::update);
        onReply(&ShopModel::show);
        onRefusal<msg::StoreBuyGoodsRes>(&ShopModel::unlock);
    }
    using ModelBase::send;

    vz::Pass update(const msg::StoreRefreshRes&)
    {
        heard.push_back(name + " updates");
        return pass;
    }
    void show(const msg::StoreBuyGoodsRes&) { heard.push_back(name + " shows"); }
    void unlock(const Reply& reply) { heard.push_back(name + " unlocks: " + std::to_string(reply.head.status())); }
};

}

TEST_F(Connection, BringRepliesToWhoeverMeansThem)
{
    std::vector<std::string> heard;
    ShopModel first(heard, "first"), second(heard, "second");
    auto gone = std::make_unique<ShopModel>(heard, "gone");
    gone->send(msg::StoreBuyGoodsReq());
    gone.reset();
    second.send(msg::StoreBuyGoodsReq());
    first.send(msg::StoreBuyGoodsReq());
    run([&] { return asked.size() == 3; });

    answer(msg::StoreBuyGoodsRes());
    answer(msg::StoreBuyGoodsRes());
    answer(msg::StoreBuyGoodsRes(), proto::NOT_ENOUGH);
    answer(msg::StoreBuyGoodsRes()); // nobody asked for this one
    answer(msg::StoreRefreshRes());
    run([&] { return heard.size() >= 4; });
    EXPECT_THAT(heard, ElementsAre("second shows", "first unlocks: " + std::to_string(proto::NOT_ENOUGH),
                                   "first updates", "second updates"));

    heard.clear();
    first.pass = vz::Pass::Stop;
    answer(msg::StoreRefreshRes());
    run([&] { return !heard.empty(); });
    EXPECT_THAT(heard, ElementsAre("first updates"));
}

TEST_F(Connection, TellThePlayerWhatNobodyElseTakesCareOf)
{
    auto scene = vz::make<BaseScene>();
    vz::Stage::get().root->attach(scene);
    app.scene = scene.get();
    vz::Owner careful;
    careful.listen(app.sockets->events, EVENT_DATA_ERROR, [](const Reply& reply) {
        return reply.head.status() == proto::NOCHARACTERFOUND ? vz::Pass::Stop : vz::Pass::On;
    });
    bool told = false;
    vz::Owner last;
    last.listen(app.sockets->events, EVENT_DATA, [&] { told = true; });

    for (int status : {proto::NOCHARACTERFOUND, proto::NOT_ENOUGH}) {
        told = false;
        answer(msg::LoginRes(), status);
        answer(msg::StoreRefreshRes());
        run([&] { return told; });
        EXPECT_EQ(scene->getLayerTop()->children().size(), status == proto::NOT_ENOUGH) << status;
    }
    app.scene = nullptr;
    vz::Stage::get().clear();
}

TEST_F(Connection, KeepRequestsForTheNextConnectionAndUnlockWhoWaited)
{
    std::vector<std::string> heard;
    ShopModel shop(heard, "shop");
    shop.send(msg::StoreBuyGoodsReq());
    shop.send(msg::TrialsFightEnterReq()); // may have begun the fight
    shop.send(msg::TrialsQueryReq());
    run([&] { return asked.size() == 3; });
    link.reset();
    run([&] { return told.size() == 2; });
    EXPECT_THAT(told, ElementsAre("connected", "closed"));
    EXPECT_TRUE(heard.empty()) << "the answers are still to come";

    shop.send(msg::StoreRefreshReq());
    shop.send(msg::StoreBuyGoodsReq()); // a second tap
    shop.send(msg::LoginReq());         // begins anew by itself
    asked.clear();
    connect();
    app.sockets->resendCache();
    app.sockets->resendCache();
    shop.send(msg::ArenaEnterReq());
    run([&] { return asked.size() >= 5; });
    EXPECT_THAT(asked, ElementsAre("StoreBuyGoodsReq", "TrialsFightEnterReq", "TrialsQueryReq", "StoreRefreshReq",
                                   "ArenaEnterReq"));

    answer(msg::StoreBuyGoodsRes());
    run([&] { return heard.size() == 1; });
    EXPECT_EQ(heard.back(), "shop shows") << "the reply finds who asked before the connection was lost";

    // What ends the connection each time is given up, and no button stays locked.
    shop.send(msg::StoreBuyGoodsReq());
    for (size_t losses = 2; losses <= 5; losses++) {
        link.reset();
        run([&] { return told.size() == 2 * losses; });
        connect();
        app.sockets->resendCache();
    }
    EXPECT_THAT(heard, ElementsAre("shop shows", "shop unlocks: 5000"));
}

namespace {

struct GiverModel : ModelBase
{
    std::vector<int64_t> given;

    GiverModel() { onReply(&GiverModel::onGiven); }
    void give(int64_t owner) { sendOnce(&msg::GiveEnergyReq::set_friend_owner, owner); }
    bool isGiving() const { return awaits<msg::GetEnergyReq, msg::GiveEnergyReq>(); }
    void onGiven(const msg::GiveEnergyRes&, const msg::GiveEnergyReq& asked)
    {
        given.push_back(asked.friend_owner());
        if (given.size() == 2)
            give(2); // it may be asked again at once
    }
};

}

TEST_F(Connection, LetASecondTapDoNothingUntilTheAnswerHasCome)
{
    GiverModel giver, other;
    for (int64_t owner : {1, 1, 2, 1, 2})
        giver.give(owner);
    other.give(1);
    run([&] { return asked.size() == 3; });
    answer(msg::GiveEnergyRes());
    answer(msg::GiveEnergyRes());
    run([&] { return giver.given.size() == 2 && asked.size() == 4; });
    EXPECT_THAT(giver.given, ElementsAre(1, 2)) << "each answer brings its request along";
    EXPECT_TRUE(giver.isGiving());

    link.reset();
    run([&] { return told.size() == 2; });
    EXPECT_TRUE(giver.isGiving()) << "the answer comes on the next line";
    asked.clear();
    giver.give(2);
    giver.give(3);
    giver.give(3);
    connect();
    app.sockets->resendCache();
    giver.give(3);
    giver.give(4);
    run([&] { return asked.size() >= 4; });
    for (int answers = 0; answers < 4; answers++)
        answer(msg::GiveEnergyRes());
    run([&] { return !giver.isGiving(); });
    EXPECT_THAT(giver.given, ElementsAre(1, 2, 2, 3, 4));
    EXPECT_EQ(asked.size(), 4u);
}

/// Whatever is asked again after a loss may have been done before it: once more must bring, cost and begin nothing.
TEST(Lookups, ChangeNothingWhenAskedAgain)
{
    constexpr int TRIES = 12;
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 1'000'000}, {ITEM_ENERGY_ENTRY, 1000}},
                   .level = 60,
                   .prepare = [](server::Player& role) {
                       practised(role);
                       role.changeInfo().set_vip(16);
                   }});
    auto& role = player.role();
    auto kept = [&] {
        std::map<std::string, std::string> parts;
        save::World world;
        role.state.write(world.mutable_state());
        player.server->state.write(world.mutable_state());
        for (auto& part : world.state())
            parts[part.type()] += read(part)->DebugString();
        return parts;
    };
    Filler filler(1);
    filler.learn(role.state.change<msg::QueryMyselfHeroRes>());
    int accepted = 0;
    for (auto type : allMessages(true)) {
        auto handler = server::handlerOf(*type);
        if (!isReadOnly(*type) || !handler || !handler->reply)
            continue;
        std::vector<std::unique_ptr<google::protobuf::Message>> requests;
        for (int i = 0; i < TRIES; i++)
            filler.fill(*requests.emplace_back(type->New()));
        auto ask = [&] {
            for (auto& request : requests) {
                std::unique_ptr<google::protobuf::Message> reply(handler->reply->New());
                accepted += !player.server->change(role, [&] { return handler->call(role, *request, reply.get()); });
            }
        };
        ask();
        auto before = kept();
        ask();
        for (auto& [part, value] : kept())
            EXPECT_TRUE(value == before[part]) << type->GetTypeName() << " changes " << part;
    }
    EXPECT_GT(accepted, 1000);
}

TEST_F(Connection, EndAConnectionThatTalksNonsenseOrFallsSilent)
{
    std::vector<std::string> errors;
    vz::onLog([&](std::string_view tag, std::string_view line) {
        if (tag == "error")
            errors.emplace_back(line);
    });
    auto closes = [&] {
        run([&] { return !told.empty() && told.back() == "closed"; });
        told.clear();
        link.reset();
        connect();
    };

    link->send(std::string("\x05\0\xa2\x0f\x01\0\xff", 7)); // a head that is none
    closes();
    ASSERT_EQ(errors.size(), 1u);
    EXPECT_THAT(errors[0], HasSubstr("damaged"));

    std::string unknown("\xff\xff\xff\xff\0\0", 6);
    link->send(unknown);
    answer(msg::StoreRefreshRes());
    std::vector<std::string> heard;
    ShopModel shop(heard, "shop");
    run([&] { return !heard.empty(); });
    EXPECT_THAT(told, ElementsAre("connected")) << "a newer server's messages do no harm";

    shop.send(msg::StoreRefreshReq());
    vz::Clock::get().step(20);
    app.sockets->step();
    EXPECT_TRUE(app.sockets->isConnected(SOCKET_GAME));
    vz::Clock::get().step(11);
    closes();
    vz::onLog({});
}

TEST_F(Connection, TakeARequestThatComesBackForItsRefusal)
{
    std::vector<std::string> heard;
    ShopModel shop(heard, "shop");
    shop.send(msg::StoreBuyGoodsReq());
    run([&] { return asked.size() == 1; });
    answer(msg::StoreBuyGoodsReq(), server::SERVER_TOO_OLD);
    run([&] { return !heard.empty(); });
    EXPECT_THAT(heard, ElementsAre("shop unlocks: " + std::to_string(server::SERVER_TOO_OLD)));
}

TEST(TcpLink, SurvivesLengthsAndEndsThatCannotBe)
{
    std::vector<std::string> errors;
    vz::onLog([&](std::string_view, std::string_view line) { errors.emplace_back(line); });
    struct Case
    {
        std::string bytes;
        const char* error;
    };
    for (auto& [bytes, error] : {Case{"\xff\xff\xff\xff!", "4294967295 bytes"},
                                 Case{std::string("\x08\0\0\0abc", 7), "7 of 12"}, Case{"ab", "2 of 4"}}) {
        vz::TcpServer server(0);
        int raw = socket(AF_INET, SOCK_STREAM, 0);
        sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(server.port())};
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        ASSERT_EQ(::connect(raw, reinterpret_cast<sockaddr*>(&address), sizeof(address)), 0);
        ASSERT_EQ(write(raw, bytes.data(), bytes.size()), static_cast<ssize_t>(bytes.size()));
        untilArrived();
        close(raw);
        auto link = server.accept();
        ASSERT_TRUE(link);
        errors.clear();
        for (int i = 0; i < 1000 && errors.empty(); i++) {
            link->step();
            EXPECT_FALSE(link->receive());
        }
        ASSERT_EQ(errors.size(), 1u);
        EXPECT_THAT(errors[0], HasSubstr(error));
        EXPECT_EQ(link->state(), vz::TcpLink::State::Closed);
        EXPECT_FALSE(link->receive());
    }
    vz::onLog({});
}

TEST(Notification, GivesEachFieldOfTheMaskItsValue)
{
    msg::NotificationDelta change;
    change.set_flags(std::string("\x05\x02\xff", 3));
    for (int value : {31, 4, 77})
        change.add_data(value);
    std::vector<std::pair<int, int64_t>> fields;
    forEachField(change, 24, [&](int field, int64_t value) { fields.emplace_back(field, value); });
    EXPECT_THAT(fields, ElementsAre(std::pair(0, 31), std::pair(2, 4), std::pair(9, 77)))
        << "fields without a value stay";
}

TEST(Merge, ReplacesWhatIsToldAndKeepsTheRest)
{
    msg::ClientTalkMessage kept, news;
    kept.set_message_entry(7);
    kept.set_body("old");
    kept.add_args("a");
    kept.add_args("b");
    kept.mutable_sender()->set_id(1);
    kept.mutable_sender()->set_type(2);
    news.set_message_entry(0);
    news.add_args("c");
    news.mutable_sender()->set_id(3);
    merge(kept, news);

    EXPECT_TRUE(kept.has_message_entry());
    EXPECT_EQ(kept.message_entry(), 0);
    EXPECT_EQ(kept.body(), "old");
    EXPECT_THAT(kept.args(), ElementsAre("c"));
    EXPECT_EQ(kept.sender().id(), 3);
    EXPECT_FALSE(kept.sender().has_type()) << "a record inside is replaced whole";
}
