#include "player.h"
#include "app/manager/Dialogs.h"
#include "app/manager/events/fight.h"
#include "app/manager/service.h"
#include "app/models/RoleModel.h"
#include "app/models/UserModel.h"
#include "server/Feature.h"
#include "server/attempt.h"
#include "vz/Clock.h"
#include "vz/Files.h"
#include "vz/Http.h"
#include "vz/Log.h"
#include "vz/Random.h"
#include "vz/RichText.h"
#include "vz/Sprite.h"
#include "vz/Stage.h"
#include "vz/Storage.h"
#include <filesystem>
#include <linux/tcp.h>
#include <netinet/in.h>
#include <optional>
#include <stdexcept>
#include <sys/socket.h>
#include <unistd.h>

namespace {

constexpr double FRAME = 1 / 30.0;

void collect(vz::Node& node, std::string& texts)
{
    if (!node.visible)
        return;
    bool isRich = dynamic_cast<vz::RichText*>(&node);
    std::string own;
    if (auto label = dynamic_cast<vz::Label*>(&node))
        own = label->text() + "\n";
    for (auto& child : node.children())
        collect(*child, own);
    if (isRich)
        std::erase(own, '\n');
    texts += isRich ? own + "\n" : own;
}

/// The last in drawing order: what lies above.
vz::Node* uppermost(vz::Node& node, const std::function<bool(vz::Node&)>& test)
{
    if (!node.visible)
        return nullptr;
    for (auto child = node.children().rbegin(); child != node.children().rend(); ++child)
        if (auto found = uppermost(**child, test))
            return found;
    return test(node) ? &node : nullptr;
}

/// Whom the server makes next, as his test wants him. Nobody celebrates what he had from the start.
const Player::Options* expected = nullptr;

void prepare(server::Player& role)
{
    if (!expected)
        return;
    for (auto& [item, amount] : expected->has)
        role.add(item, amount - role.amount(item));
    if (expected->level > role.level())
        role.changeInfo().set_level(expected->level);
    if (expected->prepare)
        expected->prepare(role);
}

}

/// What the game writes and downloads without a home, in memory too.
static std::string files()
{
    return fmt::format("/dev/shm/player-files-{}", getpid());
}

Player::Player(Options options) : options_(std::move(options))
{
    vz::onLog([this](auto tag, auto line) {
        logged_ += fmt::format("{}: {}\n", tag, line);
        if (listens)
            listens(line);
        if (line.starts_with(server::FAULT))
            throw std::runtime_error(std::string(line));
    });
    static server::Player* fresh = nullptr; // whose first day has yet to begin
    static server::Feature preparation(server::ALWAYS_OPEN, [] {
        server::at(server::Moment::Created, [](server::Player& role) { fresh = &role; });
        server::at(server::Moment::NewDay, [](server::Player& role) {
            if (fresh == &role)
                prepare(*std::exchange(fresh, nullptr));
        });
    });
    expected = &options_;
    vz::Clock::get().setDeviceTime(options_.time);
    vz::Random::get().seed(options_.world.seed);
    vz::Storage::get().open(options_.home.empty() ? "" : options_.home + "/settings.json");
    vz::Storage::get().setItem("GUIDE_ABLE", options_.learns);
    // In memory: the server saves every second, and a disk would take real time for it.
    options_.world.save = fmt::format("/dev/shm/player-{}", getpid());
    forget();
    if (options_.home.empty())
        vz::Files::get().open(files(), files() + "/cache");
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
    expected = nullptr;
    game.reset();
    server.reset();
    forget();
    vz::onLog({});
}

void Player::forget()
{
    std::filesystem::remove_all(files());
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

namespace {

struct Ports
{
    uint16_t own, other;
    auto operator<=>(const Ports&) const = default;
};
/// One end of a connection within this process.
struct End
{
    int file;
    Ports ports;
};
using Line = std::pair<End, End>;

}

/// Nothing for what is no connection.
static std::optional<Ports> portsOf(int file)
{
    sockaddr_in own{}, other{};
    socklen_t size = sizeof own, otherSize = sizeof other;
    if (getpeername(file, reinterpret_cast<sockaddr*>(&other), &otherSize) ||
        getsockname(file, reinterpret_cast<sockaddr*>(&own), &size))
        return {};
    return Ports{own.sin_port, other.sin_port};
}

static tcp_info stateOf(int file)
{
    tcp_info info{};
    socklen_t size = sizeof info;
    getsockopt(file, IPPROTO_TCP, TCP_INFO, &info, &size);
    return info;
}

static bool isOpen(const tcp_info& info)
{
    return info.tcpi_state == 1; // ESTABLISHED
}

constexpr int MOST_FILES = 256; // the world, the pictures and whoever started the test have some, too

static std::vector<Line> linesWithin()
{
    std::map<Ports, int> ends;
    std::vector<Line> lines;
    for (int file = 3; file < MOST_FILES; file++) {
        auto ports = portsOf(file);
        if (!ports || !isOpen(stateOf(file)))
            continue;
        ends[*ports] = file;
        Ports others{ports->other, ports->own};
        if (auto end = ends.find(others); end != ends.end())
            lines.push_back({{end->second, others}, {file, *ports}});
    }
    return lines;
}

/// Changes when something is opened or closed.
static int nextFile()
{
    int next = ::dup(0);
    ::close(next);
    return next;
}

template<class Moment>
static void waitFor(Moment moment)
{
    constexpr int TRIES = 20000; // for one that never comes
    for (int i = 0; i < TRIES && !moment(); i++)
        ::usleep(10);
}

/// The number of what was closed may belong to something else by now.
static bool isSame(const End& end)
{
    return portsOf(end.file) == end.ports;
}

/// Who calls has been heard, and who was left knows it.
static void untilSettled(const std::vector<Line>& lines)
{
    constexpr int CALLING = 2; // SYN_SENT
    for (int file = 3; file < MOST_FILES; file++)
        waitFor([file] { return stateOf(file).tcpi_state != CALLING; });
    for (auto& [one, other] : lines)
        if (isSame(one) != isSame(other))
            waitFor([left = isSame(one) ? one.file : other.file] { return !isOpen(stateOf(left)); });
}

/// Lines within one process are fast, but on a busy machine not always at once: what was sent has arrived when this
/// returns, so that a run repeats.
static void untilArrived()
{
    static std::vector<Line> lines;
    static int known = -1;
    auto isKnown = [](const Line& line) { return isSame(line.first) && isSame(line.second); };
    if (int next = nextFile(); std::exchange(known, next) != next || !std::ranges::all_of(lines, isKnown)) {
        untilSettled(lines);
        lines = linesWithin();
    }
    auto isThere = [](const tcp_info& from, const tcp_info& to) {
        return to.tcpi_bytes_received >= from.tcpi_bytes_sent - from.tcpi_bytes_retrans;
    };
    for (auto& [one, other] : lines)
        waitFor([&] {
            auto here = stateOf(one.file), there = stateOf(other.file);
            if (!isOpen(here) || !isOpen(there))
                known = -1; // others may have come meanwhile
            return known < 0 || (isThere(here, there) && isThere(there, here));
        });
}

void Player::step(double seconds)
{
    if (!game->step(seconds))
        throw std::runtime_error("the game has ended");
    if (!server)
        return;
    untilArrived();
    server->step();
    // Web requests take the machine's own time: they are done before the game's goes on, so that a run repeats.
    constexpr int MOST = 5000; // for one that never ends
    static int patience = MOST;
    if (!vz::Http::get().pending())
        patience = MOST;
    while (vz::Http::get().pending() && patience-- > 0) {
        ::usleep(20);
        vz::Http::get().step();
        server->step();
    }
    untilArrived();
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
    waits(seconds);
    server = std::make_unique<server::Server>(options_.world);
    server->setTime(vz::Clock::get().deviceTime() + ahead); // which the test has set
    setService(server->httpAddress());
    return *this;
}

/// Frame by frame at first, then in longer steps.
Player& Player::waits(double seconds)
{
    for (double left = seconds; left > 1e-9;) {
        double next = std::min(left, std::clamp((seconds - left) / 10, FRAME, .5));
        step(next);
        left -= next;
    }
    return *this;
}

Player& Player::waitsFor(const std::function<bool()>& moment, double atMost)
{
    for (double waited = 0; !moment(); waited += FRAME) {
        if (waited > atMost)
            giveUp("waited in vain");
        step(FRAME);
    }
    return *this;
}

void Player::giveUp(const std::string& why) const
{
    constexpr size_t END = 1500;
    auto log = logged_.substr(logged_.size() - std::min(logged_.size(), END));
    throw std::runtime_error(fmt::format("{}; the screen reads:\n{}\nthe log ends:\n{}", why, reads(), log));
}

Player& Player::tapsUppermost(std::string_view what, const Test& test)
{
    constexpr double PATIENCE = 3;
    auto find = [&] { return uppermost(*vz::Stage::get().root, test); };
    for (double waited = 0; !find(); waited += FRAME) {
        if (waited > PATIENCE)
            giveUp(fmt::format("nothing shows {}", what));
        step(FRAME);
    }
    waits(.4); // nobody taps what is still moving
    auto found = find();
    return found ? taps(*found) : tapsUppermost(what, test);
}

Player& Player::taps(std::string_view text)
{
    return tapsUppermost(text, [text](vz::Node& node) {
        auto label = dynamic_cast<vz::Label*>(&node);
        return label && label->text().find(text) != std::string::npos;
    });
}

Player& Player::tapsPicture(std::string_view path)
{
    return tapsUppermost(path, [path](vz::Node& node) {
        auto picture = dynamic_cast<vz::Sprite*>(&node);
        return picture && picture->path().ends_with(path);
    });
}

Player& Player::taps(const vz::Node& node)
{
    vz::Stage::get().tap(node.onScreen(node.center()));
    return waits(.5);
}

Player& Player::fights(int64_t stage)
{
    app.events.dispatch(START_STAGE, stage ? stage : app.roleModel->getRoleStats().last_stage_entry());
    return waits(0);
}

Player& Player::goesBack()
{
    vz::Stage::get().key(vz::KEY_BACK);
    return waits(.5);
}

Player& Player::types(std::string_view text)
{
    auto writer = vz::Stage::get().writer();
    if (!writer)
        throw std::runtime_error("nobody waits for a text");
    writer->typed(text);
    return *this;
}

std::string Player::reads() const
{
    std::string texts;
    collect(*vz::Stage::get().root, texts);
    return texts;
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
