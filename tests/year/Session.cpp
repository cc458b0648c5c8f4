/*
 * Lets a server live through one stretch of planned time and notes what must still be true when it
 * starts again. run() checks the fresh server against the notes, sends in the visitors one by one,
 * waits for the planned end and takes new digests. The clock moves in pass(), and the step() after
 * it measures the server and looks for a new copy of its file. settled_ tells pass() and
 * lookAfterCopy() whose life to bring up to date. Complaints go into the notes, and the session
 * continues.
 */
#include "Session.h"
#include "../fuzz.h"
#include "message/dev.pb.h"
#include "prizes.h"
#include "save/explore.pb.h"
#include "save/halvane.pb.h"
#include "save/mine.pb.h"
#include "save/runs.pb.h"
#include "server/timezone.h"
#include "vz/Clock.h"
#include "vz/Log.h"
#include <google/protobuf/io/coded_stream.h>
#include <google/protobuf/io/zero_copy_stream_impl_lite.h>
#include <sys/stat.h>
#include <unistd.h>

namespace year {

namespace {

double worked()
{
    // Counts only the processor time of the calling thread, so waiting and the work of other
    // threads are left out. 2 seconds and 500000000 nanoseconds give 2.5.
    timespec now{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) / 1e9;
}

/// The same for the same contents: maps come in any order otherwise.
std::string bytesOf(const Message& message)
{
    // Trim() hands back the unused end of the stream's buffer. Without it the string could be
    // longer than the message when it is returned, and the digest would cover those bytes too.
    std::string bytes;
    google::protobuf::io::StringOutputStream stream(&bytes);
    google::protobuf::io::CodedOutputStream output(&stream);
    output.SetSerializationDeterministic(true);
    message.SerializePartialToCodedStream(&output);
    output.Trim();
    return bytes;
}

/// Without the one that tells each start from the others.
Digests digestsOf(const server::State& state)
{
    google::protobuf::RepeatedPtrField<save::Kept> all;
    state.write(&all);
    Digests digests;
    for (auto& kept : all)
        if (auto bytes = bytesOf(*read(kept)); !bytes.empty() && kept.type() != save::Runs::descriptor()->full_name())
            digests[kept.type()] = std::hash<std::string>()(bytes);
    return digests;
}

std::string differences(const Digests& before, const Digests& now)
{
    std::string all;
    // What is gone or different is found from the old side, what is new only from the other. Every
    // entry begins with a space, so compare() can append the text directly after "has".
    for (auto& [type, digest] : before)
        if (auto same = now.find(type); same == now.end())
            all += " no " + type;
        else if (same->second != digest)
            all += " other " + type;
    for (auto& [type, digest] : now)
        if (!before.contains(type))
            all += " new " + type;
    return all;
}

}

Session::Session(const Plan& plan, Notes& notes) : plan_(plan), notes_(notes)
{
    vz::Clock::get().setDeviceTime(plan.start);
    // The callback holds a pointer to this session and is set before run() makes the server, so
    // errors during the start are noted as well.
    vz::onLog([this](auto tag, auto line) {
        bool isPlan = line.starts_with("activity "); // of the operators, naming what an update has taken
        if (tag == "error" && !isPlan)
            complain(std::string(line));
    });
}

void Session::complain(const std::string& what)
{
    if (std::ranges::find(notes_.faults, what) == notes_.faults.end())
        notes_.faults.push_back(what);
}

void Session::step()
{
    double before = worked();
    server_->step();
    double time = worked() - before;
    notes_.last.working += time;
    notes_.longest = std::max(notes_.longest, time);
    lookAfterCopy();
}

/// Whoever plays over midnight is paid for the old day at once.
void Session::pass(double seconds)
{
    int64_t now = server_->now();
    // Rounding matters here: the 3 seconds of a visit can cross midnight, but the .1 seconds of
    // settle() become 0. So pass() calls settle() at midnight, and the passes within it don't call
    // it again.
    bool isMidnight = vz::startOfDay(now + std::llround(seconds)) != vz::startOfDay(now);
    if (isMidnight && settled_)
        remember(notes_.lives[settled_->name], *settled_->role);
    vz::Clock::get().step(seconds);
    step();
    if (isMidnight && settled_)
        settle(*settled_);
}

void Session::run()
{
    double before = worked();
    server_ = std::make_unique<server::Server>(
        server::Server::Options{.save = plan_.save, .isDevelopment = true, .seed = plan_.seed});
    // Replaces all costs of the session before; step() then adds to a working time of 0.
    notes_.last = {.starts = 1, .starting = worked() - before};
    notes_.longest = 0;
    lookAfterCopy();
    compare();
    if (!plan_.newZone.empty())
        server::changeTimeZone(*server_, plan_.newZone);
    double end = vz::Clock::get().now() + static_cast<double>(plan_.seconds);
    for (auto& name : plan_.visitors)
        visit(name);
    constexpr double BREATH = 10;
    while (vz::Clock::get().now() < end)
        pass(BREATH);
    noteAll();
    // After release() the pointer is null, so the reset() below destroys the server only if it
    // wasn't killed.
    if (plan_.isKilled)
        (void)server_.release(); // it ends with its process, as it stands
    server_.reset();
}

/// Whatever was confirmed is there when the server is back.
void Session::compare()
{
    auto tell = [&](const std::string& whose, const Digests& before, const server::State& state) {
        // Empty digests mean that nothing was noted yet, so a first start yields no complaint.
        if (auto what = differences(before, digestsOf(state)); !before.empty() && !what.empty())
            complain(fmt::format("after the start {} has{}", whose, what));
    };
    tell("the server", notes_.world, server_->state);
    for (auto& [name, life] : notes_.lives)
        if (auto player = server_->playerOf(name))
            tell(name, life.state, player->state);
        else if (life.id)
            complain(fmt::format("{} is forgotten", name));
}

void Session::visit(const std::string& name)
{
    constexpr double PACE = 3; // seconds for one thing
    Visitor::World world{*server_, [this] { step(); }, [this](auto& what) { complain(what); }, notes_};
    Visitor visitor(world, name, plan_.seed ^ std::hash<std::string>()(name));
    // Copied before anything happens: an id of 0 marks a newcomer, and the losses are judged by
    // this state even if the notes change while he settles.
    Life before = notes_.lives[name];
    visitor.signIn();
    if (!visitor.role)
        return;
    if (!before.id)
        welcome(visitor);
    settle(visitor);
    if (before.id)
        for (auto& loss : losses(before, *visitor.role))
            complain(fmt::format("{} {}", name, loss));
    // Not set before he has settled, so a copy noticed during the wait doesn't update his life
    // with a day still unchecked. It is cleared below because the visitor lives only as long as
    // this call.
    settled_ = &visitor;
    earn(*visitor.role);
    for (int64_t i = 0; i < plan_.acts; i++) {
        pass(PACE);
        visitor.act();
    }
    settled_ = nullptr;
    remember(notes_.lives[name], *visitor.role);
    if (plan_.isClockAhead) // what counts for such a day ends with it
        notes_.lives[name].standings.clear();
}

/// The others catch up with what they have done meanwhile; then his day begins, and he gets what he has earned.
void Session::settle(Visitor& visitor)
{
    auto isYesterday = [&] { return vz::startOfDay(server_->now()) != server_->state.get<save::World>().day(); };
    constexpr int PATIENCE = 1000;
    constexpr double SOON = .1;
    // Gives the server up to 100 seconds by the clock, in small steps, to reach the new day. The
    // condition is tested again afterwards because the loop also ends when the tries run out.
    for (int i = 0; i < PATIENCE && isYesterday(); i++)
        pass(SOON);
    if (isYesterday())
        complain("the day doesn't begin");
    visitor.ask(msg::QueryMyselfReq());
    for (auto& fault : prizeFaults(notes_.lives[visitor.name], *visitor.role, notes_.letters))
        complain(fmt::format("{} {}", visitor.name, fault));
}

/// What takes others or a steady hand to earn: points of the modes that pay by places.
void Session::earn(server::Player& player)
{
    server_->change(player, [&] {
        auto& miner = player.state.change<save::Miner>();
        auto& fighter = player.state.change<save::HalvaneFighter>();
        auto& ladder = player.state.change<save::Ladder>();
        auto& today = *player.state.change<save::Explorer>().mutable_today();
        // Added to what he already has, so a score of 500 becomes 1000.
        miner.set_score(miner.score() + 500);
        fighter.set_score(fighter.score() + 50);
        ladder.set_points(ladder.points() + 20);
        ladder.set_wins_today(ladder.wins_today() + 1);
        today.set_points(today.points() + 100);
        today.set_damage(today.damage() + 10000);
        return 0;
    });
}

/// Some begin as who has played for long.
void Session::welcome(Visitor& visitor)
{
    struct Start
    {
        const char* name;
        int64_t level, vip, items;
    };
    constexpr Start STARTS[] = {
        {"anna", 45, 0, 500}, {"ben", 60, 8, 5000}, {"carl", 36, 0, 50}, {"dora", 20, 0, 0}, {"emil", 1, 0, 0}};
    // Someone not in the table gets none of these commands and begins as the server made him.
    for (auto& start : STARTS) {
        if (visitor.name != start.name)
            continue;
        msg::DevChangeLevelReq level;
        level.set_level(start.level);
        msg::DevChangeVipReq vip;
        vip.set_vip(start.vip);
        msg::DevGetAllItemReq items;
        items.set_amount(start.items);
        for (const Message* command :
             std::initializer_list<const Message*>{&level, &vip, &items, &msg::DevGetAllHeroReq::default_instance(),
                                                   &msg::DevGetAllStageReq::default_instance()})
            visitor.ask(*command);
    }
}

void Session::noteAll()
{
    for (auto& [name, life] : notes_.lives)
        if (auto player = server_->playerOf(name))
            life.state = digestsOf(player->state);
    notes_.world = digestsOf(server_->state);
}

void Session::lookAfterCopy()
{
    struct stat file
    {};
    // If there is no copy yet, copy_ stays as it is. Otherwise it takes the file's inode, and the
    // same inode again means that nothing new was made.
    if (stat((plan_.save + ".copy").c_str(), &file) != 0 || std::exchange(copy_, file.st_ino) == file.st_ino)
        return;
    // Static, so the exception is made once in a process, not once for each session.
    static bool isFirst = true; // it lay there before
    if (std::exchange(isFirst, false) && !notes_.copied.empty())
        return;
    notes_.copied.clear();
    noteAll();
    // noteAll() refreshes only the digests. The rest of a visitor's life is noted when he leaves,
    // so the one still playing must be added before the notes are written.
    if (settled_)
        remember(notes_.lives[settled_->name], *settled_->role);
    notes_.copied = write(notes_);
}

}
