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

/// Taps at random on a screen of the tour, as a rich or a poor player. Meanwhile the connection breaks, midnight comes
/// or the server restarts. Afterwards client and server must agree, and the player must get back to the home screen:
///     fuzz_taps SECONDS SEED [stop ...]
/// VERBOSE=1 in the environment prints every step, PICTURE=FILE saves a screen that the player can't leave.

namespace {

constexpr unsigned TIMEOUT = 120; // real seconds for a run; longer is a hang

void collectTouchable(vz::Node& node, std::vector<vz::Node*>& all)
{
    if (!node.visible)
        return;
    auto button = dynamic_cast<vz::Button*>(&node);
    if (node.touchable && !dynamic_cast<vz::ScrollView*>(&node) && (!button || button->isEnabled()))
        all.push_back(&node);
    for (auto& child : node.children())
        collectTouchable(*child, all);
}

class RandomTaps
{
public:
    RandomTaps(const std::string& name, Stop& stop, uint64_t seed)
        : name_(name), stop_(stop), random_(seed), seed_(seed)
    {}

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
        player.onLogLine = [this](auto line) {
            if (std::getenv("VERBOSE"))
                std::cerr << "    " << line << "\n";
        };
        player_ = &player;
        try {
            stop_.open(player);
        } catch (const std::exception&) {
            return; // some screens can't be reached without money
        }
        if (!app.roleModel || !app.roleModel->isInitSuccess() || player.sees("怎麼樣都連不上"))
            return; // not in the game
        player.server->refuseConnections(false);
        try {
            for (int round = 0; round < 3; round++) {
                tapAtRandom(static_cast<int>(random_.between(1, 12)));
                disturb(random_.between(0, 4));
            }
            tapAtRandom(3);
            compareWithServer();
            goHome();
        } catch (const std::exception& error) {
            faults.insert(std::string(error.what()).substr(0, 1500));
        }
        std::istringstream log(player.logged());
        for (std::string line; std::getline(log, line);)
            if (line.starts_with("error") && line.find("connection") == line.npos)
                faults.insert(line);
    }

private:
    void print(const std::string& what)
    {
        if (std::getenv("VERBOSE"))
            std::cerr << fmt::format("{} {}: {}\n", name_, seed_, what);
    }

    vz::Vec2 randomPosition()
    {
        std::vector<vz::Node*> all;
        collectTouchable(*vz::Stage::get().root, all);
        if (all.empty() || random_.between(1, 10) == 1)
            return {static_cast<float>(random_.between(0, 1136)), static_cast<float>(random_.between(0, 640))};
        auto node = random_.oneOf(all);
        return node->onScreen(node->center());
    }

    void tapAtRandom(int times)
    {
        for (; times > 0; times--) {
            if (auto textField = vz::Stage::get().textInput())
                textField->typed("7");
            vz::Stage::get().tap(randomPosition());
            player_->waits(.5);
            if (player_->reads().find("登出") != std::string::npos)
                player_->goesBack();
        }
    }

    void disturb(int64_t kind)
    {
        auto& server = *player_->server;
        if (kind == 0) {
            print("the connection breaks during requests");
            for (int i = 0; i < 3; i++) {
                vz::Stage::get().tap(randomPosition());
                player_->game->step(.03);
            }
            random_.between(0, 1) ? server.step() : server.cut();
            server.cut();
            player_->waits(15);
        } else if (kind == 1) {
            print("the connection breaks without requests");
            player_->waits(3);
            auto before = currentScreen();
            server.cut();
            player_->waits(15);
            if (currentScreen() != before)
                faults.insert(fmt::format("the screen changed from {} to {}", before, currentScreen()));
        } else if (kind == 2) {
            print("midnight comes");
            server.setTime(vz::startOfDay(server.now() + vz::DAY + vz::DAY / 24) - 3);
            player_->waits(2);
            vz::Stage::get().tap(randomPosition());
            player_->waits(15);
        } else if (kind == 3) {
            print("the server restarts");
            vz::Stage::get().tap(randomPosition());
            player_->restartsServer(2);
            player_->waits(15);
        } else {
            print("an hour goes by");
            player_->waits(3600);
        }
        if (!app.roleModel || !app.roleModel->isInitSuccess())
            throw std::runtime_error(fmt::format("no longer signed in; the screen reads: {}", player_->reads()));
    }

    std::string currentScreen() const { return app.scene->getTopViewName(); }

    void compareWithServer()
    {
        player_->waits(5);
        auto& role = player_->role();
        auto compare = [this](const std::string& what, auto client, auto server) {
            if (client != server)
                faults.insert(fmt::format("{}: the client has {}, the server {}", what, client, server));
        };
        compare("level", app.roleModel->getRoleLevel(), role.level());
        compare("power", app.roleModel->getTotalAbility(), role.info().ability());
        for (auto& item : role.state.get<msg::QueryMyselfRes>().inventory())
            compare(fmt::format("item {}", item.entry()), app.roleModel->getItemNum(item.entry()), item.amount());
        compare("heroes", app.roleModel->getHeroCount(),
                static_cast<int64_t>(role.state.get<msg::QueryMyselfHeroRes>().heroes_size()));
    }

    /// Waits for the end of a fight, then presses the back key until the home screen is there. Some screens ask
    /// something first.
    void goHome()
    {
        constexpr int MAXIMUM = 60, LONGEST_FIGHT = 30 * 240, LAYERS = 3;
        auto from = currentScreen();
        bool isExplained = false; // a dialog has said why this screen can't be left now
        for (int frame = 1; frame < LONGEST_FIGHT && currentScreen() == BATTLE_VIEW.name; frame++) {
            player_->step(1 / 30.);
            if (frame % 100 == 0)
                tapFirstOf({"確定", "繼續"});
        }
        for (int times = 1; times <= MAXIMUM; times++) {
            if (currentScreen() == HOME_VIEW.name && !app.dialogs->getDialogOpened())
                return;
            auto before = currentScreen();
            bool wasAsked = app.dialogs->getDialogOpened();
            pressBackKey(); // not a tap, because beginners would be asked whether they want to quit
            player_->waits(2.5);
            if (app.dialogs->getDialogOpened()) {
                isExplained |= !wasAsked;
                tapFirstOf({"取消", "好"});
            }
            if (currentScreen() == before && times % LAYERS == 0)
                tapAtRandom(2);
        }
        if (isExplained)
            return;
        if (std::getenv("PICTURE")) {
            player_->game->draw();
            player_->game->save(std::getenv("PICTURE"));
        }
        faults.insert(fmt::format("can't get home from {}: still at {}, which reads {}", from, currentScreen(),
                                  player_->reads()));
    }

    void tapFirstOf(std::initializer_list<std::string_view> words)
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
        std::cerr
            << "fuzz_taps SECONDS SEED [STOP ...]: taps at random on screens of the tour; `tour` lists the stops\n";
        return 2;
    }
    auto end = std::time(nullptr) + std::atoll(arguments[1]);
    auto seed = static_cast<uint64_t>(std::atoll(arguments[2]));
    int runs = 0, failed = 0;
    for (; std::time(nullptr) < end; seed++, runs++) {
        auto& [name, stop] = stops[vz::Random(seed).between(0, static_cast<int64_t>(stops.size()) - 1)];
        pid_t child = fork();
        if (child == 0) {
            alarm(TIMEOUT);
            RandomTaps taps(name, *stop, seed);
            taps.run();
            for (auto& fault : taps.faults)
                fmt::print("{} {}: {}\n", name, seed, fault);
            std::fflush(stdout);
            std::_Exit(!taps.faults.empty());
        }
        int status = 0;
        waitpid(child, &status, 0);
        if (WIFSIGNALED(status))
            fmt::print("{} {}: {}\n", name, seed, WTERMSIG(status) == SIGALRM ? "hangs" : "crashes");
        std::fflush(stdout);
        failed += status != 0;
        for (auto& file : server::WorldFile::files(fmt::format("/dev/shm/player-{}", child)))
            unlink(file.c_str());
    }
    fmt::print("{} runs, {} with faults\n", runs, failed);
}
