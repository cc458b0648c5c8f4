/*
 * Takes a server through one planned run on a clock that the code moves itself, and checks it
 * against the records of earlier runs. run() starts the server, compares its state with the
 * recorded digests, lets the players play in turn, passes the remaining time and records the state
 * anew. advance() moves the clock and calls step(), which also looks for a new backup copy. While
 * current_ is set, midnight and backups update that player's record too. Faults are collected and
 * don't end the run.
 */
#include "ServerRun.h"
#include "../cpuTime.h"
#include "../message_types.h"
#include "message/dev.pb.h"
#include "prizes.h"
#include "save/explore.pb.h"
#include "save/halvane.pb.h"
#include "save/mine.pb.h"
#include "save/runs.pb.h"
#include "server/stableBytes.h"
#include "server/timezone.h"
#include "vz/Clock.h"
#include "vz/Log.h"
#include <sys/stat.h>
#include <unistd.h>

namespace year {

namespace {

/// Without the list of the server's runs, which changes at each start.
Digests digestsOf(const server::State& state)
{
    google::protobuf::RepeatedPtrField<save::Kept> all;
    state.write(&all);
    Digests digests;
    // A message without content is left out, so it makes no difference whether the server keeps it
    // empty or not at all.
    for (auto& kept : all)
        if (auto bytes = server::stableBytes(*parse(kept));
            !bytes.empty() && kept.type() != save::Runs::descriptor()->full_name())
            digests[kept.type()] = std::hash<std::string>()(bytes);
    return digests;
}

// The first pass finds what is gone or changed, the second what was added. With A and B before,
// and a changed B and a C now, the result is " missing A changed B new C". Equal maps give an
// empty text.
std::string differences(const Digests& before, const Digests& now)
{
    std::string all;
    for (auto& [type, digest] : before)
        if (auto same = now.find(type); same == now.end())
            all += " missing " + type;
        else if (same->second != digest)
            all += " changed " + type;
    for (auto& [type, digest] : now)
        if (!before.contains(type))
            all += " new " + type;
    return all;
}

}

ServerRun::ServerRun(const Plan& plan, Records& records) : plan_(plan), records_(records)
{
    vz::Clock::get().setDeviceTime(plan.start);
    vz::onLog([this](auto tag, auto line) {
        bool isPlan = line.starts_with("activity "); // the operators' plan may name items that an update has removed
        if (tag == "error" && !isPlan)
            addFault(std::string(line));
    });
}

void ServerRun::addFault(const std::string& what)
{
    if (std::ranges::find(records_.faults, what) == records_.faults.end())
        records_.faults.push_back(what);
}

void ServerRun::step()
{
    double before = cpuTime();
    server_->step();
    double time = cpuTime() - before;
    // The time is taken before the backup is recorded, so computing digests doesn't count as the
    // server's work.
    records_.last.working += time;
    records_.longestStep = std::max(records_.longestStep, time);
    recordAtBackup();
}

/// Lets time pass. At midnight the player who is online must receive the prizes of the old day.
void ServerRun::advance(double seconds)
{
    int64_t now = server_->now();
    // Tested before the clock moves, so that the record still gets the state of the old day. At
    // 23:59:58 a step of 3 seconds crosses midnight. The .1 seconds of startDay() round to 0 and
    // never do, so the two methods don't call each other without end.
    bool isMidnight = vz::startOfDay(now + std::llround(seconds)) != vz::startOfDay(now);
    if (isMidnight && current_)
        updateRecord(records_.players[current_->name], *current_->role);
    vz::Clock::get().step(seconds);
    step();
    if (isMidnight && current_)
        startDay(*current_);
}

void ServerRun::run()
{
    double before = cpuTime();
    server_ = std::make_unique<server::Server>(
        server::Server::Options{.save = plan_.save, .isDevelopment = true, .seed = plan_.seed});
    records_.last = {.starts = 1, .starting = cpuTime() - before};
    records_.longestStep = 0;
    recordAtBackup();
    compareWithRecords();
    // Only after the comparison, which would otherwise report whatever the new zone changes in the
    // state.
    if (!plan_.newTimeZone.empty())
        server::changeTimeZone(*server_, plan_.newTimeZone);
    // Set before anyone plays, so playing uses up part of the duration. Two players with 100
    // requests each take about 600 of 3600 seconds, and the loop below passes the rest in steps of
    // 10.
    double end = vz::Clock::get().now() + static_cast<double>(plan_.seconds);
    for (auto& name : plan_.players)
        play(name);
    constexpr double STEP = 10;
    while (vz::Clock::get().now() < end)
        advance(STEP);
    // Needs the living server, so it comes before both ways of ending. The next start is compared
    // with these digests, even after a killed run.
    recordAll();
    if (plan_.isKilled)
        (void)server_.release(); // no destructor, so nothing is saved at the end
    server_.reset();
}

/// Everything that was saved before must be there after the start.
void ServerRun::compareWithRecords()
{
    auto compare = [&](const std::string& whose, const Digests& before, const server::State& state) {
        if (auto what = differences(before, digestsOf(state)); !before.empty() && !what.empty())
            addFault(fmt::format("{} differs after the start:{}", whose, what));
    };
    compare("the server", records_.world, server_->state);
    for (auto& [name, record] : records_.players)
        if (auto player = server_->playerOf(name))
            compare(name, record.state, player->state);
        else if (record.id)
            addFault(fmt::format("{} no longer exists", name));
}

void ServerRun::play(const std::string& name)
{
    constexpr double INTERVAL = 3; // seconds between requests
    RandomPlayer::Context context{*server_, [this] { step(); }, [this](auto& what) { addFault(what); }, records_};
    RandomPlayer player(context, name, plan_.seed ^ std::hash<std::string>()(name));
    // A copy, because a backup during startDay() changes the record before the losses are judged
    // by the old one.
    PlayerRecord before = records_.players[name];
    player.signIn();
    if (!player.role)
        return;
    if (!before.id)
        setUpNewPlayer(player);
    startDay(player);
    if (before.id)
        for (auto& loss : findLosses(before, *player.role))
            addFault(fmt::format("{} {}", name, loss));
    // It points to a local variable, so it must be null again before this method ends.
    current_ = &player;
    addScores(*player.role);
    for (int64_t i = 0; i < plan_.requestsEach; i++) {
        advance(INTERVAL);
        player.sendNext();
    }
    current_ = nullptr;
    updateRecord(records_.players[name], *player.role);
    if (plan_.isClockAhead) // the scores of a day in the future are deleted
        records_.players[name].scores.clear();
}

/// Waits until the server has caught up with the date. Then the player's day begins, and his prizes are checked.
void ServerRun::startDay(RandomPlayer& player)
{
    auto isYesterday = [&] { return vz::startOfDay(server_->now()) != server_->state.get<save::World>().day(); };
    constexpr int MAX_TRIES = 1000;
    constexpr double SOON = .1;
    // At most 1000 steps of .1 seconds: a day that doesn't begin costs 100 seconds and a fault,
    // but doesn't hang the run.
    for (int i = 0; i < MAX_TRIES && isYesterday(); i++)
        advance(SOON);
    if (isYesterday())
        addFault("the new day doesn't begin");
    player.ask(msg::QueryMyselfReq());
    for (auto& fault : findPrizeFaults(records_.players[player.name], *player.role, records_.mailsByTemplate))
        addFault(fmt::format("{} {}", player.name, fault));
}

/// Gives the player scores in rankings, which random requests hardly achieve.
void ServerRun::addScores(server::Player& player)
{
    server_->change(player, [&] {
        auto& miner = player.state.change<save::Miner>();
        auto& fighter = player.state.change<save::HalvaneFighter>();
        auto& ladder = player.state.change<save::Ladder>();
        auto& today = *player.state.change<save::Explorer>().mutable_today();
        miner.set_score(miner.score() + 500);
        fighter.set_score(fighter.score() + 50);
        ladder.set_points(ladder.points() + 20);
        ladder.set_wins_today(ladder.wins_today() + 1);
        ladder.set_is_idle(false);
        today.set_points(today.points() + 100);
        today.set_damage(today.damage() + 10000);
        return 0;
    });
    step(); // saves them: at midnight the rankings take what is in the database
}

/// Gives new players different levels and amounts of items.
void ServerRun::setUpNewPlayer(RandomPlayer& player)
{
    struct Start
    {
        const char* name;
        int64_t level, vip, items;
    };
    constexpr Start STARTS[] = {
        {"anna", 45, 0, 500}, {"ben", 60, 8, 5000}, {"carl", 36, 0, 50}, {"dora", 20, 0, 0}, {"emil", 1, 0, 0}};
    for (auto& start : STARTS) {
        if (player.name != start.name)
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
            player.ask(*command);
    }
}

void ServerRun::recordAll()
{
    // A player whom the server doesn't return keeps his earlier digests, and the next start is
    // compared with those.
    for (auto& [name, record] : records_.players)
        if (auto player = server_->playerOf(name))
            record.state = digestsOf(player->state);
    records_.world = digestsOf(server_->state);
}

void ServerRun::recordAtBackup()
{
    struct stat file
    {};
    // Another inode than at the last look means a new copy. The first copy found always counts as
    // new, because backupInode_ begins at 0.
    if (stat((plan_.save + ".copy").c_str(), &file) != 0 || std::exchange(backupInode_, file.st_ino) == file.st_ino)
        return;
    static bool isFirst = true; // this copy is older than the run
    if (std::exchange(isFirst, false) && !records_.atBackup.empty())
        return;
    // Emptied first, because the records are written whole: otherwise each snapshot would contain
    // the one before and grow with every backup.
    records_.atBackup.clear();
    recordAll();
    if (current_)
        updateRecord(records_.players[current_->name], *current_->role);
    records_.atBackup = write(records_);
}

}
