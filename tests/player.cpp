#include "player.h"
#include "app/config/localized.h"
#include "app/manager/Dialogs.h"
#include "app/manager/developer.h"
#include "app/manager/events/fight.h"
#include "app/manager/service.h"
#include "app/models/RoleModel.h"
#include "app/models/UserModel.h"
#include "lines.h"
#include "screen.h"
#include "server/Feature.h"
#include "server/attempt.h"
#include "vz/Clock.h"
#include "vz/Files.h"
#include "vz/Http.h"
#include "vz/Log.h"
#include "vz/Random.h"
#include "vz/Stage.h"
#include "vz/Storage.h"
#include <filesystem>
#include <netinet/in.h>
#include <stdexcept>
#include <sys/socket.h>
#include <unistd.h>

namespace {

constexpr double FRAME = 1 / 30.0;

/// Keeps a port from other tests while no server listens there.
class ReservedPort
{
public:
    explicit ReservedPort(uint16_t port)
    {
        sockaddr_in address{
            .sin_family = AF_INET, .sin_port = htons(port), .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
        int reuses = 1;
        setsockopt(socket_, SOL_SOCKET, SO_REUSEADDR, &reuses, sizeof reuses);
        (void)bind(socket_, reinterpret_cast<sockaddr*>(&address), sizeof address);
    }
    ~ReservedPort() { close(socket_); }

private:
    int socket_ = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
};

/// For the next player that the server creates.
const Player::Options* newPlayerOptions = nullptr;

void prepare(server::Player& role)
{
    if (!newPlayerOptions)
        return;
    for (auto& [item, amount] : newPlayerOptions->has)
        role.add(item, amount - role.amount(item));
    if (newPlayerOptions->level > role.level())
        role.changeInfo().set_level(newPlayerOptions->level);
    if (newPlayerOptions->prepare)
        newPlayerOptions->prepare(role);
}

}

/// For downloads and files of a game without a settings folder; in memory.
static std::string tempFolder()
{
    return fmt::format("/dev/shm/player-files-{}", getpid());
}

Player::Player(Options options) : options_(std::move(options))
{
    vz::onLog([this](auto tag, auto line) {
        logged_ += fmt::format("{}: {}\n", tag, line);
        if (onLogLine)
            onLogLine(line);
        if (line.starts_with(server::FAULT))
            throw std::runtime_error(std::string(line));
    });
    static server::Player* newPlayer = nullptr; // has been created, but his first day hasn't begun yet
    // Registered while the program runs, so it is called after all of the server's own features.
    static server::Feature preparation(server::ALWAYS_OPEN, [] {
        server::at(server::Moment::Created, [](server::Player& role) { newPlayer = &role; });
        server::at(server::Moment::NewDay, [](server::Player& role) {
            if (newPlayer == &role)
                prepare(*std::exchange(newPlayer, nullptr));
        });
    });
    newPlayerOptions = &options_;
    vz::Clock::get().setDeviceTime(options_.time);
    vz::Random::get().seed(options_.world.seed.value_or(vz::randomSeed()));
    vz::Storage::get().open(options_.home.empty() ? "" : options_.home + "/settings.json");
    vz::Storage::get().setItem("GUIDE_ABLE", options_.hasTutorial);
    // In memory, because the server saves every second, which a disk would slow down. A given world file is copied and
    // stays unchanged.
    auto savedWorld = std::exchange(options_.world.save, fmt::format("/dev/shm/player-{}", getpid()));
    deleteFiles();
    if (!savedWorld.empty())
        std::filesystem::copy_file(savedWorld, options_.world.save);
    if (options_.home.empty()) {
        vz::Files::get().open(tempFolder(), tempFolder() + "/cache");
        // The account in a copied world accepts only this device.
        vz::Storage::get().setItem(DEVICE_SECRET, options_.name);
    }
    server = std::make_unique<server::Server>(options_.world);
    vz::Storage::get().setItem("cgPlayed", true);
    if (options_.signsIn)
        vz::Storage::get().setItem("username", options_.name);
    game = std::make_unique<MyApp>(MyApp::Options{.picture = options_.picture,
                                                  .width = options_.width,
                                                  .sound = false,
                                                  .home = options_.home,
                                                  .service = server->httpAddress(),
                                                  .sdk = options_.sdk});
    if (options_.signsIn)
        signsIn();
}

Player::~Player()
{
    newPlayerOptions = nullptr;
    game.reset();
    server.reset();
    deleteFiles();
    vz::onLog({});
}

void Player::deleteFiles()
{
    std::filesystem::remove_all(tempFolder());
    for (auto& file : server::WorldFile::files(options_.world.save))
        std::filesystem::remove(file);
}

Player& Player::signsIn()
{
    waitsFor([] { return app.userModel->getServerInfo(); });
    waits(1);
    if (app.dialogs->getDialogOpened())
        tapsPicture("ui/close"); // the notices
    taps("進入遊戲");
    waitsFor([] { return app.roleModel && app.roleModel->isInitSuccess(); });
    return waits(.5);
}

void Player::step(double seconds)
{
    if (!game->step(seconds))
        throw std::runtime_error("the game has ended");
    if (!server)
        return;
    waitForDelivery();
    server->step();
    // Waits for HTTP requests, which take real time, so that a run repeats exactly.
    constexpr int MAXIMUM = 5000; // in case a request never ends
    static int triesLeft = MAXIMUM;
    if (!vz::Http::get().pending())
        triesLeft = MAXIMUM;
    while (vz::Http::get().pending() && triesLeft-- > 0) {
        ::usleep(20);
        vz::Http::get().step();
        server->step();
    }
    waitForDelivery();
}

Player& Player::restartsGame()
{
    app.restart();
    return waits(.1);
}

Player& Player::restartsServer(double seconds)
{
    options_.world.port = server->port();
    auto ahead = server->now() - vz::Clock::get().deviceTime();
    server.reset();
    {
        ReservedPort port(options_.world.port);
        waits(seconds);
    }
    server = std::make_unique<server::Server>(options_.world);
    server->setTime(vz::Clock::get().deviceTime() + ahead); // by which the test has set the clock forward
    setWebService(server->httpAddress());
    return *this;
}

/// Steps frame by frame at first, then in longer steps.
Player& Player::waits(double seconds)
{
    for (double left = seconds; left > 1e-9;) {
        double next = std::min(left, std::clamp((seconds - left) / 10, FRAME, .5));
        step(next);
        left -= next;
    }
    return *this;
}

Player& Player::waitsFor(const std::function<bool()>& condition, double timeout)
{
    for (double waited = 0; !condition(); waited += FRAME) {
        if (waited > timeout)
            fail("timed out while waiting");
        step(FRAME);
    }
    return *this;
}

void Player::fail(const std::string& why) const
{
    constexpr size_t END = 1500;
    auto log = logged_.substr(logged_.size() - std::min(logged_.size(), END));
    throw std::runtime_error(fmt::format("{}; texts on the screen:\n{}\nend of the log:\n{}", why, reads(), log));
}

Player& Player::tapsTopmost(std::string_view what, const std::function<bool(vz::Node&)>& test)
{
    constexpr double TIMEOUT = 3;
    auto find = [&] { return screen::topmost(test); };
    for (double waited = 0; !find(); waited += FRAME) {
        if (waited > TIMEOUT)
            fail(fmt::format("nothing on the screen shows {}", what));
        step(FRAME);
    }
    waits(.4); // until it has stopped moving
    auto found = find();
    return found ? taps(*found) : tapsTopmost(what, test);
}

Player& Player::taps(std::string_view text)
{
    auto own = localized(text); // so that stops of the tour work in simplified Chinese, too
    return tapsTopmost(text, [text, &own](vz::Node& node) {
        return screen::shows(text)(node) || (own != text && screen::shows(own)(node));
    });
}

Player& Player::tapsPicture(std::string_view path)
{
    return tapsTopmost(path, screen::showsPicture(path));
}

Player& Player::taps(const vz::Node& node)
{
    screen::tap(node);
    return waits(.5);
}

Player& Player::fights(int64_t stage)
{
    app.events.dispatch(START_STAGE, stage ? stage : app.roleModel->getRoleStats().last_stage_entry());
    return *this;
}

Player& Player::goesBack()
{
    vz::Stage::get().key(vz::KEY_BACK);
    return waits(.5);
}

Player& Player::types(std::string_view text)
{
    screen::type(text);
    return *this;
}

std::string Player::reads() const
{
    return screen::texts();
}

int64_t Player::owns(int64_t item) const
{
    return app.roleModel->getItemNum(item);
}

server::Player& Player::role()
{
    return *server->player(app.roleModel->getRoleId());
}

Player& Player::changes(const std::function<void(server::Player&)>& work)
{
    server->change(role(), [&] { return work(role()), 0; });
    return waits(.2);
}
