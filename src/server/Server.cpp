#include "server/Server.h"
#include "app/rules/Codec.h"
#include "app/rules/limits.h"
#include "app/rules/numbering.h"
#include "app/rules/protocol.h"
#include "save/runs.pb.h"
#include "save/zone.pb.h"
#include "server/BattlefieldServer.h"
#include "server/Feature.h"
#include "server/attempt.h"
#include "server/changes.h"
#include "server/finds.h"
#include "server/gate.h"
#include "server/growth.h"
#include "server/powerrace.h"
#include "server/rankings.h"
#include "server/replies.h"
#include "server/runs.h"
#include "server/season.h"
#include "server/tournament.h"
#include "vz/Clock.h"
#include "vz/Files.h"
#include "vz/Log.h"
#include "vz/calendar.h"
#include <fmt/format.h>
#include <unordered_map>

namespace server {

constexpr double SAVE_AGAIN = 1; // seconds after a failure
constexpr int MOST_AT_ONCE = 20; // requests in one step

static const Message* replyTo(const Message& request)
{
    auto handler = handlerOf(request);
    auto reply = handler ? handler->reply : replyOf(request);
    return isNumbered() ? answerOf(request, reply) : reply;
}

/// Days and weeks are kept by the midnights that began them. Wherever a world is taken, they go on by the same ones:
/// none ends early or comes twice.
static void keepTimeZone(State& state)
{
    auto here = vz::timeZone(), zone = state.look<save::TimeZone>().name();
    if (zone.empty())
        return state.change<save::TimeZone>().set_name(here);
    if (zone == here)
        return;
    if (vz::setTimeZone(zone))
        vz::logOnce(fmt::format("This world goes by the time of {}, not of {}", zone, here));
    else
        vz::logError("This world goes by the time of {}, which this machine doesn't know", zone);
}

Server::Server(Options options)
    : world(options.save), entrance(options.perAddress), seed(options.seed.value_or(vz::anySeed())), random(seed),
      chance(seed), ladder(*this, options.host), battlefields(std::make_unique<BattlefieldServer>(*this, options.host)),
      options_(std::move(options)), socket_(options_.port, options_.host),
      http_(
          options_.httpPort,
          [this](const vz::HttpServer::Request& request) {
              vz::HttpServer::Answer answer{500};
              attempt(request.path.substr(0, request.path.find('/', 1)), 0, [&] { answer = portal(request); });
              save();
              return isBehind_ && request.path.starts_with("/issue") ? vz::HttpServer::Answer{503} : answer;
          },
          options_.host)
{
    state.read(world.read(state.owner));
    keepTimeZone(state);
    findTime();
    if (opened() == 0) {
        auto& fresh = state.change<save::World>();
        fresh.set_opened(vz::startOfDay(now()));
        fresh.set_day(fresh.opened());
    }
    beginRun(state, clock());
    // An older world didn't keep what players are ranked by.
    if (world.ask("SELECT 1 FROM measure LIMIT 1").empty())
        for (int64_t id : world.ask("SELECT id FROM player"))
            for (auto& measured : measuresOf(*player(id)))
                world.write(id, measured);
}

Server::~Server()
{
    goOnRunning(state, clock());
    save();
}

double Server::forEachInTurn(const std::vector<std::shared_ptr<Player>>& players,
                             const std::function<void(Player&)>& call)
{
    constexpr double APART = .02; // seconds
    double wait = 0;
    for (auto& player : players) {
        later(wait, [player, call] { call(*player); });
        wait += APART;
    }
    return wait;
}

/// What grows by itself.
void Server::growAll()
{
    forEachInTurn(present(), [this](Player& player) { refresh(player); });
}

/// What happens by itself, step after step. After an error of ours it rests for a while: what fails now would fail
/// again at once, and nobody else waits for it.
void Server::tend(std::string_view what, const std::function<void()>& work)
{
    constexpr double REST = 60; // seconds
    double now = vz::Clock::get().now();
    auto rests = resting_.find(what);
    if (rests != resting_.end() && now < rests->second)
        return;
    if (survive(what, 0, [&] { work(); }))
        resting_[std::string(what)] = now + REST;
}

/// Every fight shows its players some of the dice that also decide the draws. Whoever has seen enough of them could
/// work out all that follow, and draw only when he wins.
void Server::takeNewDice()
{
    if (options_.seed)
        return;
    random.seed(vz::anySeed());
    chance.seed(vz::anySeed());
}

void Server::step()
{
    takeNewDice();
    findTime();
    bool isThere = true; // where its clock stands; also after an error of ours
    tend("the day", [&] { isThere = catchUp(); });
    http_.step();
    acceptLinks();
    if (isThere)
        act();
    save();
    if (isBehind_)
        return;
    answerLinks();
    letRest();
}

/// What has happened while the server was off, a part in each step. Until then nobody does anything: who had come from
/// the evening into the morning would be back in the night when one of the others meets him there, and earn it twice.
bool Server::catchUp()
{
    size_t most = std::exchange(isInHurry_, false) ? SIZE_MAX : Residents::AT_ONCE;
    return (vz::startOfDay(now()) == state.look<save::World>().day() || beginDay(most)) && residents.step(most);
}

void Server::act()
{
    tend("the tournament", [this] { stepTournament(*this); });
    if (!isBehind_)
        hearLinks();
    tend("the ladder", [this] { ladder.step(); });
    tend("the battlefields", [this] { battlefields->step(); });
    tend("the rooms", [this] { rooms.step(); });
    if (vz::Clock::get().now() >= minute_ + 60) {
        minute_ = vz::Clock::get().now();
        goOnRunning(state, clock());
        growAll();
    }
    while (!due_.empty() && due_.begin()->first <= vz::Clock::get().now()) {
        auto due = due_.extract(due_.begin());
        attempt("what was due", 0, [&] { due.mapped()(); });
    }
}

void Server::acceptLinks()
{
    constexpr int MOST = 100; // the others wait at the door
    for (int i = 0; i < MOST; i++) {
        auto link = entrance.accept(socket_, Entrance::To::Game);
        if (!link)
            return;
        if (!refusesLinks_)
            links_.push_back(link);
    }
}

/// One request of each in turn. When many come at once the rest waits for the next step, which begins with somebody
/// else: neither a flood nor midnight keeps the others waiting.
void Server::hearLinks()
{
    auto links = links_;
    for (auto& link : links) {
        link->delay(delay_);
        link->hear();
    }
    auto turn = static_cast<size_t>(vz::Clock::get().now() * 1000);
    size_t silent = 0;
    for (int done = 0; done < MOST_AT_ONCE && silent < links.size(); turn++) {
        auto& link = links[turn % links.size()];
        auto packet = link->receive();
        silent = packet ? 0 : silent + 1;
        done += packet.has_value();
        if (!packet)
            continue;
        auto answer = [&] {
            if (wasAnswered(*link, *packet))
                return;
            if (isFair(*packet->body) && tame(*packet->body))
                receive(*link, *packet->body);
            else if (auto reply = replyTo(*packet->body))
                link->send(*reply, proto::NOT_FOUND);
        };
        if (attempt(packet->body->GetDescriptor()->name(), link->player ? link->player->state.owner : 0, answer))
            link->cut(); // he signs in again
    }
}

void Server::answerLinks()
{
    for (auto& link : links_)
        link->speak();
    std::erase_if(links_, [](auto& link) { return link->isOver(); });
}

void Server::cut()
{
    for (auto& link : links_)
        link->cut();
}

// --- time

int64_t Server::clock() const
{
    return vz::Clock::get().deviceTime() + lost_;
}

int64_t Server::now() const
{
    return clock() + ahead_;
}

/// A machine whose battery is empty wakes in 1970, and knows the time some minutes later. Until then its world goes on
/// from when it was last seen: else each day and week that is under way would end there, and again afterwards.
void Server::findTime()
{
    constexpr int64_t EARLIEST = 1735689600; // 2025, before there was the game
    int64_t time = vz::Clock::get().deviceTime();
    if (time >= EARLIEST)
        lost_ = 0;
    else if (!lost_)
        lost_ = std::max<int64_t>(0, state.look<save::Runs>().seen() - time);
}

/// Whoever puts the clock forward wants the new day, and doesn't wait for what residents have done meanwhile.
void Server::setTime(int64_t seconds)
{
    ahead_ += seconds - now();
    isInHurry_ = true;
}

/// Also when the clock has been put back since.
int64_t Server::openDays() const
{
    return std::max<int64_t>(1, vz::daysBetween(opened(), now()) + 1);
}

bool Server::beginDay(size_t most)
{
    int64_t last = state.look<save::World>().day();
    if (last < now()) {
        if (!residents.live(dayAfter(last, 1) - 1, most))
            return false;
        noteRankings(*this, last);
        endPowerRace(*this);
    } else if (last > now() + vz::DAY && opened() <= now()) {
        clockIsRight(*this); // unless this one is wrong, which shows a time before the world's first day
    } else {
        noteRankings(*this, last); // some begin the earlier day now, and are no longer found in this one
    }
    state.change<save::World>().set_day(vz::startOfDay(now()));
    // Everybody else begins it when he is next needed.
    double all = forEachInTurn(present(), [this](Player& player) { beginDay(player); });
    if (last == dayAfter(now(), -1)) // else nobody could come
        later(all, [this] { forgetStrangers(0); });
    return true;
}

/// Who never came beyond the first stage, paid nothing and has stayed away for a week.
static bool isStranger(Player& player)
{
    constexpr int WEEK = 7;
    auto& stages = player.state.look<msg::QueryMyselfStageRes>().stages();
    bool isBeyond = std::ranges::count_if(stages, [](auto& stage) { return stage.star() > 0; }) > 1;
    return !isBeyond && player.info().vip_xp() == 0 && player.link.expired() &&
           player.day() <= dayAfter(player.server.now(), -WEEK);
}

/// Until he is next needed.
void Server::putAway(const Player& player)
{
    players_.erase(player.account);
    numbers_.erase(player.state.owner);
}

/// The memory holds those who play, not all who ever did. Some are asked in each step, going round.
void Server::letRest()
{
    constexpr int AT_ONCE = 5;
    for (int i = 0; i < AT_ONCE && !players_.empty(); i++) {
        auto next = players_.upper_bound(rested_);
        if (next == players_.end())
            next = players_.begin();
        rested_ = next->first;
        next->second->state.rest();
    }
}

void Server::forget(const Player& player)
{
    std::erase(toSave, &player.state);
    world.forget(player.state.owner);
    putAway(player);
}

/// Strangers are forgotten, a few at a time, so that nobody fills the server with them. Numbers are never given again.
void Server::forgetStrangers(int64_t after)
{
    constexpr double APART = .05; // seconds
    auto newcomers = world.ask("SELECT id FROM player WHERE level = 1 AND id > ? ORDER BY id LIMIT 10", {after});
    for (int64_t id : newcomers) {
        bool isNeeded = numbers_.contains(id);
        auto who = player(id);
        if (isStranger(*who))
            forget(*who);
        else if (!isNeeded)
            putAway(*who);
    }
    if (!newcomers.empty())
        later(APART, [this, last = newcomers.back()] { forgetStrangers(last); });
}

void Server::beginDay(Player& player)
{
    int64_t today = vz::startOfDay(now());
    bool isOver = !player.day() || state.look<save::World>().day() >= today; // the last one, with its ranks
    // One that is farther off was a wrong clock's.
    bool hasBegun = player.day() && player.day() >= today && player.day() < today + 2 * vz::DAY;
    if (Residents::isOne(player) || player.isWaking || hasBegun || !isOver)
        return;
    Undo::Pause stays; // whatever comes of the request that needs him
    bool isFirst = !player.day();
    player.isWaking = true;
    reached(Moment::NewDay, player);
    player.state.change<save::Day>().set_midnight(today);
    player.isWaking = false;
    reached(Moment::Changed, player);
    // The client asks for everything anew; one that isn't there does so when it is back.
    if (!player.link.expired())
        player.tell(msg::MyselfZeroNotify());
    else if (!isFirst)
        player.tellNews(std::make_unique<msg::MyselfZeroNotify>());
}

// --- requests

void Server::receive(Link& link, const Message& message)
{
    if (auto query = dynamic_cast<const msg::QuerySrvInfoReq*>(&message)) {
        msg::QuerySrvInfoRes info;
        info.set_addr(socket_.address());
        info.set_district(options_.district);
        return link.send(info, query->server_id() == options_.id ? 0 : proto::SERVER_UNKNOWN);
    }
    if (auto login = dynamic_cast<const msg::LoginReq*>(&message))
        return signIn(link, login->login_info(), message);
    if (auto login = dynamic_cast<const msg::GameplayReq*>(&message))
        return signIn(link, login->login_info(), message);
    if (!link.player) {
        vz::logOnce(fmt::format("{} from somebody who hasn't signed in", message.GetDescriptor()->name()));
        return link.close();
    }
    answer(link, message);
}

void Server::answer(Link& link, const Message& request)
{
    auto player = link.player;
    auto handler = handlerOf(request);
    if (!handler)
        vz::logOnce(fmt::format("the server doesn't know {}", request.GetDescriptor()->name()));
    const Message* type = replyTo(request);
    std::unique_ptr<Message> reply(type ? type->New() : nullptr);

    int status = std::exchange(refusal_, 0);
    if (status == 0 && handler)
        status = refusalOf(*player, request, *handler);
    if (status == 0 && handler)
        status = change(*player, [&] {
            return attempt(request.GetDescriptor()->name(), player->state.owner, [&] {
                int refusal = handler->call(*player, request, reply.get());
                if (!refusal && reply)
                    keepReply(*player, *reply);
                return refusal;
            });
        });
    else if (status == 0 && !onlyLooks(request)) // what nobody here keeps is empty, a fair answer to a question
        status = proto::NOT_HERE;
    if (reply)
        link.send(*reply, status);
    else if (handler && status)
        link.send(request, status);
}

int Server::change(Player& player, const std::function<int()>& work)
{
    constexpr size_t MOST_KEPT = 4 << 20; // bytes of one player
    // Not afterwards: whoever writes to him is refused before he has done anything.
    if (player.state.size() > MOST_KEPT) {
        vz::logOnce(fmt::format("{} has more than can be kept", player.info().id()));
        return proto::LIMIT_REACHED;
    }
    beginDay(player);
    Undo undo;
    if (int refusal = work()) {
        undo.takeBack();
        return refusal;
    }
    if (!undo.isEmpty())
        tellChanges(player, undo);
    return 0;
}

void Server::refresh(Player& player)
{
    Undo undo;
    tellChanges(player, undo);
}

void Server::tellChanges(Player& player, const Undo& work)
{
    if (Residents::isOne(player)) // nobody looks at his client, and he is kept with the others
        return;
    // Time brings him what it does by the clock: he may have come farther than the moment in which others met him.
    if (isBack_ && !player.link.expired()) {
        later(0, [this, id = player.info().id()] {
            if (auto who = this->player(id))
                refresh(*who);
        });
    } else if (!isBack_) {
        grow(player);
        reached(Moment::Changed, player);
    }
    for (auto& news : changes(work, player.state))
        player.tellNews(std::move(news));
}

void Server::during(int64_t moment, uint64_t seed, const std::function<void()>& work)
{
    struct Present // which comes back, whatever happens
    {
        Server& server;
        int64_t ahead = server.ahead_;
        bool isBack = server.isBack_;
        vz::Random random = server.random, chance = server.chance;
        ~Present()
        {
            server.ahead_ = ahead;
            server.isBack_ = isBack;
            server.random = random;
            server.chance = chance;
        }
    } present{*this};
    isBack_ |= moment < now();
    ahead_ += moment - now();
    random = vz::Random(seed);
    chance = vz::Random(~seed);
    work();
}

void Server::kick(int reason)
{
    msg::DisconnectNotify notice;
    notice.set_reason(reason);
    for (auto& link : links_)
        if (link->player) {
            link->send(notice);
            link->close();
        }
}

// --- players

std::shared_ptr<Player> Server::player(int64_t id)
{
    if (Residents::isOne(id))
        return residents.find(id);
    if (auto known = numbers_.find(id); known != numbers_.end())
        return known->second;
    auto account = world.find("id", id);
    return account ? read(*account) : nullptr;
}

std::shared_ptr<Player> Server::playerOf(const std::string& account)
{
    if (auto known = players_.find(account); known != players_.end())
        return known->second;
    auto found = world.find("account", account);
    return found ? read(*found) : nullptr;
}

std::shared_ptr<Player> Server::read(const WorldFile::Account& account)
{
    auto player = std::make_shared<Player>(*this, account.name);
    player->token = account.token;
    player->state.owner = account.id;
    player->state.read(world.read(account.id));
    numbers_[account.id] = player;
    return players_[account.name] = player;
}

std::vector<std::shared_ptr<Player>> Server::present() const
{
    std::vector<std::shared_ptr<Player>> players;
    for (auto& link : links_)
        if (link->player)
            players.push_back(link->player);
    return players;
}

const std::map<std::string, std::shared_ptr<Player>>& Server::players()
{
    if (!std::exchange(areAllHere_, true))
        for (int64_t id : world.ask("SELECT id FROM player"))
            player(id);
    return players_;
}

void Server::later(double seconds, std::function<void()> call)
{
    auto due = due_.emplace(vz::Clock::get().now() + seconds, std::move(call));
    Undo::note([this, due] { due_.erase(due); });
}

int64_t Server::newId()
{
    auto& last = state.change<save::World>();
    last.set_last_id(last.last_id() + 1);
    if (Residents::isOne(last.last_id())) // theirs are taken
        last.set_last_id(Residents::FIRST_ID + Residents::COUNT);
    return last.last_id();
}

// --- what is kept

static std::string bytesOf(const Message& message)
{
    return message.SerializePartialAsString();
}

/// Those that have changed. Until the day that has passed is noted, everybody stands where he stood in it.
void Server::saveMeasures(int64_t id)
{
    if (vz::startOfDay(now()) != state.look<save::World>().day())
        return;
    auto who = player(id);
    auto measured = measuresOf(*who);
    who->measured.resize(measured.size());
    for (size_t i = 0; i < measured.size(); i++)
        if (std::exchange(who->measured[i], measured[i]) != measured[i])
            world.write(id, measured[i]);
}

void Server::save()
{
    for (auto* changed : std::exchange(toSave, {})) {
        bool isResident = Residents::isOne(changed->owner);
        for (auto& news : changed->news(isResident ? Residents::bytesOf : bytesOf))
            world.write(changed->owner, news.type(), std::move(*news.mutable_value()));
        if (!changed->owner || isResident)
            continue;
        world.write(changed->look<msg::QueryMyselfRes>());
        attempt("measures", changed->owner, [&] { saveMeasures(changed->owner); });
    }
    double now = vz::Clock::get().now();
    if (isBehind_ && now < triedToSave_ + SAVE_AGAIN)
        return;
    triedToSave_ = now;
    isBehind_ = !world.save();
    world.copy();
}

}
