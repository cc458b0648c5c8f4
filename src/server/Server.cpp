#include "server/Server.h"
#include "app/rules/Codec.h"
#include "app/rules/limits.h"
#include "app/rules/numbering.h"
#include "app/rules/protocol.h"
#include "server/BattlefieldServer.h"
#include "server/Feature.h"
#include "server/changes.h"
#include "server/gate.h"
#include "server/growth.h"
#include "server/rankings.h"
#include "server/replies.h"
#include "server/season.h"
#include "server/tournament.h"
#include "vz/Clock.h"
#include "vz/Date.h"
#include "vz/Files.h"
#include "vz/Log.h"
#include <fmt/format.h>
#include <sys/resource.h>
#include <unordered_map>

namespace server {

constexpr double SAVE_AGAIN = 1; // seconds after a failure
constexpr int MOST_AT_ONCE = 10; // requests of a player in one step

/// Every line takes a descriptor. Some are left for files and for those who ask where to play.
static size_t linksThatFit()
{
    constexpr size_t OTHERS = 100, FEWEST = 10;
    rlimit limit{};
    if (getrlimit(RLIMIT_NOFILE, &limit) != 0 || limit.rlim_cur == RLIM_INFINITY)
        return 10000;
    return std::max(limit.rlim_cur, OTHERS + FEWEST) - OTHERS;
}

static const Message* replyTo(const Message& request)
{
    auto handler = handlerOf(request);
    auto reply = handler ? handler->reply : replyOf(request);
    return isNumbered() ? answerOf(request, reply) : reply;
}

static void turnAway(Link& link)
{
    constexpr int64_t COME_LATER = 2;
    msg::DisconnectNotify notice;
    notice.set_reason(COME_LATER);
    link.send(notice);
    link.speak();
}

Server::Server(Options options)
    : random(options.seed), chance(options.seed), battlefields(std::make_unique<BattlefieldServer>(*this)),
      options_(std::move(options)), file_(options_.save), addresses_(options_.perAddress), mostLinks_(linksThatFit()), socket_(options_.port),
      http_(options_.httpPort, [this](const vz::HttpServer::Request& request) {
          auto answer = portal(request);
          save();
          return isBehind_ && request.path.starts_with("/issue") ? vz::HttpServer::Answer{503} : answer;
      })
{
    load();
}

Server::~Server()
{
    file_.begin(wholeWorld());
}

/// What grows by itself. One after the other, so that nobody waits for a thousand of them.
static void growAll(Server& server)
{
    constexpr double APART = .02; // seconds
    double wait = 0;
    for (auto& [account, player] : server.players())
        if (!player->link.expired()) {
            server.later(wait, [&server, who = player] { server.change(*who, [] { return 0; }); });
            wait += APART;
        }
}

void Server::step()
{
    if (vz::startOfDay(now()) != world_.day())
        beginDay();
    residents.step();
    stepTournament(*this);
    http_.step();
    acceptLinks();
    if (!isBehind_)
        hearLinks();
    ladder.step();
    battlefields->step();
    rooms.step();
    if (vz::Clock::get().now() >= minute_ + 60) {
        minute_ = vz::Clock::get().now();
        growAll(*this);
    }
    while (!due_.empty() && due_.begin()->first <= vz::Clock::get().now())
        due_.extract(due_.begin()).mapped()();
    save();
    if (!isBehind_)
        answerLinks();
}

/// Where there is no more room, whoever has been there for longest without signing in leaves: nobody keeps others out
/// by holding lines. When all of them play, that is the new one.
void Server::acceptLinks()
{
    while (auto socket = socket_.accept()) {
        if (refusesLinks_)
            continue;
        auto address = addresses_.enter(socket->address());
        auto link = std::make_shared<Link>(std::move(socket), address);
        if (!address) {
            turnAway(*link);
            continue;
        }
        links_.push_back(link);
        if (links_.size() <= mostLinks_)
            continue;
        auto stranger = std::ranges::find_if(links_, [](auto& link) { return !link->player; });
        turnAway(**stranger);
        links_.erase(stranger);
    }
}

void Server::hearLinks()
{
    for (auto& link : std::vector(links_)) {
        link->delay(delay_);
        link->hear();
        // The rest of a flood waits, not the other players.
        for (int i = 0; i < MOST_AT_ONCE; i++) {
            auto packet = link->receive();
            if (!packet)
                break;
            if (wasAnswered(*link, *packet))
                continue;
            if (isFair(*packet->body) && tame(*packet->body))
                receive(*link, *packet->body);
            else if (auto reply = replyTo(*packet->body))
                link->send(*reply, proto::NOT_FOUND);
        }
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

int64_t Server::now() const
{
    return vz::Clock::get().deviceTime() + ahead_;
}

void Server::setTime(int64_t seconds)
{
    ahead_ += seconds - now();
}

int64_t Server::openDays() const
{
    return vz::daysBetween(world_.opened(), now()) + 1;
}

void Server::beginDay()
{
    if (int64_t last = world_.day(); last < now()) {
        residents.live(dayAfter(last, 1) - 1);
        noteRankings(*this, last);
    }
    residents.live(vz::startOfDay(now()) - 1);
    world_.set_day(vz::startOfDay(now()));
    for (auto& [account, player] : players_) {
        reached(Moment::NewDay, *player);
        reached(Moment::Changed, *player);
        changed_.insert(player.get());
        player->tell(msg::MyselfZeroNotify()); // the client asks for everything anew
    }
}

// --- requests

void Server::receive(Link& link, const Message& message)
{
    if (auto query = dynamic_cast<const msg::QuerySrvInfoReq*>(&message)) {
        msg::QuerySrvInfoRes info;
        info.set_addr(fmt::format("127.0.0.1:{}", port()));
        info.set_district(options_.district);
        return link.send(info, query->server_id() == options_.id ? 0 : proto::SERVER_UNKNOWN);
    }
    if (auto login = dynamic_cast<const msg::LoginReq*>(&message))
        return signIn(link, login->login_info(), message);
    if (auto login = dynamic_cast<const msg::GameplayReq*>(&message))
        return signIn(link, login->login_info(), message);
    if (!link.player) {
        vz::logError("{} from somebody who hasn't signed in", message.GetDescriptor()->name());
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
            int refusal = handler->call(*player, request, reply.get());
            if (!refusal && reply)
                keepReply(*player, *reply);
            return refusal;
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
    State before = player.state.copy();
    if (before.size() > MOST_KEPT) { // not afterwards: what he has done to others would stay
        vz::logError("{} has more than can be kept", player.info().id());
        return proto::LIMIT_REACHED;
    }
    int refusal = work();
    if (refusal) {
        player.state = std::move(before);
        return refusal;
    }
    if (Residents::isOne(player)) // nobody looks at his client, and he is kept with the others
        return 0;
    grow(player);
    reached(Moment::Changed, player);
    willSave(player);
    for (auto& news : changes(before, player.state))
        player.tellNews(std::move(news));
    return 0;
}

void Server::during(int64_t moment, uint64_t seed, const std::function<void()>& work)
{
    int64_t ahead = std::exchange(ahead_, ahead_ + moment - now());
    auto ownRandom = std::exchange(random, vz::Random(seed));
    auto ownChance = std::exchange(chance, vz::Random(~seed));
    work();
    ahead_ = ahead;
    random = ownRandom;
    chance = ownChance;
}

void Server::kick(int reason)
{
    msg::DisconnectNotify notice;
    notice.set_reason(reason);
    for (auto& [account, player] : players_) {
        player->tell(notice);
        if (auto link = player->link.lock())
            link->close();
    }
}

// --- players

std::shared_ptr<Player> Server::player(int64_t id)
{
    if (Residents::isOne(id))
        return residents.find(id);
    auto before = found_.find(id);
    auto found = before == found_.end() ? nullptr : before->second.lock();
    if (found && found->info().id() == id)
        return found;
    return nullptr;
}

void Server::later(double seconds, std::function<void()> call)
{
    due_.emplace(vz::Clock::get().now() + seconds, std::move(call));
}

int64_t Server::newId()
{
    world_.set_last_id(world_.last_id() + 1);
    return world_.last_id();
}

// --- what is kept

void Server::load()
{
    if (auto saved = file_.load())
        world_ = std::move(*saved);
    if (world_.opened() == 0) {
        world_.set_opened(vz::startOfDay(now()));
        world_.set_day(vz::startOfDay(now()));
    }
    state.read(world_.state());
    for (auto& saved : world_.players()) {
        auto player = std::make_shared<Player>(*this, saved.account());
        player->token = saved.token();
        player->state.read(saved.state());
        found_[player->info().id()] = player;
        players_[saved.account()] = std::move(player);
    }
    isBehind_ = !file_.begin(world_);
    world_.clear_state();
    world_.clear_players();
}

save::World Server::wholeWorld()
{
    residents.keep();
    save::World world = world_;
    state.write(world.mutable_state());
    for (auto& [account, player] : players_) {
        auto* saved = world.add_players();
        saved->set_account(account);
        saved->set_token(player->token);
        player->state.write(saved->mutable_state());
    }
    return world;
}

/// Others than players are none of its business.
void Server::willSave(Player& player)
{
    auto own = players_.find(player.account);
    if (own != players_.end() && own->second.get() == &player)
        changed_.insert(&player);
}

void Server::save()
{
    residents.keep();
    save::World news = world_;
    state.writeNews(news.mutable_state());
    for (auto player : std::exchange(changed_, {})) {
        auto& saved = *news.add_players();
        player->state.writeNews(saved.mutable_state());
        saved.set_account(player->account);
        saved.set_token(player->token);
        if (saved.state().empty())
            news.mutable_players()->RemoveLast();
    }
    bool isNews = !news.state().empty() || !news.players().empty();
    if (isNews && !isBehind_)
        isBehind_ = !file_.add(news);
    bool isDue = isBehind_ || file_.isGrown();
    if (!isDue || vz::Clock::get().now() < triedToSave_ + SAVE_AGAIN)
        return;
    triedToSave_ = vz::Clock::get().now();
    if (file_.begin(wholeWorld()))
        isBehind_ = false;
}

}
