#include "server/Server.h"
#include "app/manager/protocol.h"
#include "server/Feature.h"
#include "server/changes.h"
#include "server/growth.h"
#include "vz/Clock.h"
#include "vz/Date.h"
#include "vz/Files.h"
#include "vz/Log.h"
#include <fmt/format.h>

namespace server {

constexpr double SAVE_INTERVAL = 1; // seconds

Server::Server(Options options)
    : random(options.seed), chance(options.seed), options_(std::move(options)), socket_(options_.port),
      http_(options_.httpPort, [this](const vz::HttpServer::Request& request) { return portal(request); })
{
    load();
}

Server::~Server()
{
    save();
}

void Server::step()
{
    if (vz::startOfDay(now()) != world_.day())
        beginDay();
    residents.step();
    http_.step();
    stepLinks();
    ladder.step();
    while (!due_.empty() && due_.begin()->first <= vz::Clock::get().now())
        due_.extract(due_.begin()).mapped()();
    if (vz::Clock::get().now() >= minute_ + 60) {
        minute_ = vz::Clock::get().now();
        for (auto& [account, player] : players_)
            if (!player->link.expired())
                change(*player, [] { return 0; }); // what grows by itself
    }
    if (changed_ && vz::Clock::get().now() >= saved_ + SAVE_INTERVAL)
        save();
}

void Server::stepLinks()
{
    while (auto socket = socket_.accept())
        if (!refusesLinks_)
            links_.push_back(std::make_shared<Link>(std::move(socket)));
    for (auto& link : std::vector(links_)) {
        link->delay(delay_);
        link->step();
        while (auto packet = link->receive())
            receive(*link, *packet->body);
        link->step();
    }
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
    residents.live(vz::startOfDay(now()) - 1);
    world_.set_day(vz::startOfDay(now()));
    for (auto& [account, player] : players_) {
        reached(Moment::NewDay, *player);
        reached(Moment::Changed, *player);
        player->tell(msg::MyselfZeroNotify()); // the client asks for everything anew
    }
    changed_ = true;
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

/// What nobody here keeps is empty, which is a fair answer to a question.
static bool onlyAsks(const Message& request)
{
    auto& name = request.GetDescriptor()->name();
    return std::ranges::any_of(std::array{"Query", "Info", "List", "Fetch", "Ladder"},
                               [&](auto word) { return name.find(word) != std::string::npos; });
}

void Server::answer(Link& link, const Message& request)
{
    auto player = link.player;
    auto handler = handlerOf(request);
    if (!handler)
        vz::logOnce(fmt::format("the server doesn't know {}", request.GetDescriptor()->name()));
    const Message* type = handler ? handler->reply : replyOf(request);
    std::unique_ptr<Message> reply(type ? type->New() : nullptr);

    int status = std::exchange(refusal_, 0);
    if (status == 0 && handler)
        status = change(*player, [&] { return handler->call(*player, request, reply.get()); });
    else if (status == 0 && !onlyAsks(request))
        status = proto::NOT_HERE;
    if (reply)
        link.send(*reply, status);
}

int Server::change(Player& player, const std::function<int()>& work)
{
    State before = player.state.copy();
    if (int refusal = work()) {
        player.state = std::move(before);
        return refusal;
    }
    if (Residents::isOne(player)) { // nobody looks at his client
        changed_ = true;
        return 0;
    }
    grow(player);
    reached(Moment::Changed, player);
    for (auto& news : changes(before, player.state)) {
        player.tellNews(std::move(news));
        changed_ = true;
    }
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
    for (auto& [account, player] : players_)
        if (player->info().id() == id)
            return player;
    return residents.find(id);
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

void Server::load()
{
    auto text = options_.save.empty() ? std::nullopt : vz::readFile(options_.save);
    if (text && !world_.ParseFromString(*text)) {
        std::string aside = options_.save + ".broken";
        std::rename(options_.save.c_str(), aside.c_str());
        vz::logError("{} can't be read and is now {}; the world starts anew", options_.save, aside);
        world_.Clear();
    }
    if (world_.opened() == 0) {
        world_.set_opened(vz::startOfDay(now()));
        world_.set_day(vz::startOfDay(now()));
    }
    state.read(world_.state());
    for (auto& saved : world_.players()) {
        auto player = std::make_shared<Player>(*this, saved.account());
        player->token = saved.token();
        player->state.read(saved.state());
        players_[saved.account()] = std::move(player);
    }
    world_.clear_state();
    world_.clear_players();
}

void Server::save()
{
    if (options_.save.empty())
        return;
    residents.keep();
    save::World world = world_;
    state.write(world.mutable_state());
    for (auto& [account, player] : players_) {
        auto* saved = world.add_players();
        saved->set_account(account);
        saved->set_token(player->token);
        player->state.write(saved->mutable_state());
    }
    vz::writeFile(options_.save, world.SerializeAsString());
    changed_ = false;
    saved_ = vz::Clock::get().now();
}

}
