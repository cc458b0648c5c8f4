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

/// Kills the server in the middle of what three players do, starts it again from its file, and asks whether all that it
/// had confirmed is there, and nothing twice:
///     kill_server [kills] [seed]

using google::protobuf::Message;

namespace {

/// A server in a process of its own.
struct Killable
{
    pid_t process;
    uint16_t port = 0;

    explicit Killable(const std::string& save)
    {
        int line[2];
        if (pipe(line) != 0 || (process = fork()) < 0)
            throw std::runtime_error("no process for the server");
        if (process == 0)
            run(save, line[1]);
        close(line[1]);
        ssize_t told = read(line[0], &port, sizeof port);
        close(line[0]);
        if (told != sizeof port)
            throw std::runtime_error("the server doesn't start");
    }
    Killable(const Killable&) = delete;
    ~Killable()
    {
        kill(process, SIGKILL);
        waitpid(process, nullptr, 0);
    }

private:
    [[noreturn]] static void run(const std::string& save, int tell)
    {
        constexpr double STEP = .001;
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        server::Server server({.save = save, .isDevelopment = true});
        uint16_t port = server.port();
        if (write(tell, &port, sizeof port) != sizeof port)
            std::_Exit(1);
        for (;; usleep(1000)) {
            vz::Clock::get().step(STEP);
            server.step();
        }
    }
};

/// Sells, talks to all and to a friend: what changes himself, the world and somebody else.
class Actor
{
public:
    explicit Actor(std::string name) : name_(std::move(name)) {}

    int64_t id = 0;
    int confirmed = 0; // acts of his whole life

    void signsIn(const Killable& server)
    {
        link_ = std::make_unique<vz::TcpLink>("127.0.0.1", std::to_string(server.port));
        msg::GameplayReq login;
        login.mutable_login_info()->set_username(name_);
        login.mutable_login_info()->set_token(name_ + "'s key");
        ask<msg::GameplayRes>(login);
        if (!id) {
            msg::DevGetAllItemReq items;
            items.set_amount(100'000);
            ask<msg::DevGetAllItemRes>(items);
        }
        id = ask<msg::QueryMyselfRes>(msg::QueryMyselfReq()).player().id();
    }

    void begins()
    {
        had_ = owns();
        sold_ = 0;
        said_.clear();
        doing_.reset();
    }

    /// One thing after the other, each when the last has been confirmed.
    void acts(const Actor& partner)
    {
        if (doing_) {
            auto reply = doing_->empty() ? hear<msg::InventorySellRes>() : hear<msg::TalkRes>();
            if (!reply)
                return;
            confirmed += reply->head.status() == 0;
            if (reply->head.status() == 0)
                doing_->empty() ? void(sold_++) : said_.push_back(*doing_);
        }
        constexpr int SALES = 4; // for every word
        bool talks = ++acts_ % SALES == 0, isPrivate = acts_ % (2 * SALES) == 0;
        doing_ = talks ? fmt::format("{} {}", isPrivate ? "psst" : "hey", acts_) : "";
        talks ? say(isPrivate ? partner.id : 0) : sell();
    }

    /// Says what was confirmed and isn't there, or is there and wasn't paid for. What he was doing may count or not.
    std::string loss(Actor& partner)
    {
        auto has = owns();
        int64_t gone = had_.goods - has.goods;
        if (gone != sold_ && (gone != sold_ + 1 || !doing_ || !doing_->empty()))
            return fmt::format("{} has sold {}, and {} are gone", name_, sold_, gone);
        if (has.gold - had_.gold != gone * goods().price())
            return fmt::format("{} got {} gold for {}", name_, has.gold - had_.gold, gone);
        for (auto& words : said_)
            if (int times = partner.hasHeard(words, id); times != 1)
                return fmt::format("\"{}\" of {} was heard {} times", words, name_, times);
        return "";
    }

private:
    struct Belongings
    {
        int64_t goods = 0, gold = 0;
    };

    static const table::ItemInfo& goods()
    {
        auto items = tables().getTable<table::ItemInfo>();
        return *std::ranges::find_if(items, [](auto& item) { return item.price() > 0; });
    }

    Belongings owns()
    {
        Belongings all;
        auto role = ask<msg::QueryMyselfRes>(msg::QueryMyselfReq());
        for (auto& item : role.inventory()) {
            all.goods += item.entry() == goods().entry() ? item.amount() : 0;
            all.gold += item.entry() == ITEM_GOLD_ENTRY ? item.amount() : 0;
        }
        return all;
    }

    void sell()
    {
        msg::InventorySellReq one;
        one.set_entry(goods().entry());
        one.set_amount(1);
        link_->send(encode(one, {}));
    }

    /// To everybody when it is to nobody.
    void say(int64_t listener)
    {
        msg::TalkReq talk;
        talk.set_scene(listener ? "player" : "world");
        talk.set_receiver_id(listener);
        auto& line = *talk.add_messages();
        line.set_message_entry(NOTICE_ENTRY_TEXT);
        line.add_args(*doing_);
        link_->send(encode(talk, {}));
    }

    int hasHeard(const std::string& words, int64_t speaker)
    {
        msg::TalkFetchReq fetch;
        fetch.set_scene(words.starts_with("psst") ? "player" : "world");
        fetch.set_sender_id(speaker);
        auto talk = ask<msg::TalkFetchRes>(fetch);
        return static_cast<int>(std::ranges::count_if(
            talk.messages(), [&](auto& line) { return line.sender().id() == speaker && line.args(0) == words; }));
    }

    template<class Reply>
    std::optional<Packet> hear()
    {
        link_->step();
        while (auto bytes = link_->receive())
            if (auto packet = decode(*bytes); packet && dynamic_cast<Reply*>(packet->body.get()))
                return packet;
        return {};
    }

    template<class Reply>
    Reply ask(const Message& request)
    {
        constexpr int PATIENCE = 20'000;
        link_->send(encode(request, {}));
        for (int tries = 0; tries < PATIENCE; tries++, usleep(1000))
            if (auto packet = hear<Reply>())
                return static_cast<Reply&>(*packet->body);
        throw std::runtime_error(fmt::format("{} hears nothing to {}", name_, request.GetDescriptor()->name()));
    }

    std::string name_;
    std::unique_ptr<vz::TcpLink> link_;
    Belongings had_;
    int64_t sold_ = 0;
    std::vector<std::string> said_;
    std::optional<std::string> doing_; // what he is saying; with no words he sells
    int acts_ = 0;
};

}

int main(int count, char** arguments)
try {
    using Time = std::chrono::steady_clock;
    int kills = count > 1 ? std::atoi(arguments[1]) : 50;
    if (kills <= 0) {
        std::cerr << "kill_server [KILLS [SEED]]\n";
        return 2;
    }
    vz::Random random(static_cast<uint64_t>(count > 2 ? std::atoll(arguments[2]) : 1));
    vz::showLogTag("error", false);
    vz::Clock::get().setDeviceTime(1782000000);
    tableFiles().open(vz::programFolder() + "/data");
    std::string save = fmt::format("{}/kill-server-{}", std::filesystem::temp_directory_path().string(), getpid());
    std::string loss;
    std::array<Actor, 3> actors{Actor("anna"), Actor("ben"), Actor("carl")};
    for (int times = 0; times <= kills && loss.empty(); times++) {
        Killable server(save);
        for (auto& actor : actors)
            actor.signsIn(server);
        for (size_t i = 0; i < actors.size() && times > 0 && loss.empty(); i++)
            loss = actors[i].loss(actors[(i + 1) % actors.size()]);
        for (auto& actor : actors)
            actor.begins();
        auto end = Time::now() + std::chrono::microseconds(random.between(1'000, 500'000));
        while (Time::now() < end)
            for (size_t i = 0; i < actors.size(); i++)
                actors[i].acts(actors[(i + 1) % actors.size()]);
    }
    int confirmed = 0;
    for (auto& actor : actors)
        confirmed += actor.confirmed;
    fmt::print("{} kills, {} acts confirmed: {}\n", kills, confirmed, loss.empty() ? "nothing is lost" : loss);
    for (auto& file : server::WorldFile::files(save))
        std::filesystem::remove(file);
    return !loss.empty();
} catch (const std::exception& error) {
    std::cerr << error.what() << '\n';
    return 1;
}
