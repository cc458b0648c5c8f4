#include "app/config/Configs.h"
#include "app/config/tables.h"
#include "app/rules/Codec.h"
#include "fuzz.h"
#include "lastWords.h"
#include "message/dev.pb.h"
#include "message/hero.pb.h"
#include "message/lineup.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "vz/Clock.h"
#include "vz/Files.h"
#include "vz/Log.h"
#include "vz/TcpLink.h"
#include <chrono>
#include <filesystem>
#include <fmt/format.h>
#include <google/protobuf/util/message_differencer.h>
#include <iostream>

/// Asks the server for anything at all, as a player with belongings, and looks after each answer what he and a
/// bystander own. Run it under the sanitizers:
///     fuzz_server [seconds] [seed]

using google::protobuf::Message;

namespace {

constexpr unsigned PATIENCE = 20; // seconds for one answer: more is a hang

/// A changed client.
struct Client
{
    server::Server& server;
    std::string name;
    std::unique_ptr<vz::TcpLink> link = {};
    std::shared_ptr<server::Player> player;

    /// The status of its reply, or nothing where there is none.
    std::optional<int64_t> ask(const Message& request)
    {
        auto handler = server::handlerOf(request);
        auto reply = handler ? handler->reply : replyOf(request);
        link->send(encode(request, {}));
        std::optional<int64_t> status;
        for (int step = 0; step < (reply ? 200 : 3) && !status; step++) {
            link->step();
            server.step();
            while (auto bytes = link->receive())
                if (auto packet = decode(*bytes);
                    packet && reply && packet->body->GetDescriptor() == reply->GetDescriptor())
                    status = packet->head.status();
        }
        return status;
    }

    Client(server::Server& server, const std::string& name) : server(server), name(name) { signIn(); }

    /// Again whenever the server had enough of him.
    void signIn()
    {
        if (link && link->state() != vz::TcpLink::State::Closed)
            return;
        link = std::make_unique<vz::TcpLink>("127.0.0.1", std::to_string(server.port()));
        msg::GameplayReq login;
        login.mutable_login_info()->set_username(name);
        login.mutable_login_info()->set_token(name + "'s key");
        ask(login);
        player = server.players().at(name);
    }

    void getRich()
    {
        msg::DevChangeLevelReq level;
        level.set_level(60);
        msg::DevChangeVipReq vip;
        vip.set_vip(10);
        msg::DevGetAllItemReq items;
        items.set_amount(5000);
        for (const Message* command :
             std::initializer_list<const Message*>{&level, &vip, &items, &msg::DevGetAllHeroReq::default_instance(),
                                                   &msg::DevGetAllStageReq::default_instance()})
            ask(*command);
    }
};

struct Belongings
{
    std::map<int64_t, int64_t> items;
    std::multiset<int64_t> heroes;

    bool operator==(const Belongings&) const = default;

    explicit Belongings(server::Player& player)
    {
        for (auto& item : player.state.get<msg::QueryMyselfRes>().inventory())
            items[item.entry()] += item.amount();
        for (auto& hero : player.state.get<msg::QueryMyselfHeroRes>().heroes())
            heroes.insert(hero.entry());
    }
    /// What is wrong with them, or nothing.
    std::string fault() const
    {
        for (auto [item, amount] : items)
            if (amount < 0)
                return fmt::format("owns {} of item {}", amount, item);
        for (auto hero : heroes)
            if (heroes.count(hero) > 1)
                return fmt::format("has hero {} twice", hero);
        return "";
    }
    bool hasLostFrom(const Belongings& before) const
    {
        return !std::ranges::includes(heroes, before.heroes) || std::ranges::any_of(before.items, [&](auto& item) {
            auto now = items.find(item.first);
            return now == items.end() || now->second < item.second;
        });
    }
};

size_t sizeOf(const server::State& state)
{
    save::World kept;
    state.write(kept.mutable_state());
    return kept.ByteSizeLong();
}

using Kept = google::protobuf::RepeatedPtrField<save::Kept>;

/// What the disk knows otherwise, or nothing.
std::string differences(const server::State& state, const Kept& disk)
{
    Kept now;
    std::string all;
    state.write(&now);
    for (auto& kept : now) {
        auto saved = std::ranges::find(disk, kept.type(), &save::Kept::type);
        auto message = read(kept);
        std::unique_ptr<Message> other(saved == disk.end() ? message->New() : read(*saved).release());
        std::string what;
        google::protobuf::util::MessageDifferencer differencer;
        differencer.ReportDifferencesToString(&what);
        if (!differencer.Compare(*other, *message))
            all += fmt::format("{}: {}\n", kept.type(), what.substr(0, 500));
    }
    return all;
}

/// What a power cut would cost at this moment.
std::string lossByPowerCut(server::Server& server, const std::string& save)
{
    std::string copy = save + "-copy", loss;
    for (auto end : {"", "-wal"})
        std::filesystem::copy_file(save + end, copy + end, std::filesystem::copy_options::overwrite_existing);
    {
        server::WorldFile disk(copy);
        loss = differences(server.state, disk.read(0));
        for (auto& [account, player] : server.players())
            loss += differences(player->state, disk.read(player->info().id()));
    }
    for (auto& file : server::WorldFile::files(copy))
        std::filesystem::remove(file);
    return loss.empty() ? "" : "a power cut would cost\n" + loss;
}

/// What strangers may ask: neither to sign in nor what only developers may.
std::vector<const Message*> allRequests()
{
    auto types = allMessages(true);
    std::erase_if(types, [](auto type) {
        auto& name = type->GetDescriptor()->name();
        return name.starts_with("Dev") || name == "LoginReq" || name == "GameplayReq";
    });
    return types;
}

/// Asks, and answers what is wrong with it: nobody may gain or lose by a request that is refused, or by another's.
std::string faultOf(Client& thief, Client& bystander, const Message& request, std::optional<int64_t>& status)
{
    alarm(PATIENCE);
    thief.player->server.step(); // what the time alone brings
    Belongings own(*thief.player), others(*bystander.player);
    status = thief.ask(request);
    alarm(0);
    Belongings ownNow(*thief.player), othersNow(*bystander.player);
    if (status.value_or(0) && ownNow != own)
        return "was refused, and still something has changed";
    if (othersNow.hasLostFrom(others))
        return "a bystander has lost something";
    return ownNow.fault();
}

}

int main(int count, char** arguments)
{
    using Time = std::chrono::steady_clock;
    int seconds = count > 1 ? std::atoi(arguments[1]) : 60;
    auto seed = static_cast<uint64_t>(count > 2 ? std::atoll(arguments[2]) : 1);
    haveLastWords();
    vz::showLogTag("error", false);
    vz::Clock::get().setDeviceTime(1782000000);
    tableFiles().open(vz::programFolder() + "/data");
    std::string save = fmt::format("/dev/shm/fuzz-server-{}", getpid());
    int fault = 0;
    std::map<std::string, int> accepted;
    int requests = 0;
    {
        server::Server server({.save = save, .isDevelopment = true, .seed = seed});
        Client thief(server, "thief"), bystander(server, "bystander");
        thief.getRich();
        bystander.getRich();
        server.change(*bystander.player, [&] { // others who live there leave his pieces alone
            bystander.player->changeStats().set_relic_avoid_time(INT64_MAX);
            return 0;
        });
        Filler filler(seed);
        auto types = allRequests();
        auto learn = [&] {
            for (auto player : {thief.player, bystander.player}) {
                save::World kept;
                player->state.write(kept.mutable_state());
                for (auto& part : kept.state())
                    filler.learn(*read(part));
            }
        };
        auto end = Time::now() + std::chrono::seconds(seconds);
        for (; Time::now() < end && !fault; requests++) {
            if (requests % 2000 == 0) {
                server.setTime(server.now() + 43200); // what a day allows may be had again
                thief.ask(msg::QueryMyselfReq());
                learn();
            }
            std::unique_ptr<Message> request(filler.random.oneOf(types)->New());
            filler.fill(*request);
            auto name = request->GetDescriptor()->name();
            std::snprintf(lastWords, sizeof lastWords, "seed %d: request %d, %s\n", static_cast<int>(seed), requests,
                          name.c_str());
            std::optional<int64_t> status;
            std::string what = faultOf(thief, bystander, *request, status);
            if (requests % 200 == 0 && what.empty())
                what = lossByPowerCut(server, save);
            if (status == 0)
                accepted[name]++;
            vz::Clock::get().step(.5);
            thief.signIn();
            if (thief.link->state() == vz::TcpLink::State::Closed)
                what = "nobody can sign in any more";
            if (!what.empty()) {
                std::cerr << fmt::format("request {} of seed {}: {}\n{}: {}\n", requests, seed, what, name,
                                         request->ShortDebugString().substr(0, 2000));
                fault = 1;
            }
        }
        constexpr size_t MAX_KEPT = 5 << 20;
        for (auto& [whose, size] :
             {std::pair("the player", sizeOf(thief.player->state)), {"the server", sizeOf(server.state)}}) {
            std::cout << fmt::format("{} keeps {} bytes\n", whose, size);
            fault |= size > MAX_KEPT;
        }
    }
    for (auto& file : server::WorldFile::files(save))
        std::filesystem::remove(file);
    std::cout << fmt::format("{} requests, {} of {} types accepted\n", requests, accepted.size(),
                             allMessages(true).size());
    return fault;
}
