/*
 * Runs a server and simulated clients in one process, on a clock that is moved by hand, and takes
 * the processor time of the server's steps alone. createWorld() lets one player sign in and copies
 * him into the world's file; measure() then starts a new server on that file. Its clients sign in
 * spread over a warming-up, play for a minute that gives the cost of a request, and go on across
 * midnight and a jump of half a day. A player's name is his token too, so clients can sign in as
 * any copy.
 */
#include "app/config/tables.h"
#include "app/manager/constants/items.h"
#include "app/rules/Codec.h"
#include "cpuTime.h"
#include "message/arena.pb.h"
#include "message/campaign.pb.h"
#include "message/friends.pb.h"
#include "message/mail.pb.h"
#include "message/player.pb.h"
#include "message/ranking.pb.h"
#include "message/store.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/fights.h"
#include "table/heroes.pb.h"
#include "table/items.pb.h"
#include "vz/Clock.h"
#include "vz/Date.h"
#include "vz/Files.h"
#include "vz/Log.h"
#include <filesystem>
#include <fmt/format.h>
#include <fstream>
#include <iostream>
#include <openssl/evp.h>
#include <unistd.h>

/// Measures the server with many players online, in worlds with few and with many registered players:
///     bench_server [players [registered...]]
/// It prints the server's processor time on one core, the bytes that it writes, and the longest step at each part of
/// the day.

using google::protobuf::Message;

namespace {

constexpr double FRAME = .01;           // seconds between the server's steps
constexpr double INTERVAL = 4.3;        // seconds between a player's requests
constexpr int64_t MORNING = 1782000000; // in June 2026
constexpr int64_t FIRST_STAGE = 10010;

/// Bytes that this process has written so far.
double bytesWritten()
{
    std::ifstream counts("/proc/self/io");
    std::string word;
    double bytes = 0;
    // Each line is a name and a number. wchar counts the bytes passed to write calls, whether or
    // not they have reached the disk.
    while (counts >> word >> bytes)
        if (word == "wchar:")
            return bytes;
    return 0;
}

/// A client that signs in, loads its state, looks at stores and rankings, and fights.
class BenchClient
{
public:
    // The client sends nothing before begin, a time of vz::Clock.
    BenchClient(const server::Server& server, std::string name, double begin)
        : link_("127.0.0.1", std::to_string(server.port())), name_(std::move(name)), next_(begin)
    {}

    int replies = 0, refusals = 0;

    void step()
    {
        link_.step();
        while (auto bytes = link_.receive()) {
            auto packet = decode(*bytes);
            // Skips what can't be decoded and whatever isn't the awaited reply, such as
            // notifications. When no reply is awaited, expectedReply_ is null and every packet is
            // dropped.
            if (!packet || packet->body->GetDescriptor() != expectedReply_)
                continue;
            replies++;
            refusals += packet->head.status() != 0;
            expectedReply_ = nullptr;
            reply_ = std::move(packet->body);
        }
        // At most one request is under way, so reply_ is always the answer to the latest request
        // when nextRequest() looks at it.
        if (expectedReply_ || vz::Clock::get().now() < next_)
            return;
        // Counts from the planned time and not from now, so a late reply doesn't lower the rate: a
        // request due at 10.0 but sent at 10.5 is followed by one due at 14.3.
        next_ += INTERVAL;
        if (auto request = nextRequest()) {
            // The reply's type must be known before sending, since step() waits for just that
            // type. Requests without a handler get it from their name.
            expectedReply_ = server::handlerOf(*request) ? server::handlerOf(*request)->reply->GetDescriptor()
                                                         : replyNamedLike(*request)->GetDescriptor();
            link_.send(encode(*request, {}));
        }
    }

private:
    template<class Request>
    static std::unique_ptr<Message> make(auto fill)
    {
        auto request = std::make_unique<Request>();
        fill(*request);
        return request;
    }
    template<class Request>
    static std::unique_ptr<Message> make()
    {
        return std::make_unique<Request>();
    }

    // Goes through a cycle of 22 requests, about 95 s at one every 4.3 s. The order matters: a
    // fight needs the reply to the request just before it.
    std::unique_ptr<Message> nextRequest()
    {
        auto store = [](auto& request) { request.set_store_entry(1); };
        switch (done_++ % 22) {
        case 0:
            return make<msg::LoginReq>([&](auto& request) {
                request.mutable_login_info()->set_username(name_);
                request.mutable_login_info()->set_token(name_);
            });
        case 1:
            return make<msg::QueryMyselfReq>();
        case 2:
            return make<msg::QueryMyselfHeroReq>();
        case 3:
            return make<msg::QueryMyselfStageReq>();
        case 4:
            return make<msg::QueryMyselfActivityReq>();
        case 5:
            return make<msg::FriendListReq>();
        case 6:
            return make<msg::QueryMailReq>();
        case 7:
        case 9:
            return make<msg::StoreQueryReq>(store);
        case 8:
            return make<msg::StoreBuyGoodsReq>([](auto& request) {
                request.set_store_entry(1);
                request.set_goods_idx(1);
            });
        case 10:
        case 11:
            // done_ is already incremented here, so case 10 asks for 11 % 2 + 1 = 2 and case 11
            // for 12 % 2 + 1 = 1.
            return make<msg::ExtraLadderReq>([this](auto& request) { request.set_ladder_type(done_ % 2 + 1); });
        case 12:
            return make<msg::ArenaEnterReq>();
        case 13:
            return make<msg::ArenaRefreshReq>();
        case 14:
            // Enters again, because the fight in the next case needs an ArenaEnterRes as the last
            // reply, not that of the refresh.
            return make<msg::ArenaEnterReq>();
        case 15:
            // A refusal or an empty list of opponents leads to another ArenaEnterReq, so the cycle
            // keeps its length.
            if (auto arena = dynamic_cast<msg::ArenaEnterRes*>(reply_.get()); arena && arena->fight_players_size())
                return make<msg::ArenaFightReq>([&](auto& request) {
                    request.set_rank(arena->fight_players(0).rank());
                    request.set_ruid(arena->fight_players(0).ruid());
                });
            return make<msg::ArenaEnterReq>();
        case 16:
            return make<msg::StageChallengeReq>([](auto& request) { request.set_stage_entry(FIRST_STAGE); });
        case 17:
            if (auto challenge = dynamic_cast<msg::StageChallengeRes*>(reply_.get()))
                return make<msg::StageCompletedReq>([&](auto& request) {
                    // The client gets its results from the server's own function. This happens in
                    // the client's step, so it isn't part of the measured time.
                    server::Results played;
                    played.Add();
                    request.set_stage_entry(FIRST_STAGE);
                    *request.mutable_results() = server::recomputeFight(challenge->fight_arg(), played);
                });
            return make<msg::QueryMyselfReq>();
        default:
            return make<msg::QueryMyselfReq>();
        }
    }

    vz::TcpConnection link_;
    std::string name_;
    double next_;
    int done_ = 0;
    // Null if no reply is awaited, which is also what allows the next request.
    const google::protobuf::Descriptor* expectedReply_ = nullptr;
    std::unique_ptr<Message> reply_;
};

/// Gives the player what he would have after a week.
void addWeekOfProgress(server::Player& player)
{
    constexpr int64_t LEVEL = 31;
    constexpr size_t HEROES = 14, ITEMS = 150;
    player.changeInfo().set_level(LEVEL);
    auto heroes = tables().getTable<table::HeroInfo>();
    // count grows only for heroes that are added, so inactive ones and those the player already
    // has don't use up the 14. A shorter table ends the loop earlier.
    for (size_t i = 0, count = 0; i < heroes.size() && count < HEROES; i++)
        if (heroes[i].is_active() == 1 && !player.hero(heroes[i].entry())) {
            player.addHero(heroes[i].entry()).set_level(LEVEL);
            count++;
        }
    auto items = tables().getTable<table::ItemInfo>();
    for (size_t i = 0; i < std::min(items.size(), ITEMS); i++)
        player.add(items[i].entry(), 20);
    player.add(ITEM_GOLD_ENTRY, 5'000'000);
    player.add(ITEM_ENERGY_ENTRY, 1000);
}

std::string nameOf(int64_t number)
{
    return fmt::format("player {}", number);
}

/// The saved digest of a player's token, which is his name.
std::string tokenDigest(const std::string& name)
{
    // Hashes the name, a zero byte and the name again, as the name stands for both user name and
    // token.
    std::string key(EVP_MAX_MD_SIZE, '\0'), salted = name + '\0' + name;
    unsigned size = 0;
    EVP_Digest(salted.data(), salted.size(), reinterpret_cast<unsigned char*>(key.data()), &size, EVP_sha256(),
               nullptr);
    // The buffer has room for the longest digest; SHA-256 fills only 32 bytes of it.
    key.resize(size);
    return key;
}

/// Fills the world's file with copies of one player.
void createWorld(const std::string& save, int registered)
{
    google::protobuf::RepeatedPtrField<save::Kept> state;
    std::string token;
    int64_t first = 0;
    {
        server::Server server({.save = save, .seed = 7});
        vz::TcpConnection link("127.0.0.1", std::to_string(server.port()));
        auto say = [&](const Message& request) {
            link.send(encode(request, {}));
            // Nothing waits for a reply: the request has ten steps, 0.1 s of the clock, to reach
            // the server and be handled.
            for (int i = 0; i < 10; i++)
                link.step(), vz::Clock::get().step(FRAME), server.step();
        };
        msg::GameplayReq login;
        login.mutable_login_info()->set_username(nameOf(0));
        login.mutable_login_info()->set_token(nameOf(0));
        say(login);
        auto player = server.onlinePlayers().at(0);
        // The comma gives the lambda a result, as addWeekOfProgress() returns nothing.
        server.change(*player, [&] { return addWeekOfProgress(*player), 0; });
        say(msg::ArenaEnterReq());
        first = player->info().id();
    }
    // The server's scope has ended here, so two owners never work on the same file.
    server::WorldFile world(save);
    state = world.read(first);
    for (int64_t number = 1; number < registered; number++) {
        int64_t id = first + number;
        for (auto& kept : state) {
            msg::QueryMyselfRes role;
            // Only the role gets an id, guid, name and ability of its own; records of other types
            // are copied byte for byte under the new id.
            if (kept.type() != role.GetTypeName()) {
                world.write(id, kept.type(), kept.value());
                continue;
            }
            role.ParseFromString(kept.value());
            role.mutable_player()->set_id(id);
            role.mutable_player()->set_guid(server::guidOf(id, 1));
            role.mutable_player()->set_nickname(nameOf(number));
            // Copy 3 has 3 more than the original, so no two of these players are equal.
            role.mutable_player()->set_ability(role.player().ability() + number);
            world.write(id, kept.type(), role.SerializeAsString());
            world.write({id, nameOf(number), tokenDigest(nameOf(number))});
            world.write(role);
        }
        // Saves after each 500 players; the call at the end of the function saves the rest.
        if (number % 500 == 0)
            world.save();
    }
    save::World all;
    for (auto& kept : world.read(0))
        if (kept.type() == all.GetTypeName())
            all.ParseFromString(kept.value());
    // The ids in use end at first + registered - 1, so the last id is set beyond all copies. The
    // other fields of the record keep what was read.
    all.set_last_id(first + registered);
    world.write(0, all.GetTypeName(), all.SerializeAsString());
    world.save();
}

struct Cost
{
    // In seconds of processor time; measure() multiplies by 1e3 to print milliseconds.
    double total = 0, longest = 0;
    int steps = 0;
};

/// Runs server and clients for so many seconds, and measures the server.
Cost runFor(server::Server& server, std::vector<std::unique_ptr<BenchClient>>& clients, double seconds)
{
    Cost cost;
    // The seconds are those of vz::Clock, which each pass moves by FRAME, so 60 s take about 6000
    // steps however long these really last.
    for (double end = vz::Clock::get().now() + seconds; vz::Clock::get().now() < end; cost.steps++) {
        vz::Clock::get().step(FRAME);
        for (auto& client : clients)
            client->step();
        // The clients have had their step already, so their work stays out of the difference.
        double before = cpuTime();
        server.step();
        double time = cpuTime() - before;
        cost.total += time;
        cost.longest = std::max(cost.longest, time);
    }
    return cost;
}

void measure(int players, int registered)
{
    constexpr double WARMING = 100, LONG = 60;
    // The process id keeps benchmarks that run at the same time from sharing a file.
    std::string save = fmt::format("{}/bench-server-{}", std::filesystem::temp_directory_path().string(), getpid());
    vz::Clock::get().setDeviceTime(MORNING);
    createWorld(save, registered);
    double begin = cpuTime();
    auto server = std::make_unique<server::Server>(server::Server::Options{.save = save, .seed = 7});
    fmt::print("{} players online, {} registered; start {:.2f} s\n", players, registered, cpuTime() - begin);
    std::vector<std::unique_ptr<BenchClient>> clients;
    // Spreads the clients over the registered players and over the warming-up: with 1000 of 10000,
    // client 3 is player 30 and begins after 0.3 s. There must be at least as many registered as
    // online, or the quotient is 0 and all sign in as player 0.
    for (int i = 0; i < players; i++)
        clients.push_back(std::make_unique<BenchClient>(*server, nameOf(i * (registered / players)),
                                                        vz::Clock::get().now() + WARMING * i / players));
    auto signingIn = runFor(*server, clients, WARMING);
    auto replies = [&] {
        int sum = 0;
        for (auto& client : clients)
            sum += client->replies;
        return sum;
    };
    // Taken after the warming-up, so that signing in counts neither as requests nor as written
    // bytes.
    int before = replies();
    double bytes = bytesWritten();
    auto playing = runFor(*server, clients, LONG);
    int requests = replies() - before;
    // Processor seconds for each second of the clock. If 1000 players cost 3 s in 60 s, the rate
    // is 0.05, and a core would carry 1000 / 0.05 = 20000 players.
    double rate = playing.total / LONG;
    fmt::print("  {:.2f} ms for a request; {:.0f} players for a core; {:.2f} MB/s written\n",
               playing.total * 1e3 / requests, players / rate, (bytesWritten() - bytes) / LONG / 1e6);
    auto setTime = [](int64_t until) { vz::Clock::get().setDeviceTime(until); };
    // Stops five seconds before midnight. The next run takes four of them, so the day changes
    // early in the run after it. As this is a jump of the clock too, the longest step of the
    // evening is reported with those after the outage.
    setTime(vz::startOfDay(server->now()) + vz::DAY - 5);
    auto evening = runFor(*server, clients, 4);
    auto midnight = runFor(*server, clients, LONG);
    // The clock moves on by 12 hours without a step of the server, as in an outage.
    setTime(server->now() + 12 * vz::HOUR);
    auto outage = runFor(*server, clients, LONG);
    fmt::print("  longest step in ms: sign-in {:.0f}, play {:.0f}, midnight {:.0f}, after an outage {:.0f}\n",
               signingIn.longest * 1e3, playing.longest * 1e3, midnight.longest * 1e3,
               std::max(evening.longest, outage.longest) * 1e3);
    int refusals = 0;
    for (auto& client : clients)
        refusals += client->refusals;
    fmt::print("  {} replies, {} of them refusals\n", replies(), refusals);
    // The connections close first and then the server, so that its files are no longer in use when
    // they are removed.
    clients.clear();
    server.reset();
    for (auto& file : server::WorldFile::files(save))
        std::filesystem::remove(file);
}

}

int main(int count, char** arguments)
{
    vz::showLogTag("error", false);
    tableFiles().open(vz::programFolder() + "/data");
    std::vector<int> numbers;
    // atoi gives 0 for a text that isn't a number, so the check below refuses it like a zero or a
    // negative number.
    for (int i = 1; i < count; i++)
        numbers.push_back(std::atoi(arguments[i]));
    if (!std::ranges::all_of(numbers, [](int number) { return number > 0; })) {
        fmt::print(
            stderr,
            "bench_server [PLAYERS [REGISTERED ...]]: players online, and registered players in each world (default: "
            "1000 1000 10000)\n");
        return 2;
    }
    if (numbers.empty())
        numbers = {1000};
    // The first number is the players online and each later one a world: "bench_server 500"
    // measures 500 players in worlds of 1000 and of 10000.
    if (numbers.size() == 1)
        numbers.insert(numbers.end(), {1000, 10000});
    for (size_t i = 1; i < numbers.size(); i++)
        measure(numbers[0], numbers[i]);
}
