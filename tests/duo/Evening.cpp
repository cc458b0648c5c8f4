/*
 * Plays scenes with two friends at once: a Friend passes his actions as text commands to his
 * Phone, and Evening drives both phones, their networks and the server in simulated time. Whatever
 * takes time ends up in Evening::step, so a wait of one friend passes for the other too. The
 * server must run before the games start, and a game must run before its friend can tap. A friend
 * who can't go on throws and ends the scene, while a failed expectation is only added to faults
 * and the scene goes on.
 */
#include "Evening.h"
#include "../client_state.h"
#include "../copyBotHeroes.h"
#include "app/manager/constants/items.h"
#include "app/manager/screens/home.h"
#include "message/guild.pb.h"
#include "server/Feature.h"
#include "server/attempt.h"
#include "vz/Clock.h"
#include "vz/Date.h"
#include "vz/Log.h"
#include <filesystem>
#include <set>
#include <sstream>
#include <unistd.h>

namespace duo {

constexpr double FRAME = 1 / 30.0;
constexpr int64_t EVENING = 1782331500; // in June 2026

// --- A friend

Friend::Friend(Evening& evening, std::string name, uint64_t seed)
    : name(std::move(name)), evening_(evening), seed_(seed)
{}

void Friend::fail(const std::string& why)
{
    throw std::runtime_error(fmt::format("{}: {}; texts on the screen:\n{}", name, why, reads()));
}

// The kind completes the command's name: " picture" gives "find picture" and then "tap picture",
// and an empty kind looks for a text. A tap takes .9 seconds at least, .4 before it and .5 after
// it.
Friend& Friend::tap(std::string_view what, std::string_view kind)
{
    constexpr double TIMEOUT = 3;
    auto isThere = [&] { return !phone_->call(fmt::format("find{}", kind), what).empty(); };
    if (!evening_.waitsFor(isThere, TIMEOUT))
        fail(fmt::format("nothing on the screen shows {}", what));
    waits(.4); // until it has stopped moving
    // What was found can vanish during the wait. The search then starts anew with its full
    // timeout, and fails there if nothing comes back.
    if (phone_->call(fmt::format("tap{}", kind), what).empty())
        return tap(what, kind);
    return waits(.5);
}

Friend& Friend::taps(std::string_view text)
{
    return tap(text, "");
}

Friend& Friend::tapsPicture(std::string_view path)
{
    return tap(path, " picture");
}

bool Friend::tapsAtOnce(std::string_view text)
{
    return !phone_->call("tap", text).empty();
}

Friend& Friend::tapsBeside(std::string_view who, std::string_view text)
{
    return tap(fmt::format("{}\n{}", who, text), " beside");
}

Friend& Friend::types(std::string_view text)
{
    phone_->call("type", text);
    return *this;
}

Friend& Friend::goesBack()
{
    phone_->call("back");
    return waits(1);
}

Friend& Friend::goesHome()
{
    constexpr int MOST = 12;
    // The name of the view isn't enough, as a dialog may still lie over the home screen.
    auto isHome = [this] { return view() == HOME_VIEW.name && phone_->call("dialog").empty(); };
    for (int tries = 0; tries < MOST && !isHome(); tries++) {
        goesBack();
        // Going back can raise a question. The one about quitting has to be declined, or the game
        // would end; other questions are confirmed so that they close.
        bool isAskedToQuit = sees("退出遊戲");
        // The newlines around an answer make it match a whole line of the screen's texts, not a
        // part of a longer one.
        for (auto answer : {isAskedToQuit ? "取消" : "確定", "好"})
            if (!isHome() && sees(fmt::format("\n{}\n", answer)))
                taps(answer);
    }
    if (!isHome())
        fail("doesn't get home");
    return *this;
}

Friend& Friend::opens(int64_t function)
{
    if (phone_->call("open", std::to_string(function)).empty())
        fail(fmt::format("can't open function {}", function));
    return waits(1.5);
}

Friend& Friend::waits(double seconds)
{
    evening_.waits(seconds);
    return *this;
}

Friend& Friend::waitsToSee(std::string_view text, double timeout)
{
    if (!evening_.waitsFor([&] { return sees(text); }, timeout))
        fail(fmt::format("has waited for {}", text));
    return *this;
}

bool Friend::sees(std::string_view text)
{
    return reads().find(text) != std::string::npos;
}

std::string Friend::reads()
{
    return phone_ ? phone_->call("texts") : "";
}

std::string Friend::view()
{
    return phone_ ? phone_->call("view") : "";
}

server::Player& Friend::role()
{
    return *evening_.server->playerOf(name);
}

Friend& Friend::changes(const std::function<void(server::Player&)>& work)
{
    // Returns 0 because the work itself has no result. The wait gives the notification time to
    // reach the game.
    evening_.server->change(role(), [&] { return work(role()), 0; });
    return waits(.2);
}

int Friend::answer(const google::protobuf::Message& request, google::protobuf::Message& reply)
{
    // Calls the handler directly on the server: the request passes neither the phone nor the
    // network, so this works even while the game is closed.
    return evening_.server->change(role(), [&] { return server::handlerOf(request)->call(role(), request, &reply); });
}

void Friend::suffers(Trouble trouble)
{
    constexpr double SLEEP = 20;
    if (trouble == Trouble::LineCut) {
        network.cut();
        waits(3); // until his game has noticed it
    }
    if (trouble == Trouble::PhoneSleeps)
        sleeps(SLEEP);
    if (trouble == Trouble::GameCloses)
        closesGame().waits(2).startsGame();
}

Friend& Friend::closesGame()
{
    // Destroying the phone kills its process, so the game can't tidy up. Until the next start,
    // reads() and view() return nothing.
    phone_.reset();
    return *this;
}

Friend& Friend::startsGame()
{
    // The folder depends on the seed alone, so a restarted game finds the files of its last run.
    // The two seeds differ, which keeps the friends' folders apart.
    auto home = fmt::format("{}/{}", evening_.folder_, seed_);
    std::filesystem::create_directories(home);
    phone_ = std::make_unique<Phone>(Phone::Options{.account = name,
                                                    .home = home,
                                                    .service = evening_.server->httpAddress(),
                                                    .network = network.port(),
                                                    .time = evening_.server->now(),
                                                    .seed = seed_,
                                                    .width = evening_.options_.width});
    signsIn();
    return *this;
}

void Friend::signsIn()
{
    // A dialog can open over the button shortly after it appears, hence the second before looking
    // for one.
    waitsToSee("進入遊戲").waits(1);
    if (!phone_->call("dialog").empty())
        tapsPicture("ui/close"); // the notices
    taps("進入遊戲");
    if (!evening_.waitsFor([this] { return view() == HOME_VIEW.name; }))
        fail("can't sign in");
    waits(1);
}

Friend& Friend::sleeps(double seconds)
{
    phone_->call("sleep");
    // While this is set, step() leaves the phone out, so its game stands still. On waking, the
    // phone is told how many seconds it has missed.
    asleepSince_ = vz::Clock::get().now();
    waits(seconds);
    phone_->call("wake", std::to_string(std::llround(vz::Clock::get().now() - *asleepSince_)));
    asleepSince_.reset();
    return *this;
}

// --- Both

Evening::Evening(Options options)
    : friends{Friend(*this, "守燈人阿光", 2 * options.seed), Friend(*this, "海風小帆", 2 * options.seed + 1)},
      options_(std::move(options)), folder_(fmt::format("/dev/shm/duo-{}", getpid()))
{
    // The process id in the name keeps simultaneous runs apart. A folder left by an earlier
    // process with the same id would bring its old world along, so it is removed first.
    std::filesystem::remove_all(folder_);
    std::filesystem::create_directories(folder_);
    // Listens before the server exists, so that faults during its start are noted too.
    vz::onLog([this](auto, auto line) {
        if (line.starts_with(server::FAULT))
            faults.emplace_back(line);
    });
    vz::Clock::get().setDeviceTime(EVENING);
    app.configs->open(vz::programFolder() + "/data");
    server =
        std::make_unique<server::Server>(server::Server::Options{.save = folder_ + "/world", .seed = options_.seed});
    for (auto& each : friends)
        each.startsGame();
    makeFriends();
    // Set last, so that signing in and founding the guild aren't delayed. A delay of .2 gives the
    // second friend .1.
    friends[0].network.delay = options_.delay;
    friends[1].network.delay = options_.delay / 2;
}

Evening::~Evening()
{
    // The games go before the server they are connected to. The log handler goes last, as it
    // refers to this object and lines may be logged until then.
    for (auto& each : friends)
        each.closesGame();
    server.reset();
    std::filesystem::remove_all(folder_);
    vz::onLog({});
}

/// Both have played for months and share a guild, whose leader is the first.
void Evening::makeFriends()
{
    for (auto& each : friends)
        each.changes([&](server::Player& role) {
            auto& info = role.changeInfo();
            info.set_level(options_.level);
            info.set_nickname(each.name);
            info.set_vip(12);
            copyBotHeroes(role);
            // Adds the difference, so the result is the same whatever he had: with 1000 gold,
            // 1233567 more make 1234567.
            for (int64_t item : {ITEM_GOLD_ENTRY, ITEM_DIAMOND_ENTRY, ITEM_ENERGY_ENTRY})
                role.add(item, (item == ITEM_ENERGY_ENTRY ? 600 : 1234567) - role.amount(item));
        });
    auto& [leader, member] = friends;
    msg::CreateGuildReq creation;
    creation.set_name("不打烊的麵攤");
    // A status of 0 means success. The order is fixed: the guild has an id only once it is
    // founded, and there must be an application before the leader can approve it.
    expect(!leader.requests<msg::CreateGuildRes>(creation), "the guild can't be founded");
    msg::ApplyGuildReq application;
    application.set_guild_id(leader.role().stats().guild_id());
    expect(!member.requests<msg::ApplyGuildRes>(application), "nobody may apply to the guild");
    msg::ApproveGuildApplyReq approval;
    approval.set_owner(member.role().info().id());
    approval.set_agree(true);
    expect(!leader.requests<msg::ApproveGuildApplyRes>(approval), "the leader can't accept");
    for (auto& each : friends)
        each.closesGame().startsGame(); // with all that they now have
}

void Evening::step(double seconds)
{
    std::vector<Phone*> awake;
    for (auto& each : friends)
        if (each.phone_ && !each.asleepSince_)
            awake.push_back(each.phone_.get());
    // Sends the command to all phones before it reads the first answer, so both processes work in
    // parallel. Each begin() gets its finish(), even when an earlier answer has settled the
    // result.
    auto callAll = [&](std::string_view command, const std::string& argument) {
        for (auto phone : awake)
            phone->begin(command, argument);
        bool isAnswered = false;
        for (auto phone : awake)
            isAnswered |= !phone->finish().empty();
        return isAnswered;
    };
    bool isHttpPending = callAll("step", std::to_string(seconds));
    vz::Clock::get().step(seconds);
    auto stepNetworks = [this] {
        for (auto& each : friends)
            each.network.step();
    };
    // The clock has moved already, so what is due by now is delivered. Stepping the networks on
    // both sides of the server lets an undelayed request be carried, handled and answered within
    // one step.
    stepNetworks();
    server->step();
    stepNetworks();
    // HTTP requests take real time.
    constexpr int MAXIMUM = 5000; // in case a request never ends
    // The simulated clock stands still here. The limit amounts to at least a quarter of a second
    // of real time, 5000 times 50 microseconds.
    for (int tries = 0; isHttpPending && tries < MAXIMUM; tries++) {
        usleep(50);
        server->step();
        isHttpPending = callAll("step http", "");
    }
}

/// Steps frame by frame at first, then in longer steps.
void Evening::waits(double seconds)
{
    // A step is a tenth of the time already waited, within these bounds: one frame at the start,
    // .1 after one second, .25 from 2.5 seconds on. The last step is cut to what is left, and the
    // tiny limit ignores rounding errors.
    constexpr double LONGEST = .25;
    for (double left = seconds; left > 1e-9;) {
        double next = std::min(left, std::clamp((seconds - left) / 10, FRAME, LONGEST));
        step(next);
        left -= next;
    }
}

bool Evening::waitsFor(const std::function<bool()>& condition, double timeout)
{
    // Checks before the first step, so a condition that is true already costs no time.
    for (double waited = 0; !condition(); waited += FRAME) {
        if (waited > timeout)
            return false;
        step(FRAME);
    }
    return true;
}

void Evening::advancesTo(double hour)
{
    // At 21:00, hour 20 has passed and means tomorrow's 20:00, while hour 22 is still today's.
    int64_t now = server->now(), time = vz::startOfDay(now) + std::llround(hour * vz::HOUR);
    if (time < now)
        time = vz::startOfDay(now + vz::DAY) + std::llround(hour * vz::HOUR);
    // A phone gets the server's time when it starts, so the games are closed before the jump and
    // started after it.
    for (auto& each : friends)
        each.closesGame();
    server->setTime(time);
    waits(1);
    for (auto& each : friends)
        each.startsGame();
}

void Evening::expect(bool isTrue, const std::string& what)
{
    if (!isTrue)
        faults.push_back(what);
}

// As a set, the lines are compared without regard to order or repetition.
static std::set<std::string> linesOf(const std::string& text)
{
    std::istringstream all(text);
    std::set<std::string> lines;
    for (std::string line; std::getline(all, line);)
        lines.insert(line);
    return lines;
}

void Evening::compareWithServer()
{
    for (auto& each : friends) {
        std::set<std::string> shown, saved;
        auto isSame = [&] { // the last notifications may still be on their way
            // Both sets are kept from the last try, so the loops below report what still differs
            // after five seconds. Both games must be running.
            shown = linesOf(each.phone_->call("state"));
            loadClient(each.role().state);
            saved = linesOf(clientState());
            return shown == saved;
        };
        waitsFor(isSame, 5);
        for (auto& line : shown)
            expect(saved.contains(line), fmt::format("only the game of {} has {}", each.name, line));
        for (auto& line : saved)
            expect(shown.contains(line), fmt::format("only the server has of {}: {}", each.name, line));
    }
}

void Evening::takesPictures(const std::string& name)
{
    // The position in the array numbers the files: "fight" gives fight-1.png and fight-2.png.
    for (auto& each : friends)
        if (options_.width)
            each.phone_->call("save", fmt::format("{}/{}-{}.png", options_.pictures, name, &each - friends.data() + 1));
}

}
