#include "HostileFiller.h"
#include "app/config/Configs.h"
#include "app/config/tables.h"
#include "app/rules/Codec.h"
#include "message/dev.pb.h"
#include "message/hero.pb.h"
#include "message/lineup.pb.h"
#include "message_types.h"
#include "reportCrashes.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "vz/Clock.h"
#include "vz/Date.h"
#include "vz/Files.h"
#include "vz/Log.h"
#include "vz/TcpConnection.h"
#include <chrono>
#include <filesystem>
#include <fmt/format.h>
#include <google/protobuf/util/message_differencer.h>
#include <iostream>

/// Sends the server random requests from one player, and checks after each reply that neither he nor another player has
/// lost or gained anything wrongly. Run it under the sanitizers:
///     fuzz_server [seconds] [seed]

using google::protobuf::Message;

namespace {

constexpr unsigned TIMEOUT = 20; // seconds for a reply; longer is a hang

/// A manipulated client.
struct Client
{
    server::Server& server;
    std::string name;
    std::unique_ptr<vz::TcpConnection> link = {};
    std::shared_ptr<server::Player> player;

    /// Returns the status of the reply; nothing for requests without one.
    std::optional<int64_t> ask(const Message& request)
    {
        auto handler = server::handlerOf(request);
        auto reply = handler ? handler->reply : replyNamedLike(request);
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

    /// Also signs in again after the server has closed the connection.
    void signIn()
    {
        if (link && link->state() != vz::TcpConnection::State::Closed)
            return;
        link = std::make_unique<vz::TcpConnection>("127.0.0.1", std::to_string(server.port()));
        msg::GameplayReq login;
        login.mutable_login_info()->set_username(name);
        login.mutable_login_info()->set_token(name + "'s key");
        ask(login);
        player = server.players().at(name);
    }

    void getEverything()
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
    /// Empty when nothing is wrong.
    std::string findFault() const
    {
        for (auto [item, amount] : items)
            if (amount < 0)
                return fmt::format("owns {} of item {}", amount, item);
        for (auto hero : heroes)
            if (heroes.count(hero) > 1)
                return fmt::format("owns hero {} twice", hero);
        return "";
    }
    bool lacksSomethingOf(const Belongings& before) const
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

/// How the state differs from what is saved; empty when it doesn't.
std::string differences(const server::State& state, const Kept& disk)
{
    Kept now;
    std::string all;
    state.write(&now);
    for (auto& kept : now) {
        auto saved = std::ranges::find(disk, kept.type(), &save::Kept::type);
        auto message = parse(kept);
        std::unique_ptr<Message> other(saved == disk.end() ? message->New() : parse(*saved).release());
        std::string problem;
        google::protobuf::util::MessageDifferencer differencer;
        differencer.ReportDifferencesToString(&problem);
        if (!differencer.Compare(*other, *message))
            all += fmt::format("{}: {}\n", kept.type(), problem.substr(0, 500));
    }
    return all;
}

/// What would be lost if the server was killed now.
std::string findUnsavedState(server::Server& server, const std::string& save)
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
    return loss.empty() ? "" : "a power cut would lose\n" + loss;
}

/// All requests but signing in and those of developers.
std::vector<const Message*> allRequests()
{
    auto types = allMessages(/*areRequests=*/true);
    std::erase_if(types, [](auto type) {
        auto& name = type->GetDescriptor()->name();
        return name.starts_with("Dev") || name == "LoginReq" || name == "GameplayReq";
    });
    return types;
}

/// Sends the request and describes what is wrong afterwards: a refused request may change nothing, and no request
/// may take anything from another player.
std::string sendAndCheck(Client& attacker, Client& bystander, const Message& request, std::optional<int64_t>& status)
{
    alarm(TIMEOUT);
    attacker.player->server.step(); // applies what is due anyway
    Belongings own(*attacker.player), others(*bystander.player);
    status = attacker.ask(request);
    alarm(0);
    Belongings ownNow(*attacker.player), othersNow(*bystander.player);
    if (status.value_or(0) && ownNow != own)
        return "the request was refused, but has changed the player's belongings";
    if (othersNow.lacksSomethingOf(others))
        return "another player has lost something";
    return ownNow.findFault();
}

}

int main(int count, char** arguments)
{
    using Time = std::chrono::steady_clock;
    int seconds = count > 1 ? std::atoi(arguments[1]) : 60;
    auto seed = static_cast<uint64_t>(count > 2 ? std::atoll(arguments[2]) : 1);
    reportCrashes();
    vz::showLogTag("error", false);
    vz::Clock::get().setDeviceTime(1782000000); // in June 2026
    tableFiles().open(vz::programFolder() + "/data");
    std::string save = fmt::format("/dev/shm/fuzz-server-{}", getpid());
    int failed = 0;
    std::map<std::string, int> accepted;
    int requests = 0;
    {
        server::Server server({.save = save, .isDevelopment = true, .seed = seed});
        Client attacker(server, "thief"), bystander(server, "bystander");
        attacker.getEverything();
        bystander.getEverything();
        server.change(*bystander.player, [&] { // protects his relics from bots
            bystander.player->changeStats().set_relic_avoid_time(INT64_MAX);
            return 0;
        });
        HostileFiller filler(seed);
        auto types = allRequests();
        auto learn = [&] {
            for (auto player : {attacker.player, bystander.player}) {
                save::World kept;
                player->state.write(kept.mutable_state());
                for (auto& part : kept.state())
                    filler.learn(*parse(part));
            }
        };
        auto end = Time::now() + std::chrono::seconds(seconds);
        for (; Time::now() < end && !failed; requests++) {
            if (requests % 2000 == 0) {
                server.setTime(server.now() + vz::DAY / 2); // every second time renews the daily limits
                attacker.ask(msg::QueryMyselfReq());
                learn();
            }
            std::unique_ptr<Message> request(filler.random.oneOf(types)->New());
            filler.fill(*request);
            auto name = request->GetDescriptor()->name();
            std::snprintf(currentAction, sizeof currentAction, "seed %d: request %d, %s\n", static_cast<int>(seed),
                          requests, name.c_str());
            std::optional<int64_t> status;
            std::string problem = sendAndCheck(attacker, bystander, *request, status);
            if (requests % 200 == 0 && problem.empty())
                problem = findUnsavedState(server, save);
            if (status == 0)
                accepted[name]++;
            vz::Clock::get().step(.5);
            attacker.signIn();
            if (attacker.link->state() == vz::TcpConnection::State::Closed)
                problem = "the player can't sign in any more";
            if (!problem.empty()) {
                std::cerr << fmt::format("request {} of seed {}: {}\n{}: {}\n", requests, seed, problem, name,
                                         request->ShortDebugString().substr(0, 2000));
                failed = 1;
            }
        }
        constexpr size_t MAX_KEPT = 5 << 20;
        for (auto& [whose, size] :
             {std::pair("the player", sizeOf(attacker.player->state)), {"the server", sizeOf(server.state)}}) {
            std::cout << fmt::format("saved state of {}: {} bytes\n", whose, size);
            failed |= size > MAX_KEPT;
        }
    }
    for (auto& file : server::WorldFile::files(save))
        std::filesystem::remove(file);
    std::cout << fmt::format("{} requests, {} of {} types accepted\n", requests, accepted.size(),
                             allMessages(/*areRequests=*/true).size());
    return failed;
}
