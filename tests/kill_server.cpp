/*
 * Plays rounds against a server in a forked process, with one save file shared by the rounds. In a
 * round the three clients sign in, compare what the server still knows with what it had confirmed
 * to them, take a new baseline, and send sales and chat messages until a random moment, when the
 * destructor of ServerProcess kills the server. Signing in has to come before the comparison,
 * which asks the new server, and the baseline after it, because taking it clears the list of what
 * was confirmed.
 */
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/notices.h"
#include "app/rules/Codec.h"
#include "message/bag.pb.h"
#include "message/chat.pb.h"
#include "message/dev.pb.h"
#include "server/Server.h"
#include "table/items.pb.h"
#include "vz/Clock.h"
#include "vz/Files.h"
#include "vz/Log.h"
#include "vz/Random.h"
#include <chrono>
#include <csignal>
#include <filesystem>
#include <fmt/format.h>
#include <iostream>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

/// Kills the server while three players send requests, and starts it again from its file. Then everything that it had
/// confirmed must be there, and nothing twice:
///     kill_server [kills] [seed]

using google::protobuf::Message;

namespace {

/// A server in its own process, which is killed at the end.
struct ServerProcess
{
    pid_t process;
    uint16_t port = 0;

    // Returns in the parent only, once the child has sent its port through the pipe; the child
    // stays in run until it is killed.
    explicit ServerProcess(const std::string& save)
    {
        int pipeEnds[2];
        if (pipe(pipeEnds) != 0 || (process = fork()) < 0)
            throw std::runtime_error("can't start a process for the server");
        if (process == 0)
            run(save, pipeEnds[1]);
        // The child holds a copy of this end. Were it left open here, a child that dies early
        // would leave read waiting forever instead of returning 0.
        close(pipeEnds[1]);
        ssize_t length = read(pipeEnds[0], &port, sizeof port);
        close(pipeEnds[0]);
        if (length != sizeof port)
            throw std::runtime_error("the server didn't start");
    }
    ServerProcess(const ServerProcess&) = delete;
    ~ServerProcess()
    {
        // SIGKILL can't be caught, so the server gets no chance to save on its way out. waitpid
        // returns when it is gone, so the next one doesn't share the file with it.
        kill(process, SIGKILL);
        waitpid(process, nullptr, 0);
    }

private:
    [[noreturn]] static void run(const std::string& save, int portPipe)
    {
        constexpr double STEP = .001;
        // If the test itself is killed, no destructor runs; the kernel then ends the endless loop
        // below.
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        server::Server server({.save = save, .isDevelopment = true});
        uint16_t port = server.port();
        if (write(portPipe, &port, sizeof port) != sizeof port)
            std::_Exit(1);
        for (;; usleep(1000)) {
            vz::Clock::get().step(STEP);
            server.step();
        }
    }
};

/// A client that sells items and chats with everybody and with a partner. That changes its own player, the world and
/// another player.
class TestClient
{
public:
    explicit TestClient(std::string name) : name_(std::move(name)) {}

    int64_t id = 0;
    int confirmed = 0; // requests since the first start

    void signIn(const ServerProcess& server)
    {
        link_ = std::make_unique<vz::TcpConnection>("127.0.0.1", std::to_string(server.port));
        msg::GameplayReq login;
        login.mutable_login_info()->set_username(name_);
        login.mutable_login_info()->set_token(name_ + "'s key");
        ask<msg::GameplayRes>(login);
        // The id is 0 only at the first sign-in. More goods in a later round would fall between
        // baseline and comparison, and findLoss would take them for an error.
        if (!id) {
            msg::DevGetAllItemReq items;
            items.set_amount(100'000);
            ask<msg::DevGetAllItemRes>(items);
        }
        id = ask<msg::QueryMyselfRes>(msg::QueryMyselfReq()).player().id();
    }

    void startRound()
    {
        before_ = belongings();
        sales_ = 0;
        messages_.clear();
        pending_.reset();
    }

    /// Sends the next request as soon as the last one is answered.
    void sendNext(const TestClient& partner)
    {
        // Without a value, nothing was sent in this round yet. Otherwise the client waits for the
        // reply before it sends again, so findLoss has one uncertain request at most to allow for.
        if (pending_) {
            auto reply = pending_->empty() ? receive<msg::InventorySellRes>() : receive<msg::TalkRes>();
            if (!reply)
                return;
            confirmed += reply->head.status() == 0;
            if (reply->head.status() == 0)
                pending_->empty() ? void(sales_++) : messages_.push_back(*pending_);
        }
        constexpr int SALES = 4; // for each chat message
        // Requests 1 to 3 are sales, 4 is "hey 4" to everybody, 5 to 7 are sales, 8 is "psst 8" to
        // the partner, and so on.
        bool isChat = ++requests_ % SALES == 0, isPrivate = requests_ % (2 * SALES) == 0;
        pending_ = isChat ? fmt::format("{} {}", isPrivate ? "psst" : "hey", requests_) : "";
        isChat ? chat(isPrivate ? partner.id : 0) : sendSale();
    }

    /// Describes what was confirmed and is missing, or was done without being paid. The request that was interrupted
    /// may count or not.
    std::string findLoss(TestClient& partner)
    {
        auto now = belongings();
        int64_t gone = before_.items - now.items;
        // With 7 confirmed sales 7 items may be gone, or 8 if the interrupted request was a sale
        // too. After an interrupted chat message 8 is an error, and 6 is one in both cases.
        if (gone != sales_ && (gone != sales_ + 1 || !pending_ || !pending_->empty()))
            return fmt::format("{}: {} sales were confirmed, but {} items are gone", name_, sales_, gone);
        // Compared with the items that are gone, not with sales_: the interrupted sale must have
        // happened as a whole or not at all.
        if (now.gold - before_.gold != gone * soldItem().price())
            return fmt::format("{}: received {} gold for {} items", name_, now.gold - before_.gold, gone);
        for (auto& text : messages_)
            if (int times = partner.countMessage(text, id); times != 1)
                return fmt::format("\"{}\" from {} was delivered {} times", text, name_, times);
        return "";
    }

private:
    struct Stock
    {
        int64_t items = 0, gold = 0;
    };

    static const table::ItemInfo& soldItem()
    {
        auto items = tables().getTable<table::ItemInfo>();
        return *std::ranges::find_if(items, [](auto& item) { return item.price() > 0; });
    }

    Stock belongings()
    {
        Stock all;
        auto role = ask<msg::QueryMyselfRes>(msg::QueryMyselfReq());
        for (auto& item : role.inventory()) {
            all.items += item.entry() == soldItem().entry() ? item.amount() : 0;
            all.gold += item.entry() == ITEM_GOLD_ENTRY ? item.amount() : 0;
        }
        return all;
    }

    void sendSale()
    {
        msg::InventorySellReq one;
        one.set_entry(soldItem().entry());
        one.set_amount(1);
        link_->send(encode(one, {}));
    }

    /// Receiver 0: everybody.
    void chat(int64_t listener)
    {
        msg::TalkReq talk;
        talk.set_scene(listener ? "player" : "world");
        talk.set_receiver_id(listener);
        auto& message = *talk.add_messages();
        message.set_message_entry(NOTICE_ENTRY_TEXT);
        message.add_args(*pending_);
        link_->send(encode(talk, {}));
    }

    int countMessage(const std::string& text, int64_t speaker)
    {
        msg::TalkFetchReq fetch;
        fetch.set_scene(text.starts_with("psst") ? "player" : "world");
        fetch.set_sender_id(speaker);
        auto talk = ask<msg::TalkFetchRes>(fetch);
        // The other clients number their requests from 1 too and send the same texts, so the
        // speaker has to match as well.
        return static_cast<int>(std::ranges::count_if(talk.messages(), [&](auto& message) {
            return message.sender().id() == speaker && message.args(0) == text;
        }));
    }

    template<class Reply>
    std::optional<Packet> receive()
    {
        link_->step();
        // Packets of other types are dropped on the way to the reply; those behind it stay for the
        // next call.
        while (auto bytes = link_->receive())
            if (auto packet = decode(*bytes); packet && dynamic_cast<Reply*>(packet->body.get()))
                return packet;
        return {};
    }

    template<class Reply>
    Reply ask(const Message& request)
    {
        constexpr int TIMEOUT = 20'000;
        link_->send(encode(request, {}));
        // 20,000 tries with a pause of 1 ms each: at least 20 seconds before it gives up.
        for (int tries = 0; tries < TIMEOUT; tries++, usleep(1000))
            if (auto packet = receive<Reply>())
                return static_cast<Reply&>(*packet->body);
        throw std::runtime_error(fmt::format("{}: no reply to {}", name_, request.GetDescriptor()->name()));
    }

    std::string name_;
    std::unique_ptr<vz::TcpConnection> link_;
    Stock before_;
    int64_t sales_ = 0;
    std::vector<std::string> messages_;
    std::optional<std::string> pending_; // the chat message without a reply so far; empty: a sale
    // Not reset by startRound, so that the texts of one client differ over all rounds.
    int requests_ = 0;
};

}

int main(int count, char** arguments)
try {
    using Time = std::chrono::steady_clock;
    int kills = count > 1 ? std::atoi(arguments[1]) : 50;
    if (kills <= 0) {
        std::cerr << "kill_server [KILLS [SEED]]: kills the server so many times (50) and checks its saved world\n";
        return 2;
    }
    vz::Random random(static_cast<uint64_t>(count > 2 ? std::atoll(arguments[2]) : 1));
    vz::showLogTag("error", false);
    // The clock and the tables are set up before the fork, so each child starts with a copy of
    // them.
    vz::Clock::get().setDeviceTime(1782000000); // in June 2026
    tableFiles().open(vz::programFolder() + "/data");
    std::string save = fmt::format("{}/kill-server-{}", std::filesystem::temp_directory_path().string(), getpid());
    std::string loss;
    std::array<TestClient, 3> clients{TestClient("anna"), TestClient("ben"), TestClient("carl")};
    // Round 0 has nothing to compare, so 50 checked kills take 51 servers.
    for (int times = 0; times <= kills && loss.empty(); times++) {
        ServerProcess server(save);
        for (auto& client : clients)
            client.signIn(server);
        // The same ring as in sendNext: the partner who is asked is the one who got the private
        // messages.
        for (size_t i = 0; i < clients.size() && times > 0 && loss.empty(); i++)
            loss = clients[i].findLoss(clients[(i + 1) % clients.size()]);
        for (auto& client : clients)
            client.startRound();
        auto end = Time::now() + std::chrono::microseconds(random.between(1'000, 500'000));
        while (Time::now() < end)
            for (size_t i = 0; i < clients.size(); i++)
                clients[i].sendNext(clients[(i + 1) % clients.size()]);
    }
    int confirmed = 0;
    for (auto& client : clients)
        confirmed += client.confirmed;
    fmt::print("{} kills, {} requests confirmed: {}\n", kills, confirmed, loss.empty() ? "nothing was lost" : loss);
    for (auto& file : server::WorldFile::files(save))
        std::filesystem::remove(file);
    // 1 for a loss, as for an exception; 2 is for wrong arguments.
    return !loss.empty();
} catch (const std::exception& error) {
    std::cerr << error.what() << '\n';
    return 1;
}
