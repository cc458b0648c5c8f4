#include "server/Server.h"
#include "app/rules/Codec.h"
#include "app/rules/limits.h"
#include "app/rules/numbering.h"
#include "app/rules/protocol.h"
#include "save/runs.pb.h"
#include "server/BattlefieldServer.h"
#include "server/Feature.h"
#include "server/access.h"
#include "server/attempt.h"
#include "server/changes.h"
#include "server/days.h"
#include "server/growth.h"
#include "server/powerrace.h"
#include "server/rankings.h"
#include "server/replies.h"
#include "server/runs.h"
#include "server/timezone.h"
#include "server/tournament.h"
#include "vz/Clock.h"
#include "vz/Files.h"
#include "vz/Log.h"
#include "vz/calendar.h"
#include <fmt/format.h>
#include <unordered_map>

namespace server {

constexpr double SAVE_AGAIN = 1;   // seconds after a failure
constexpr size_t MAX_AT_ONCE = 20; // requests in one step

/// An empty reply to the request that is being handled; null when it gets none.
static const Message* emptyReplyTo(const Message& request)
{
    auto handler = handlerOf(request);
    auto reply = handler ? handler->reply : replyNamedLike(request);
    // Clients number each request that changes something, and repeat it until there is a reply. So it always gets one.
    return isRequestNumbered() ? replyOrEcho(request, reply) : reply;
}

Server::Server(Options options)
    : world(options.save), acceptor(options.perAddress), seed(options.seed.value_or(vz::randomSeed())), random(seed),
      botRandom(seed), ladder(*this, options.host),
      battlefields(std::make_unique<BattlefieldServer>(*this, options.host)), options_(std::move(options)),
      socket_(options_.port, options_.host),
      http_(
          options_.httpPort, [this](auto& request) { return answerHttp(request); }, options_.host)
{
    state.read(world.read(state.owner));
    keepTimeZone(state);
    correctClock();
    if (opened() == 0) {
        auto& fresh = state.change<save::World>();
        fresh.set_opened(vz::startOfDay(now()));
        fresh.set_day(fresh.opened());
    }
    // The world remembers its starts, so that clients that reconnect know whether it still has all their data. It notes
    // them in the machine's time, because a time set by `setTime` only holds until the server ends.
    beginRun(state, machineTime());
    addMissingMeasures();
}

/// In older worlds the table of the values by which players are ranked is still empty.
void Server::addMissingMeasures()
{
    bool isFilled = !world.query("SELECT 1 FROM measure LIMIT 1").empty();
    if (isFilled)
        return;
    for (int64_t id : world.query("SELECT id FROM player"))
        for (auto& measured : measuresOf(*player(id)))
            world.write(id, measured);
}

vz::HttpServer::Response Server::answerHttp(const vz::HttpServer::Request& request)
{
    vz::HttpServer::Response answer{500};                             // stays if `portal` fails
    auto service = request.path.substr(0, request.path.find('/', 1)); // for the log, without what follows
    attempt(service, NO_PLAYER, [&] { answer = portal(request); });
    save();
    // Whoever writes on the feedback board must know when that couldn't be saved.
    bool isPostLost = hasSaveFailed_ && request.path.starts_with("/issue");
    return isPostLost ? vz::HttpServer::Response{503} : answer;
}

Server::~Server()
{
    endRun(state);
    save();
}

double Server::forEachInTurn(const std::vector<std::shared_ptr<Player>>& players,
                             const std::function<void(Player&)>& call)
{
    constexpr double INTERVAL = .02; // seconds
    double wait = 0;
    for (auto& player : players) {
        later(wait, [player, call] { call(*player); });
        wait += INTERVAL;
    }
    return wait;
}

/// Updates what changes with time alone, such as energy.
void Server::refreshOnline()
{
    forEachInTurn(onlinePlayers(), [this](Player& player) { refresh(player); });
}

/// Runs a part of a step that doesn't answer requests. After an error that part pauses for a while, since it would fail
/// again at once; everything else goes on. Unlike with `attempt`, what it did before the error stays, because that may
/// concern other players.
void Server::runPart(std::string_view what, const std::function<void()>& work)
{
    constexpr double PAUSE = 60; // seconds
    double now = vz::Clock::get().now();
    auto paused = pausedUntil_.find(what);
    if (paused != pausedUntil_.end() && now < paused->second)
        return;
    bool hasFailed = catchErrors(what, NO_PLAYER, work) != proto::OK;
    if (hasFailed)
        pausedUntil_[std::string(what)] = now + PAUSE;
}

/// New random numbers for each step. Players see some of them in their fights, and could otherwise compute the next
/// ones and draw only when they would win.
void Server::reseedRandom()
{
    if (options_.seed)
        return;
    random.seed(vz::randomSeed());
    botRandom.seed(vz::randomSeed());
}

void Server::step()
{
    reseedRandom();
    correctClock();
    bool isCaughtUp = true; // stays true after an error in `catchUp`, which shouldn't stop the game
    runPart("the day", [&] { isCaughtUp = catchUp(); });
    http_.step();
    acceptConnections();
    if (isCaughtUp)
        runGame();
    save();
    if (hasSaveFailed_)
        return; // nobody may hear of what could still get lost
    flushConnections();
    unloadIdle();
}

/// Makes up for the time while the server was off, a part in each step. Requests wait until that is done: a bot that
/// still acts on a past day could reset players who have begun the new day, and they would get its prizes twice.
bool Server::catchUp()
{
    size_t most = std::exchange(catchesUpAtOnce_, false) ? SIZE_MAX : Bots::AT_ONCE;
    if (isDayOver() && !beginServerDay(most))
        return false;
    return bots.step(most);
}

bool Server::isDayOver() const
{
    return vz::startOfDay(now()) != state.get<save::World>().day();
}

void Server::runGame()
{
    runPart("the tournament", [this] { stepTournament(*this); });
    if (!hasSaveFailed_) // else they wait until everything can be saved again
        handleRequests();
    runPart("the ladder", [this] { ladder.step(); });
    runPart("the battlefields", [this] { battlefields->step(); });
    runPart("the rooms", [this] { rooms.step(); });
    if (vz::Clock::get().now() >= minuteBegan_ + 60) {
        minuteBegan_ = vz::Clock::get().now();
        recordAlive(state, machineTime());
        refreshOnline();
    }
    while (!delayedCalls_.empty() && delayedCalls_.begin()->first <= vz::Clock::get().now()) {
        auto due = delayedCalls_.extract(delayedCalls_.begin());
        attempt("what was due", NO_PLAYER, [&] { due.mapped()(); });
    }
}

void Server::acceptConnections()
{
    constexpr int MAXIMUM = 100; // the others wait for the next step
    for (int i = 0; i < MAXIMUM; i++) {
        auto connection = acceptor.accept(socket_, ConnectionAcceptor::Purpose::Game);
        if (!connection)
            return;
        if (!refusesConnections_)
            connections_.push_back(connection);
    }
}

/// Handles one request of each connection in turn. When there are too many, the rest waits for the next step, which
/// goes on with the next connection. So nobody is kept waiting by a flood of requests, or by everybody's at midnight.
void Server::handleRequests()
{
    auto connections = connections_;
    for (auto& connection : connections) {
        connection->simulateDelay(simulatedDelay_);
        connection->readSocket();
    }
    constexpr size_t BYTES_PER_REQUEST = 1000; // longer ones count as several, because reading them takes as long
    size_t silent = 0;                         // connections in a row without a request
    for (size_t done = 0; done < MAX_AT_ONCE && silent < connections.size(); turn_++) {
        auto& connection = connections[turn_ % connections.size()];
        size_t before = connection->received;
        auto packet = connection->receive();
        silent = packet ? 0 : silent + 1;
        done += packet.has_value() + (connection->received - before) / BYTES_PER_REQUEST;
        if (!packet)
            continue;
        int64_t who = connection->player ? connection->player->state.owner : NO_PLAYER;
        bool hasFailed = attempt(packet->name(), who, [&] { handlePacket(*connection, *packet); }) != proto::OK;
        if (hasFailed)
            connection->cut(); // the client signs in again
    }
}

void Server::handlePacket(Connection& connection, const Packet& packet)
{
    noteRequestNumber(connection, packet);
    bool wasHandledBefore = resendReply(connection, packet); // the client repeats a request whose reply got lost
    if (wasHandledBefore)
        return;
    if (isPlausible(*packet.body))
        return receive(connection, *packet.body);
    if (auto reply = emptyReplyTo(*packet.body))
        connection.send(*reply, proto::NOT_FOUND);
}

void Server::flushConnections()
{
    for (auto& connection : connections_)
        connection->writeSocket();
    std::erase_if(connections_, [](auto& connection) { return connection->isOver(); });
}

/// Breaks all connections without a goodbye, as a failing network does. The clients then sign in again.
void Server::cut()
{
    for (auto& connection : connections_)
        connection->cut();
}

// --- time

int64_t Server::machineTime() const
{
    return vz::Clock::get().deviceTime() + clockBehind_;
}

int64_t Server::now() const
{
    return machineTime() + clockAhead_;
}

/// A machine whose clock has no battery starts in 1970, and gets the right time some minutes later. Until then the
/// server goes on from the time at which it last ran. Otherwise each day and week would end then, and once more with
/// the right time.
void Server::correctClock()
{
    constexpr int64_t EARLIEST = 1735689600; // 2025-01-01, before the game existed
    int64_t time = vz::Clock::get().deviceTime();
    if (time >= EARLIEST)
        clockBehind_ = 0;
    else if (!clockBehind_)
        clockBehind_ = std::max<int64_t>(0, state.get<save::Runs>().seen() - time);
}

/// Whoever sets the clock wants to see that time at once, so the bots catch up in a single step.
void Server::setTime(int64_t seconds)
{
    clockAhead_ += seconds - now();
    catchesUpAtOnce_ = true;
}

int64_t Server::openDays() const
{
    // The clock may have been set back to before the opening.
    return std::max<int64_t>(1, vz::daysBetween(opened(), now()) + 1);
}

/// Ends a day that now lies in the future, because the clock went back. If the clock was ahead by days, that day never
/// was. If it only went back by some hours, or is wrong now, the day was real: its rankings are saved.
static void endFutureDay(Server& server, int64_t day)
{
    bool isClockRight = server.now() >= server.opened();
    bool neverWas = isClockRight && day > server.now() + vz::DAY;
    if (neverWas)
        notifyClockCorrected(server); // features correct what they have planned by the wrong clock
    else
        saveRankings(server, day); // now, because players drop out of them when they begin an earlier day
}

/// Ends the day that began at the midnight `day`. False while bots still have to make up for it: they take at most so
/// many turns at a time.
static bool endServerDay(Server& server, int64_t day, size_t most)
{
    bool isPast = day < server.now();
    if (!isPast) {
        endFutureDay(server, day);
        return true;
    }
    if (!server.bots.catchUp(dayAfter(day, 1) - 1, most))
        return false;
    saveRankings(server, day);
    savePowerRaceIfOver(server);
    return true;
}

/// Ends the server's last day and begins the present one. False while bots still have to make up for the last day.
bool Server::beginServerDay(size_t most)
{
    int64_t last = state.get<save::World>().day();
    if (!endServerDay(*this, last, most))
        return false;
    state.change<save::World>().set_day(vz::startOfDay(now()));
    // Players who are online begin the day now, and all others when they are next needed.
    double secondsForAll = forEachInTurn(onlinePlayers(), [this](Player& player) { beginDay(player); });
    // After days on which the server was off, nobody is deleted for having stayed away.
    constexpr int64_t FROM_THE_FIRST = 0;
    bool wasOnYesterday = last == dayAfter(now(), -1);
    if (wasOnYesterday)
        later(secondsForAll, [this] { deleteAbandoned(FROM_THE_FIRST); });
    return true;
}

/// Whether somebody never got beyond the first stage, paid nothing, and has stayed away for a week.
static bool isAbandoned(Player& player)
{
    constexpr int WEEK = 7;
    auto& stages = player.state.get<msg::QueryMyselfStageRes>().stages();
    bool hasWonStages = std::ranges::count_if(stages, [](auto& stage) { return stage.star() > 0; }) > 1;
    return !hasWonStages && player.info().vip_xp() == 0 && player.connection.expired() &&
           player.day() < dayAfter(player.server.now(), -WEEK);
}

void Server::unloadPlayer(const Player& player)
{
    players_.erase(player.account);
    playersById_.erase(player.state.owner);
}

/// Unloads the states of players who aren't playing, a few in each step.
void Server::unloadIdle()
{
    constexpr int AT_ONCE = 5;
    for (int i = 0; i < AT_ONCE && !players_.empty(); i++) {
        auto next = players_.upper_bound(lastUnloaded_);
        if (next == players_.end())
            next = players_.begin();
        lastUnloaded_ = next->first;
        next->second->state.unloadIfIdle();
    }
}

void Server::deletePlayer(const Player& player)
{
    std::erase(toSave, &player.state);
    world.forget(player.state.owner);
    unloadPlayer(player);
}

/// Deletes the accounts of strangers, a few at a time, so that nobody can fill the server with them. Their ids aren't
/// given to others.
void Server::deleteAbandoned(int64_t afterId)
{
    constexpr double INTERVAL = .05; // seconds
    auto newAccounts = world.query("SELECT id FROM player WHERE level = 1 AND id > ? ORDER BY id LIMIT 10", {afterId});
    for (int64_t id : newAccounts) {
        bool wasLoaded = playersById_.contains(id);
        auto who = player(id);
        if (isAbandoned(*who))
            deletePlayer(*who);
        else if (!wasLoaded)
            unloadPlayer(*who);
    }
    if (!newAccounts.empty())
        later(INTERVAL, [this, last = newAccounts.back()] { deleteAbandoned(last); });
}

/// Whether the player's saved day is over, and today can begin.
static bool mustBeginDay(const Server& server, Player& player, int64_t today)
{
    bool isNewPlayer = !player.day();
    if (isNewPlayer)
        return true;
    // If the clock went back by some hours, the player may have begun tomorrow already. That counts, or he would get
    // its prizes twice. A later day is from a clock that was wrong, and doesn't count.
    int64_t endOfTomorrow = today + 2 * vz::DAY;
    bool hasBegun = player.day() >= today && player.day() < endOfTomorrow;
    // The new day resets points that the rankings of the last day need, so the server saves those rankings first.
    bool areRankingsSaved = server.state.get<save::World>().day() >= today;
    return !hasBegun && areRankingsSaved;
}

/// Begins the present day for the player, if that hasn't happened yet.
void Server::beginDay(Player& player)
{
    if (isBot(player) || player.isBeginningDay) // a feature that begins its day may call `change`, which leads here
        return;
    int64_t today = vz::startOfDay(now());
    if (!mustBeginDay(*this, player, today))
        return;
    bool isFirst = !player.day();
    Transaction::Pause pause; // the new day stays, even when the request is refused
    player.isBeginningDay = true;
    notifyFeatures(Moment::NewDay, player);
    player.state.change<save::Day>().set_midnight(today);
    player.isBeginningDay = false;
    notifyFeatures(Moment::Changed, player);
    // The client then queries everything again; one that is offline does so when it is back.
    if (!isFirst)
        player.sendNotification(std::make_unique<msg::MyselfZeroNotify>());
}

// --- requests

void Server::receive(Connection& connection, const Message& message)
{
    if (auto query = dynamic_cast<const msg::QuerySrvInfoReq*>(&message)) {
        msg::QuerySrvInfoRes info;
        info.set_addr(socket_.address());
        info.set_district(options_.district);
        return connection.send(info, query->server_id() == options_.id ? 0 : proto::SERVER_UNKNOWN);
    }
    if (auto login = dynamic_cast<const msg::LoginReq*>(&message))
        return signIn(connection, login->login_info(), message);
    if (auto login = dynamic_cast<const msg::GameplayReq*>(&message)) // also creates the account if there is none
        return signIn(connection, login->login_info(), message);
    if (!connection.player) {
        vz::logOnce(fmt::format("{} from somebody who hasn't signed in", message.GetDescriptor()->name()));
        return connection.close();
    }
    answer(connection, message);
}

/// Handles the request in a transaction of its own. Returns 0 or the error code.
static int handle(Player& player, const Message& request, const Handler& handler, Message* reply)
{
    return player.server.change(player, [&] {
        return attempt(request.GetDescriptor()->name(), player.state.owner, [&] {
            int error = handler.call(player, request, reply);
            if (!error && reply)
                keepReply(player, *reply);
            return error;
        });
    });
}

/// The result of a request that this server doesn't know, because the client is newer: a query gets an empty reply,
/// anything else is refused.
static int errorWithoutHandler(const Message& request)
{
    return isReadOnly(request) ? 0 : int{proto::NOT_HERE};
}

void Server::answer(Connection& connection, const Message& request)
{
    auto player = connection.player;
    auto handler = handlerOf(request);
    if (!handler)
        vz::logOnce(fmt::format("the server doesn't know {}", request.GetDescriptor()->name()));
    const Message* empty = emptyReplyTo(request);
    std::unique_ptr<Message> reply(empty ? empty->New() : nullptr);

    int status = std::exchange(refusal_, 0); // tests can have a request refused
    if (status == 0 && handler)
        status = accessError(*player, request, *handler);
    if (status == 0)
        status = handler ? handle(*player, request, *handler, reply.get()) : errorWithoutHandler(request);
    if (reply)
        connection.send(*reply, status);
    else if (handler && status) // no reply belongs to this request, so the client gets the request back with the error
        connection.send(request, status);
}

static void notifyChanges(Player& player, const Transaction& transaction)
{
    if (isBot(player)) // bots have no client
        return;
    for (auto& notification : changes(transaction, player.state))
        player.sendNotification(std::move(notification));
}

int Server::change(Player& player, const std::function<int()>& work)
{
    constexpr size_t MAX_KEPT = 4 << 20; // bytes of one player
    // Checked before the work, so that whoever sends something to this player is refused before paying for it.
    if (player.state.size() > MAX_KEPT) {
        vz::logOnce(fmt::format("{} has more than can be kept", player.info().id()));
        return proto::LIMIT_REACHED;
    }
    beginDay(player);
    Transaction transaction;
    if (int error = work()) {
        transaction.rollBack();
        return error;
    }
    if (!transaction.isEmpty()) {
        updateDependentValues(player);
        notifyChanges(player, transaction);
    }
    return 0;
}

void Server::refresh(Player& player)
{
    Transaction transaction;
    updateDependentValues(player);
    notifyChanges(player, transaction);
}

/// Updates what follows from the player's other values or from the time, such as power, energy and red dots.
void Server::updateDependentValues(Player& player)
{
    if (isBot(player)) // `Bots` does it for them
        return;
    if (!isInPast_) {
        updateStrength(player);
        notifyFeatures(Moment::Changed, player);
    } else if (!player.connection.expired()) {
        // A bot does something to this player as if at a past moment. The player's energy and the like may already be
        // as of a later time, so they are updated afterwards, by the present clock.
        later(0, [this, id = player.info().id()] {
            if (auto who = this->player(id))
                refresh(*who);
        });
    }
}

void Server::runAsOf(int64_t moment, uint64_t seed, const std::function<void()>& work)
{
    struct Present // restored at the end, also after an exception
    {
        Server& server;
        int64_t ahead = server.clockAhead_;
        bool wasInPast = server.isInPast_;
        vz::Random random = server.random, botRandom = server.botRandom;
        ~Present()
        {
            server.clockAhead_ = ahead;
            server.isInPast_ = wasInPast;
            server.random = random;
            server.botRandom = botRandom;
        }
    } present{*this};
    isInPast_ |= moment < now();
    clockAhead_ += moment - now();
    random = vz::Random(seed);
    botRandom = vz::Random(~seed);
    work();
}

void Server::kick(int reason)
{
    msg::DisconnectNotify notice;
    notice.set_reason(reason);
    for (auto& connection : connections_)
        if (connection->player) {
            connection->send(notice);
            connection->close();
        }
}

// --- players

std::shared_ptr<Player> Server::player(int64_t id)
{
    if (isBot(id))
        return bots.find(id);
    if (auto known = playersById_.find(id); known != playersById_.end())
        return known->second;
    auto account = world.find("id", id);
    return account ? loadPlayer(*account) : nullptr;
}

std::shared_ptr<Player> Server::playerOf(const std::string& account)
{
    if (auto known = players_.find(account); known != players_.end())
        return known->second;
    auto found = world.find("account", account);
    return found ? loadPlayer(*found) : nullptr;
}

std::shared_ptr<Player> Server::loadPlayer(const WorldFile::Account& account)
{
    auto player = std::make_shared<Player>(*this, account.name);
    player->token = account.token;
    player->state.owner = account.id;
    player->state.read(world.read(account.id));
    playersById_[account.id] = player;
    return players_[account.name] = player;
}

std::vector<std::shared_ptr<Player>> Server::onlinePlayers() const
{
    std::vector<std::shared_ptr<Player>> players;
    for (auto& connection : connections_)
        if (connection->player)
            players.push_back(connection->player);
    return players;
}

const std::map<std::string, std::shared_ptr<Player>>& Server::players()
{
    if (!std::exchange(areAllLoaded_, true))
        for (int64_t id : world.query("SELECT id FROM player"))
            player(id);
    return players_;
}

void Server::later(double seconds, std::function<void()> call)
{
    auto due = delayedCalls_.emplace(vz::Clock::get().now() + seconds, std::move(call));
    Transaction::onRollback([this, due] { delayedCalls_.erase(due); });
}

int64_t Server::newId()
{
    auto& last = state.change<save::World>();
    last.set_last_id(last.last_id() + 1);
    if (isBot(last.last_id())) // skips the ids of the bots
        last.set_last_id(Bots::FIRST_ID + Bots::COUNT);
    return last.last_id();
}

// --- saving

static std::string bytesOf(const Message& message)
{
    return message.SerializePartialAsString();
}

/// Writes the values by which the player is ranked, if they have changed. Between midnight and the start of the new day
/// it writes nothing, because the rankings of the past day aren't saved yet.
void Server::saveMeasures(int64_t id)
{
    if (isDayOver())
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
        bool belongsToBot = isBot(changed->owner);
        auto serialize = belongsToBot ? Bots::bytesOf : bytesOf; // of bots, only what can't be computed again
        for (auto& message : changed->takeChanges(serialize))
            world.write(changed->owner, message.type(), std::move(*message.mutable_value()));
        bool isWholeServer = changed->owner == 0;
        if (isWholeServer || belongsToBot)
            continue;
        world.write(changed->get<msg::QueryMyselfRes>()); // the columns by which others find the player
        attempt("measures", changed->owner, [&] { saveMeasures(changed->owner); });
    }
    double now = vz::Clock::get().now();
    if (hasSaveFailed_ && now < lastSaveTry_ + SAVE_AGAIN)
        return;
    lastSaveTry_ = now;
    hasSaveFailed_ = !world.save();
    world.copy(); // a little of the next backup, if it is time for one
}

}
