#include "app/manager/Dialogs.h"
#include "app/manager/backkey.h"
#include "app/manager/constants/items.h"
#include "app/manager/screens/battle.h"
#include "app/manager/screens/home.h"
#include "app/models/RoleModel.h"
#include "message/login.pb.h"
#include "tour/Stop.h"
#include "vz/Button.h"
#include "vz/Date.h"
#include "vz/Log.h"
#include "vz/Random.h"
#include "vz/ScrollView.h"
#include "vz/Stage.h"
#include <iostream>
#include <set>
#include <sstream>
#include <sys/wait.h>
#include <unistd.h>

/// Somebody at a screen of the tour, poor or rich, who taps whatever is there. His line breaks in the middle of a
/// request, midnight comes, the server restarts. Afterwards game and server agree, and he finds back to the town:
///     visits SECONDS SEED [stop ...]

namespace {

constexpr unsigned PATIENCE = 120; // real seconds for a visit: more is a hang

void collect(vz::Node& node, std::vector<vz::Node*>& all)
{
    if (!node.visible)
        return;
    auto button = dynamic_cast<vz::Button*>(&node);
    if (node.touchable && !dynamic_cast<vz::ScrollView*>(&node) && (!button || button->isEnabled()))
        all.push_back(&node);
    for (auto& child : node.children())
        collect(*child, all);
}

class Visit
{
public:
    Visit(const std::string& name, Stop& stop, uint64_t seed) : name_(name), stop_(stop), random_(seed), seed_(seed) {}

    /// What went wrong, a line each.
    std::set<std::string> faults;

    void run()
    {
        auto options = stop_.options;
        bool isPoor = random_.between(0, 1);
        options.world.seed = seed_;
        if (std::getenv("PICTURE"))
            options.picture = MyApp::Picture::Hidden;
        if (isPoor)
            for (int64_t money : {ITEM_GOLD_ENTRY, ITEM_DIAMOND_ENTRY, ITEM_ENERGY_ENTRY, ITEM_VITALITY_ENTRY})
                options.has.push_back({money, 0});
        Player player(std::move(options));
        player.listens = [this](auto line) {
            if (std::getenv("TELL"))
                std::cerr << "    " << line << "\n";
        };
        player_ = &player;
        try {
            stop_.way(player);
        } catch (const std::exception&) {
            return; // the poor can't come everywhere
        }
        if (!app.roleModel || !app.roleModel->isInitSuccess() || player.sees("怎麼樣都連不上"))
            return; // before the game, or on the way out of it
        player.server->refuseConnections(false);
        try {
            for (int round = 0; round < 3; round++) {
                tapAround(static_cast<int>(random_.between(1, 12)));
                suffer(random_.between(0, 4));
            }
            tapAround(3);
            agree();
            leave();
        } catch (const std::exception& error) {
            faults.insert(std::string(error.what()).substr(0, 1500));
        }
        std::istringstream log(player.logged());
        for (std::string line; std::getline(log, line);)
            if (line.starts_with("error") && line.find("connection") == line.npos)
                faults.insert(line);
    }

private:
    void say(const std::string& what)
    {
        if (std::getenv("TELL"))
            std::cerr << fmt::format("{} {}: {}\n", name_, seed_, what);
    }

    vz::Vec2 somewhere()
    {
        std::vector<vz::Node*> all;
        collect(*vz::Stage::get().root, all);
        if (all.empty() || random_.between(1, 10) == 1)
            return {static_cast<float>(random_.between(0, 1136)), static_cast<float>(random_.between(0, 640))};
        auto node = random_.oneOf(all);
        return node->onScreen(node->center());
    }

    void tapAround(int times)
    {
        for (; times > 0; times--) {
            if (auto writer = vz::Stage::get().writer())
                writer->typed("7");
            vz::Stage::get().tap(somewhere());
            player_->waits(.5);
            if (player_->reads().find("登出") != std::string::npos)
                player_->goesBack();
        }
    }

    void suffer(int64_t how)
    {
        auto& server = *player_->server;
        if (how == 0) {
            say("the line breaks while he does something");
            for (int i = 0; i < 3; i++) {
                vz::Stage::get().tap(somewhere());
                player_->game->step(.03);
            }
            random_.between(0, 1) ? server.step() : server.cut();
            server.cut();
            player_->waits(15);
        } else if (how == 1) {
            say("the line breaks while he looks");
            player_->waits(3);
            auto before = where();
            server.cut();
            player_->waits(15);
            if (where() != before)
                faults.insert(fmt::format("he was at {} and is at {}", before, where()));
        } else if (how == 2) {
            say("midnight comes");
            server.setTime(vz::startOfDay(server.now() + vz::DAY + vz::DAY / 24) - 3);
            player_->waits(2);
            vz::Stage::get().tap(somewhere());
            player_->waits(15);
        } else if (how == 3) {
            say("the server restarts");
            vz::Stage::get().tap(somewhere());
            player_->restartsServer(2);
            player_->waits(15);
        } else {
            say("an hour goes by");
            player_->waits(3600);
        }
        if (!app.roleModel || !app.roleModel->isInitSuccess())
            throw std::runtime_error(fmt::format("he is out of the game: {}", player_->reads()));
    }

    std::string where() const { return app.scene->getTopViewName(); }

    void agree()
    {
        player_->waits(5);
        auto& role = player_->role();
        auto differ = [this](const std::string& what, auto seen, auto kept) {
            if (seen != kept)
                faults.insert(fmt::format("he sees {} {}, the server has {}", what, seen, kept));
        };
        differ("the level", app.roleModel->getRoleLevel(), role.level());
        differ("the power", app.roleModel->getTotalAbility(), role.info().ability());
        for (auto& item : role.state.get<msg::QueryMyselfRes>().inventory())
            differ(fmt::format("of item {}", item.entry()), app.roleModel->getItemNum(item.entry()), item.amount());
        differ("heroes", app.roleModel->getHeroCount(),
               static_cast<int64_t>(role.state.get<msg::QueryMyselfHeroRes>().heroes_size()));
    }

    /// Fights go on until their end, and some screens want something first.
    void leave()
    {
        constexpr int MAXIMUM = 60, LONGEST_FIGHT = 30 * 240, LAYERS = 3;
        auto from = where();
        bool isTold = false; // why he can't go yet
        for (int frame = 1; frame < LONGEST_FIGHT && where() == BATTLE_VIEW.name; frame++) {
            player_->step(1 / 30.);
            if (frame % 100 == 0)
                answer({"確定", "繼續"});
        }
        for (int times = 1; times <= MAXIMUM; times++) {
            if (where() == HOME_VIEW.name && !app.dialogs->getDialogOpened())
                return;
            auto before = where();
            bool wasAsked = app.dialogs->getDialogOpened();
            pressBackKey(); // beginners would be asked whether they want to quit
            player_->waits(2.5);
            if (app.dialogs->getDialogOpened()) {
                isTold |= !wasAsked;
                answer({"取消", "好"});
            }
            if (where() == before && times % LAYERS == 0)
                tapAround(2);
        }
        if (isTold)
            return;
        if (std::getenv("PICTURE")) {
            player_->game->draw();
            player_->game->save(std::getenv("PICTURE"));
        }
        faults.insert(fmt::format("no way back from {}: at {}, reading {}", from, where(), player_->reads()));
    }

    void answer(std::initializer_list<std::string_view> words)
    {
        for (auto word : words)
            if (player_->sees(word))
                return void(player_->taps(word));
    }

    std::string name_;
    Stop& stop_;
    vz::Random random_;
    uint64_t seed_;
    Player* player_ = nullptr;
};

}

int main(int count, char** arguments)
{
    vz::showLogTag("error", false);
    std::vector<std::string> wanted(arguments + std::min(count, 3), arguments + count);
    std::vector<std::pair<std::string, Stop*>> stops;
    for (auto& [name, stop] : Stop::all())
        if (wanted.empty() || std::ranges::any_of(wanted, [&](auto& start) { return name.starts_with(start); }))
            stops.emplace_back(name, stop);
    if (count < 3 || std::atoll(arguments[1]) <= 0 || stops.empty()) {
        std::cerr << "visits SECONDS SEED [stop ...]; `tour` names the stops\n";
        return 2;
    }
    auto end = std::time(nullptr) + std::atoll(arguments[1]);
    auto seed = static_cast<uint64_t>(std::atoll(arguments[2]));
    int visits = 0, bad = 0;
    for (; std::time(nullptr) < end; seed++, visits++) {
        auto& [name, stop] = stops[vz::Random(seed).between(0, static_cast<int64_t>(stops.size()) - 1)];
        pid_t child = fork();
        if (child == 0) {
            alarm(PATIENCE);
            Visit visit(name, *stop, seed);
            visit.run();
            for (auto& fault : visit.faults)
                fmt::print("{} {}: {}\n", name, seed, fault);
            std::fflush(stdout);
            std::_Exit(!visit.faults.empty());
        }
        int status = 0;
        waitpid(child, &status, 0);
        if (WIFSIGNALED(status))
            fmt::print("{} {}: {}\n", name, seed, WTERMSIG(status) == SIGALRM ? "hangs" : "crashes");
        std::fflush(stdout);
        bad += status != 0;
        for (auto& file : server::WorldFile::files(fmt::format("/dev/shm/player-{}", child)))
            unlink(file.c_str());
    }
    fmt::print("{} visits, {} with faults\n", visits, bad);
}
