/*
 * Tests how the client exchanges messages: the game socket and the models that use it, the limits
 * of a raw connection, and the helpers that read notifications and merge messages. It also checks
 * that read-only requests leave the saved state alone. The socket tests share a fixture that plays
 * the server on the loopback address. They send requests through small models, step both ends by
 * hand until something has arrived, and answer with messages of their choice. What happens is
 * collected in `requests`, `events` and the models' own lists, which are then compared.
 */
#include "HostileFiller.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/texts.h"
#include "app/manager/merge.h"
#include "app/models/ModelBase.h"
#include "app/rules/Codec.h"
#include "app/rules/notification.h"
#include "app/rules/protocol.h"
#include "copyBotHeroes.h"
#include "lines.h"
#include "message/arena.pb.h"
#include "message/friends.pb.h"
#include "message/login.pb.h"
#include "message/store.pb.h"
#include "message/trials.pb.h"
#include "message_types.h"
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

/// The client's game socket, connected to a server whose messages the test sends.
struct Connection : testing::Test
{
    // Port 0 lets the system choose a free port, which `connect` then asks for.
    vz::TcpServer server{0};
    // The server's end of the connection, null until `run` has accepted one. Resetting it breaks
    // the connection.
    std::unique_ptr<vz::TcpConnection> link;
    std::vector<std::string> requests;
    std::vector<std::string> events; // events of the socket
    vz::Owner listener;

    void SetUp() override
    {
        auto tell = [this](const char* what) { return [this, what] { events.push_back(what); }; };
        listener.listen(app.sockets->events, EVENT_CONNECTED, tell("connected"));
        listener.listen(app.sockets->events, EVENT_CONNECT_FAILURE, tell("failed"));
        listener.listen(app.sockets->events, EVENT_CLOSED, tell("closed"));
        connect();
    }
    void TearDown() override { app.sockets->removeAll(); }

    void connect()
    {
        app.sockets->connect(SOCKET_GAME, "127.0.0.1", std::to_string(server.port()));
        // Both ends must be ready. After a loss the test has to reset `link` first, or the old one
        // would be taken for the new one.
        run([this] { return app.sockets->isConnected(SOCKET_GAME) && link; });
    }

    /// Steps client and server until the condition is true.
    void run(const std::function<bool()>& done)
    {
        // The limit turns a condition that stays false into a failure instead of a hang. That
        // failure ends only this function, not the test that called it.
        for (int i = 0; i < 10000 && !done(); i++) {
            if (auto accepted = server.accept())
                link = std::move(accepted);
            if (link) {
                link->step();
                while (auto bytes = link->receive())
                    requests.push_back(decode(*bytes)->name());
            }
            app.sockets->step();
        }
        ASSERT_TRUE(done());
    }
    // A status other than 0 makes the message a refusal; with 0 the field stays unset.
    void answer(const google::protobuf::Message& reply, int64_t status = 0)
    {
        msg::MessageHead head;
        if (status)
            head.set_status(status);
        link->send(encode(reply, head));
    }
};

// Records which handler ran for which model. Several models can share one list, so it also shows
// the order between them. The model keeps a reference, so the list must outlive it.
struct ShopModel : ModelBase
{
    std::vector<std::string>& calls;
    std::string name;
    // `Stop` keeps a refresh message from the models that come after this one.
    vz::Pass pass = vz::Pass::On;

    ShopModel(std::vector<std::string>& calls, std::string name) : calls(calls), name(std::move(name))
    {
        onMessage(&ShopModel::update);
        onReply(&ShopModel::show);
        // A refused purchase comes here instead of to `show`.
        onRefusal<msg::StoreBuyGoodsRes>(&ShopModel::unlock);
    }
    using ModelBase::send;

    vz::Pass update(const msg::StoreRefreshRes&)
    {
        calls.push_back(name + " updates");
        return pass;
    }
    void show(const msg::StoreBuyGoodsRes&) { calls.push_back(name + " shows"); }
    void unlock(const Reply& reply) { calls.push_back(name + " unlocks: " + std::to_string(reply.head.status())); }
};

}

// Replies are matched with requests in the order of sending: gone, second, first. So the first
// reply is dropped with its model, the next goes to second, and the refusal goes to first. The
// refresh reply, which nobody asked for, reaches both living models in the order of their
// creation.
TEST_F(Connection, DeliversRepliesToTheModelThatAsked)
{
    std::vector<std::string> calls;
    ShopModel first(calls, "first"), second(calls, "second");
    auto gone = std::make_unique<ShopModel>(calls, "gone");
    gone->send(msg::StoreBuyGoodsReq());
    gone.reset();
    second.send(msg::StoreBuyGoodsReq());
    first.send(msg::StoreBuyGoodsReq());
    run([&] { return requests.size() == 3; });

    answer(msg::StoreBuyGoodsRes());
    answer(msg::StoreBuyGoodsRes());
    answer(msg::StoreBuyGoodsRes(), proto::NOT_ENOUGH);
    answer(msg::StoreBuyGoodsRes()); // a reply without a request
    answer(msg::StoreRefreshRes());
    run([&] { return calls.size() >= 4; });
    EXPECT_THAT(calls, ElementsAre("second shows", "first unlocks: " + std::to_string(proto::NOT_ENOUGH),
                                   "first updates", "second updates"));

    calls.clear();
    first.pass = vz::Pass::Stop;
    answer(msg::StoreRefreshRes());
    run([&] { return !calls.empty(); });
    EXPECT_THAT(calls, ElementsAre("first updates"));
}

// An error appears on the top layer unless a listener of EVENT_DATA_ERROR stops it, as the handler
// here does for one of the two statuses.
TEST_F(Connection, ShowsUnhandledErrors)
{
    auto scene = vz::make<BaseScene>();
    vz::Stage::get().root->attach(scene);
    app.scene = scene.get();
    vz::Owner handler;
    handler.listen(app.sockets->events, EVENT_DATA_ERROR, [](const Reply& reply) {
        return reply.head.status() == proto::NOCHARACTERFOUND ? vz::Pass::Stop : vz::Pass::On;
    });
    bool isReceived = false;
    vz::Owner last;
    last.listen(app.sockets->events, EVENT_DATA, [&] { isReceived = true; });

    // The handled status comes first, because a message shown for the other one could still be on
    // the layer and spoil the count.
    for (int status : {proto::NOCHARACTERFOUND, proto::NOT_ENOUGH}) {
        isReceived = false;
        answer(msg::LoginRes(), status);
        // This reply travels behind the refusal, so its arrival tells that the refusal has been
        // processed too.
        answer(msg::StoreRefreshRes());
        run([&] { return isReceived; });
        // The bool is compared as a number: no child for the handled status, exactly one for the
        // other.
        EXPECT_EQ(scene->getLayerTop()->children().size(), status == proto::NOT_ENOUGH) << status;
    }
    // The global pointer must not outlast the scene, which lives only in this test.
    app.scene = nullptr;
    vz::Stage::get().clear();
}

TEST_F(Connection, RepeatsRequestsOnTheNextConnection)
{
    std::vector<std::string> calls;
    ShopModel shop(calls, "shop");
    shop.send(msg::StoreBuyGoodsReq());
    shop.send(msg::TrialsFightEnterReq());
    shop.send(msg::TrialsQueryReq());
    run([&] { return requests.size() == 3; });
    link.reset();
    // Each lost connection adds one "connected" and one "closed", so n losses make 2n events. The
    // loop below counts on this too.
    run([&] { return events.size() == 2; });
    EXPECT_THAT(events, ElementsAre("connected", "closed"));
    EXPECT_TRUE(calls.empty()) << "the requests will be repeated";

    shop.send(msg::StoreRefreshReq());
    shop.send(msg::StoreBuyGoodsReq()); // a second tap
    shop.send(msg::LoginReq());         // isn't repeated, because reconnecting signs in again
    requests.clear();
    connect();
    app.sockets->resendCache();
    app.sockets->resendCache();
    shop.send(msg::ArenaEnterReq());
    run([&] { return requests.size() >= 5; });
    // The second purchase is missing because the first is still waiting, and the second
    // `resendCache` adds nothing. ArenaEnterReq was sent last, so any duplicates would have
    // arrived before it.
    EXPECT_THAT(requests, ElementsAre("StoreBuyGoodsReq", "TrialsFightEnterReq", "TrialsQueryReq", "StoreRefreshReq",
                                      "ArenaEnterReq"));

    answer(msg::StoreBuyGoodsRes());
    run([&] { return calls.size() == 1; });
    EXPECT_EQ(calls.back(), "shop shows") << "the reply finds who asked before the connection was lost";

    // A request after which the connection always breaks is repeated three times, then given up: the button is
    // unlocked.
    shop.send(msg::StoreBuyGoodsReq());
    // The purchase first goes out on the second connection, which is loss 2. Its three repeats go
    // out on the next three connections, losses 3 to 5, so it is given up in the last round.
    for (size_t losses = 2; losses <= 5; losses++) { // the first one was above
        link.reset();
        run([&] { return events.size() == 2 * losses; });
        connect();
        app.sockets->resendCache();
    }
    EXPECT_THAT(calls, ElementsAre("shop shows", "shop unlocks: " + std::to_string(TIPS_OFFLINE)));
}

namespace {

struct GiverModel : ModelBase
{
    std::vector<int64_t> given;

    GiverModel() { onReply(&GiverModel::onGiven); }
    // `sendOnce` drops a request while this model awaits the reply to an equal one. Another owner
    // makes it a different request.
    void give(int64_t owner) { sendOnce(&msg::GiveEnergyReq::set_friend_owner, owner); }
    // One waiting request of either type is enough.
    bool isGiving() const { return awaits<msg::GetEnergyReq, msg::GiveEnergyReq>(); }
    void onGiven(const msg::GiveEnergyRes&, const msg::GiveEnergyReq& answered)
    {
        given.push_back(answered.friend_owner());
        // This happens once, inside the handler of the second reply. It works only if the answered
        // request has stopped counting as awaited before the handler runs.
        if (given.size() == 2)
            give(2); // the same request may be sent again immediately
    }
};

}

// Of giver's five calls only owners 1 and 2 are sent, and `other` adds its own request for owner
// 1, which makes three. Two answers serve giver, whose handler then sends owner 2 again as the
// fourth. When the connection breaks, the request of `other` and that fourth one are still
// waiting.
TEST_F(Connection, IgnoresASecondTapUntilTheReply)
{
    GiverModel giver, other;
    for (int64_t owner : {1, 1, 2, 1, 2})
        giver.give(owner);
    other.give(1);
    run([&] { return requests.size() == 3; });
    answer(msg::GiveEnergyRes());
    answer(msg::GiveEnergyRes());
    run([&] { return giver.given.size() == 2 && requests.size() == 4; });
    EXPECT_THAT(giver.given, ElementsAre(1, 2)) << "each handler gets the request of its reply";
    EXPECT_TRUE(giver.isGiving());

    link.reset();
    run([&] { return events.size() == 2; });
    EXPECT_TRUE(giver.isGiving()) << "the reply comes with the next connection";
    requests.clear();
    // Owner 2 is still waiting from before, so these three calls add just one request, for owner
    // 3.
    giver.give(2);
    giver.give(3);
    giver.give(3);
    connect();
    app.sockets->resendCache();
    giver.give(3);
    giver.give(4);
    run([&] { return requests.size() >= 4; });
    // The waiting requests are owner 1 from `other`, then 2, 3 and 4 from giver. The first answer
    // therefore doesn't show in `giver.given`, which grows from two entries to five.
    for (int answers = 0; answers < 4; answers++)
        answer(msg::GiveEnergyRes());
    run([&] { return !giver.isGiving(); });
    EXPECT_THAT(giver.given, ElementsAre(1, 2, 2, 3, 4));
    EXPECT_EQ(requests.size(), 4u);
}

/// Read-only requests may be sent again after a lost connection, so they must not change anything.
TEST(ReadOnlyRequests, ChangeNothing)
{
    constexpr int TRIES = 12;
    // A rich player of a high level meets fewer refusals, and only accepted requests can show a
    // change.
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 1'000'000}, {ITEM_ENERGY_ENTRY, 1000}},
                   .level = 60,
                   .prepare = [](server::Player& role) {
                       copyBotHeroes(role);
                       role.changeInfo().set_vip(16);
                   }});
    auto& role = player.role();
    // The saved parts of the player and of the server as text, by type. Parts of the same type are
    // joined, so a change in one of them shows too.
    auto savedState = [&] {
        std::map<std::string, std::string> parts;
        save::World world;
        role.state.write(world.mutable_state());
        player.server->state.write(world.mutable_state());
        for (auto& part : world.state())
            parts[part.type()] += parse(part)->DebugString();
        return parts;
    };
    HostileFiller filler(1);
    filler.learn(role.state.change<msg::QueryMyselfHeroRes>());
    int accepted = 0;
    for (auto type : allMessages(/*areRequests=*/true)) {
        auto handler = server::handlerOf(*type);
        if (!isReadOnly(*type) || !handler || !handler->reply)
            continue;
        // Both rounds use the same filled requests. The first round may still change something;
        // the state is taken after it, and only the repetition must leave it alone.
        std::vector<std::unique_ptr<google::protobuf::Message>> requests;
        for (int i = 0; i < TRIES; i++)
            filler.fill(*requests.emplace_back(type->New()));
        auto ask = [&] {
            for (auto& request : requests) {
                std::unique_ptr<google::protobuf::Message> reply(handler->reply->New());
                // A result of 0 counts as accepted. Both rounds count, up to 24 for a type, so a
                // total above 1000 needs at least 42 types.
                accepted += !player.server->change(role, [&] { return handler->call(role, *request, reply.get()); });
            }
        };
        ask(); // as before the connection was lost
        auto before = savedState();
        ask();
        // A part that didn't exist before is compared with an empty text, so a new part with
        // content is reported as well.
        for (auto& [part, value] : savedState())
            EXPECT_TRUE(value == before[part]) << type->GetTypeName() << " changes " << part;
    }
    EXPECT_GT(accepted, 1000) << "refused requests prove nothing";
}

TEST_F(Connection, ClosesOnDamagedDataOrSilence)
{
    std::vector<std::string> errors;
    vz::onLog([&](std::string_view tag, std::string_view line) {
        if (tag == "error")
            errors.emplace_back(line);
    });
    // The events are cleared before connecting, so afterwards the list holds just the new
    // "connected".
    auto expectClosedAndReconnect = [&] {
        run([&] { return !events.empty() && events.back() == "closed"; });
        events.clear();
        link.reset();
        connect();
    };

    // The length is given because the literal contains zero bytes, where the string would
    // otherwise end.
    link->send(std::string("\x05\0\xa2\x0f\x01\0\xff", 7)); // an invalid head
    expectClosedAndReconnect();
    ASSERT_EQ(errors.size(), 1u);
    EXPECT_THAT(errors[0], HasSubstr("damaged"));

    std::string unknownMessage("\xff\xff\xff\xff\0\0", 6);
    link->send(unknownMessage);
    answer(msg::StoreRefreshRes());
    std::vector<std::string> calls;
    ShopModel shop(calls, "shop");
    run([&] { return !calls.empty(); });
    EXPECT_THAT(events, ElementsAre("connected")) << "unknown messages of a newer server are skipped";

    shop.send(msg::StoreRefreshReq());
    // The clock is moved by hand: the request has waited 20 seconds here and 31 after the next
    // step, which is over the limit.
    vz::Clock::get().step(20);
    app.sockets->step();
    EXPECT_TRUE(app.sockets->isConnected(SOCKET_GAME));
    vz::Clock::get().step(11); // a reply may take 30 seconds
    expectClosedAndReconnect();
    // The callback refers to the local `errors`, so it must be removed before they are gone.
    vz::onLog({});
}

// The server sends back the request itself with a status. The refusal handler must run although it
// is registered for the reply type, StoreBuyGoodsRes.
TEST_F(Connection, TreatsAReturnedRequestAsRefused)
{
    std::vector<std::string> calls;
    ShopModel shop(calls, "shop");
    shop.send(msg::StoreBuyGoodsReq());
    run([&] { return requests.size() == 1; });
    answer(msg::StoreBuyGoodsReq(), server::SERVER_TOO_OLD);
    run([&] { return !calls.empty(); });
    EXPECT_THAT(calls, ElementsAre("shop unlocks: " + std::to_string(server::SERVER_TOO_OLD)));
}

TEST(TcpConnection, ClosesOnInvalidLengths)
{
    std::vector<std::string> errors;
    vz::onLog([&](std::string_view, std::string_view line) { errors.emplace_back(line); });
    struct Case
    {
        std::string bytes;
        const char* error;
    };
    // A message starts with its length in four bytes, which don't count themselves: a length of 8
    // makes 12 bytes, of which 7 arrive. The first case announces far too much, and the last one
    // ends inside the length.
    for (auto& [bytes, error] : {Case{"\xff\xff\xff\xff!", "4294967295 bytes"},
                                 Case{std::string("\x08\0\0\0abc", 7), "7 of 12"}, Case{"ab", "2 of 4"}}) {
        vz::TcpServer server(0);
        // A plain system socket sends exactly the bytes of the case.
        int raw = socket(AF_INET, SOCK_STREAM, 0);
        sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(server.port())};
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        ASSERT_EQ(::connect(raw, reinterpret_cast<sockaddr*>(&address), sizeof(address)), 0);
        ASSERT_EQ(write(raw, bytes.data(), bytes.size()), static_cast<ssize_t>(bytes.size()));
        waitForDelivery();
        // The two short cases become errors only when the stream ends; until then the rest could
        // still arrive.
        close(raw);
        auto link = server.accept();
        ASSERT_TRUE(link);
        // The listener takes lines of any tag, so those logged before reading must not count.
        errors.clear();
        for (int i = 0; i < 1000 && errors.empty(); i++) {
            link->step();
            EXPECT_FALSE(link->receive());
        }
        ASSERT_EQ(errors.size(), 1u);
        EXPECT_THAT(errors[0], HasSubstr(error));
        EXPECT_EQ(link->state(), vz::TcpConnection::State::Closed);
        EXPECT_FALSE(link->receive());
    }
    vz::onLog({});
}

TEST(Notification, PairsFieldsOfTheMaskWithValues)
{
    msg::NotificationDelta change;
    // The lowest bit of the first byte is field 0. 0x05 marks fields 0 and 2, 0x02 in the second
    // byte marks 8 + 1 = 9, and 0xff marks 16 to 23. The three values are used up by 0, 2 and 9,
    // so the last eight fields are not reported.
    change.set_flags(std::string("\x05\x02\xff", 3));
    for (int value : {31, 4, 77})
        change.add_data(value);
    std::vector<std::pair<int, int64_t>> fields;
    forEachField(change, 24, [&](int field, int64_t value) { fields.emplace_back(field, value); });
    EXPECT_THAT(fields, ElementsAre(std::pair(0, 31), std::pair(2, 4), std::pair(9, 77)))
        << "fields without a value stay";
}

// Unlike protobuf's own `MergeFrom`, which appends repeated fields and merges nested messages,
// `merge` replaces both.
TEST(Merge, ReplacesGivenFieldsAndKeepsTheRest)
{
    msg::ClientTalkMessage message, update;
    message.set_message_entry(7);
    message.set_body("old");
    message.add_args("a");
    message.add_args("b");
    message.mutable_sender()->set_id(1);
    message.mutable_sender()->set_type(2);
    // A field set to 0 still counts as given, so it replaces the 7. The body isn't set in the
    // update and therefore stays.
    update.set_message_entry(0);
    update.add_args("c");
    update.mutable_sender()->set_id(3);
    merge(message, update);

    EXPECT_TRUE(message.has_message_entry());
    EXPECT_EQ(message.message_entry(), 0);
    EXPECT_EQ(message.body(), "old");
    EXPECT_THAT(message.args(), ElementsAre("c"));
    EXPECT_EQ(message.sender().id(), 3);
    EXPECT_FALSE(message.sender().has_type()) << "nested messages are replaced as a whole";
}
