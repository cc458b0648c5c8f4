#include "server/rooms.h"
#include "app/manager/constants/notices.h"
#include "app/rules/profile.h"
#include "app/rules/protocol.h"
#include "app/rules/rooms.h"
#include "server/Server.h"
#include "server/attempt.h"
#include "server/chat.h"
#include "vz/Clock.h"
#include "vz/rateLimit.h"
#include <algorithm>
#include <ranges>

namespace server {

namespace {

double now()
{
    return vz::Clock::get().now();
}

bool areInOneGuild(Player& one, Player& other)
{
    return one.stats().guild_id() && one.stats().guild_id() == other.stats().guild_id();
}

/// Members are notified of everybody who comes and goes, so there is a limit. It is high enough for a player who enters
/// one room of the list after another.
bool mayChangeRooms(Player& player)
{
    constexpr double INTERVAL = 3; // seconds
    constexpr int AT_ONCE = 30;
    return vz::isWithinRate(player.roomLimit, INTERVAL, AT_ONCE);
}

}

int64_t figureOf(Player& player)
{
    int64_t chosen = player.info().model();
    return chosen ? chosen : defaultModelOf(player.info().avatar());
}

// --- one room

size_t Room::taken() const
{
    return static_cast<size_t>(std::ranges::count_if(seats, [](auto& seat) { return seat.player != 0; }));
}

std::vector<int64_t> Room::shownMembers() const
{
    std::vector<int64_t> members;
    for (auto& seat : seats)
        if (seat.player)
            members.push_back(seat.player);
    auto bot = std::ranges::find_if(members, [this](int64_t who) { return isBot(who) && who != leader; });
    if (isFull() && hasPlayers() && bot != members.end()) // full rooms of bots alone soon break up
        members.erase(bot);
    return members;
}

bool Room::isReady() const
{
    return std::ranges::all_of(seats,
                               [this](auto& seat) { return !seat.player || seat.isReady || seat.player == leader; });
}

/// The seat of the player, not one of a ghost, which is a copy of the player in another seat. Null for who isn't here.
Room::Seat* Room::seatOf(int64_t player)
{
    if (!player) // free seats have 0 as well
        return nullptr;
    auto seat = std::ranges::find_if(seats, [=](auto& each) { return each.player == player && !each.isGhost; });
    return seat != seats.end() ? &*seat : nullptr;
}

bool Room::hasPlayers() const
{
    return std::ranges::any_of(seats, [](auto& seat) { return seat.player && !isBot(seat.player); });
}

bool Room::hasFightJustBegun() const
{
    constexpr double RECENT = 2; // seconds
    return lastFightBegan > 0 && now() - lastFightBegan < RECENT;
}

// --- looking around

Room* Rooms::find(const RoomMode& mode, int64_t id)
{
    auto room = rooms_.find(id);
    return room != rooms_.end() && room->second.mode == &mode ? &room->second : nullptr;
}

Room* Rooms::find(const RoomMode& mode, const std::function<bool(const Room&)>& test)
{
    for (auto& [id, room] : rooms_)
        if (room.mode == &mode && test(room))
            return &room;
    return nullptr;
}

Room* Rooms::roomOf(int64_t player)
{
    auto room = std::ranges::find_if(rooms_, [=](auto& entry) { return entry.second.seatOf(player) != nullptr; });
    return room == rooms_.end() ? nullptr : &room->second;
}

Room* Rooms::of(const RoomMode& mode, Player& player)
{
    auto room = roomOf(player.info().id());
    return room && room->mode == &mode ? room : nullptr;
}

/// Some aims draw more people than others.
static int64_t usualRooms(int64_t aim)
{
    return 3 + aim / 1000 % 4;
}

std::vector<Room*> Rooms::list(const RoomMode& mode, int64_t aim, Player& viewer)
{
    auto isFree = [this](Player& who) { return isBot(who) && !isInAnyRoom(who); };
    if (int64_t missing = usualRooms(aim) - countOpen(mode, aim); missing > 0)
        for (auto& leader : server_.bots.similarPlayers(viewer, static_cast<size_t>(missing), isFree)) {
            auto& room = create(mode, aim, *leader);
            int64_t others = server_.botRandom.between(0, static_cast<int64_t>(mode.seats) - 2); // a seat stays free
            for (; others > 0; others--)
                addBot(room);
        }
    std::vector<Room*> open;
    for (auto& [id, room] : rooms_)
        if (room.mode == &mode && room.aim == aim && room.isOpen)
            open.push_back(&room);
    std::ranges::stable_sort(open, std::greater(), [&mode](auto room) {
        auto shown = room->shownMembers().size();
        return shown == mode.seats ? 0 : shown;
    });
    return open;
}

int64_t Rooms::countOpen(const RoomMode& mode, int64_t aim) const
{
    return std::ranges::count_if(rooms_, [&](auto& entry) {
        auto& room = entry.second;
        return room.mode == &mode && room.aim == aim && room.isOpen;
    });
}

int64_t Rooms::count(const RoomMode& mode, int64_t aim) const
{
    return std::max(countOpen(mode, aim), usualRooms(aim));
}

std::vector<std::shared_ptr<Player>> Rooms::members(const Room& room)
{
    std::vector<std::shared_ptr<Player>> members;
    for (auto& seat : room.seats)
        if (auto player = seat.player && !seat.isGhost ? server_.player(seat.player) : nullptr)
            members.push_back(std::move(player));
    return members;
}

void Rooms::send(const Room& room, const Message& message, const Player* except)
{
    for (auto& member : members(room))
        if (member.get() != except)
            member->send(message);
}

// --- coming and going

Room& Rooms::create(const RoomMode& mode, int64_t aim, Player& leader)
{
    // Clients and invitations may still name rooms from before a restart of the server. Ids follow the time, so that no
    // new room gets the id of such an old one.
    int64_t id = lastId_ = std::max(lastId_ + 1, server_.now());
    auto& room = rooms_[id];
    room.mode = &mode;
    room.id = id;
    room.aim = aim;
    room.leader = leader.info().id();
    room.seats.resize(mode.seats);
    room.seats[0].player = room.leader;
    scheduleBots(room);
    return room;
}

bool Rooms::isIn(const RoomMode& mode, int64_t aim, Player& player)
{
    auto room = of(mode, player);
    return room && room->aim == aim;
}

/// Nobody can be in two rooms.
void Rooms::leaveAny(Player& player)
{
    if (auto room = roomOf(player.info().id()))
        leave(*room->mode, player);
}

int Rooms::open(const RoomMode& mode, int64_t aim, Player& leader)
{
    if (isIn(mode, aim, leader))
        return 0;
    if (!mayChangeRooms(leader))
        return proto::LIMIT_REACHED;
    leaveAny(leader);
    announce(create(mode, aim, leader), NOTICE_TEAM_CREATE, leader);
    return 0;
}

void Rooms::takeSeat(Room& room, Player& player)
{
    auto free = std::ranges::find(room.seats, 0, &Room::Seat::player);
    *free = {.player = player.info().id()};
    announce(room, NOTICE_TEAM_JOIN, player);
    room.mode->changed(room, RoomChange::Joined, player);
}

int Rooms::enter(Room* room, Player& player, bool isInvited)
{
    if (!room)
        return ROOM_GONE;
    if (room == roomOf(player.info().id()))
        return 0;
    if (room->isForGuild && !isInvited && !areInOneGuild(player, *server_.player(room->leader)))
        return ROOM_FOR_GUILD;
    if (!room->isOpen && !isInvited)
        return ROOM_CLOSED;
    auto bot = std::ranges::find_if(room->seats,
                                    [&](auto& seat) { return isBot(seat.player) && seat.player != room->leader; });
    if (room->isFull() && bot == room->seats.end())
        return ROOM_FULL;
    if (!mayChangeRooms(player))
        return proto::LIMIT_REACHED;
    if (room->isFull()) // a bot makes room for the player
        remove(*room, bot->player, RoomChange::Left);
    leaveAny(player);
    takeSeat(*room, player);
    scheduleBots(*room);
    return 0;
}

int Rooms::enterAny(const RoomMode& mode, int64_t aim, Player& player)
{
    if (isIn(mode, aim, player))
        return 0;
    for (auto room : list(mode, aim, player))
        if (room->shownMembers().size() < mode.seats && enter(room, player) == 0)
            return 0;
    return open(mode, aim, player);
}

/// Who leads the room after a member has left. In some modes that is always whoever sits in the first seat.
static int64_t leaderWithout(const Room& room, int64_t gone)
{
    if (room.leader != gone && !room.mode->firstSeatLeads)
        return room.leader;
    auto first = std::ranges::find_if(room.seats, [](auto& seat) { return seat.player != 0; });
    return first != room.seats.end() ? first->player : room.leader; // an empty room is closed soon
}

/// Removes a member. If that changes the leader, the others are told.
void Rooms::remove(Room& room, int64_t who, RoomChange how)
{
    for (auto& seat : room.seats)
        if (seat.player == who) // also where a ghost sits, a copy of the member
            seat = {};
    int64_t before = room.leader;
    room.leader = leaderWithout(room, who);
    auto player = server_.player(who);
    announce(room, NOTICE_TEAM_LEAVE, *player);
    room.mode->changed(room, how, *player);
    if (room.leader == before) // also when the room is empty now
        return;
    auto leader = server_.player(room.leader);
    announce(room, NOTICE_TEAM_LEADER_CHANGE, *leader);
    room.mode->changed(room, RoomChange::BecameLeader, *leader);
}

int Rooms::leave(const RoomMode& mode, Player& player)
{
    auto room = of(mode, player);
    if (!room)
        return 0; // the player isn't in a room
    remove(*room, player.info().id(), RoomChange::Left);
    if (room->taken() == 0)
        rooms_.erase(room->id);
    return 0;
}

int Rooms::kickMember(Room* room, Player& leader, int64_t who)
{
    constexpr double BOT_DELAY = 15; // seconds without new bots, to find somebody better
    if (!room)
        return ROOM_GONE;
    if (room->leader != leader.info().id() || who == room->leader)
        return ROOM_LEADER_ONLY;
    if (!room->seatOf(who))
        return 0; // has left already
    if (isBot(who))
        room->kickedBots.insert(who);
    remove(*room, who, RoomChange::Kicked);
    room->botsActAt = now() + BOT_DELAY;
    return 0;
}

// --- setting out

int Rooms::setReady(Room* room, Player& player, bool isReady)
{
    auto seat = room ? room->seatOf(player.info().id()) : nullptr;
    if (!seat)
        return ROOM_GONE;
    if (std::exchange(seat->isReady, isReady) != isReady)
        room->mode->changed(*room, isReady ? RoomChange::Ready : RoomChange::NotReady, player);
    return 0;
}

int Rooms::addGhost(Room* room, Player& owner, size_t seat)
{
    if (!room)
        return ROOM_GONE;
    if (room->isFull())
        return ROOM_FULL;
    if (seat >= room->seats.size() || room->seats[seat].player)
        return ROOM_SEAT_TAKEN;
    room->seats[seat] = {.player = owner.info().id(), .isReady = true, .isGhost = true};
    room->mode->changed(*room, RoomChange::Ghost, owner);
    return 0;
}

int Rooms::arrange(Room* room, Player& leader, const std::vector<size_t>& order)
{
    if (!room)
        return ROOM_GONE;
    if (room->leader != leader.info().id())
        return ROOM_LEADER_ONLY;
    auto before = room->seats;
    bool hasEachSeatOnce = std::ranges::is_permutation(order, std::views::iota(size_t{0}, before.size()));
    if (!hasEachSeatOnce)
        return proto::NOT_FOUND;
    for (size_t k = 0; k < order.size(); k++)
        room->seats[k] = before[order[k]];
    return 0;
}

int Rooms::fill(Room* room, Player& leader)
{
    if (!room)
        return ROOM_GONE;
    if (room->leader != leader.info().id())
        return ROOM_LEADER_ONLY;
    while (!room->isFull() && addBot(*room))
        continue;
    scheduleBots(*room);
    return 0;
}

void Rooms::resetReady(Room& room)
{
    constexpr double BOT_DELAY = 12; // seconds in which players can get ready
    for (auto& seat : room.seats)
        if (seat.player != room.leader) // the leader's ghosts stay ready, too
            seat.isReady = false;
    room.botsActAt = now() + BOT_DELAY;
}

// --- talk

int Rooms::say(Room* room, Player& speaker, msg::ClientTalkMessage line)
{
    if (!room)
        return ROOM_GONE;
    if (int error = chatError(speaker, line))
        return error;
    sayInRoom(members(*room), room->talk, &speaker, std::move(line));
    answerAsBot(*room);
    return 0;
}

/// Adds a notice about somebody to the room's chat.
void Rooms::announce(Room& room, int64_t notice, Player& who)
{
    auto& info = who.info();
    msg::ClientTalkMessage line;
    line.set_message_entry(notice);
    line.add_args(std::to_string(info.district()));
    line.add_args(std::to_string(info.id()));
    line.add_args(info.nickname());
    line.set_created(server_.now()); // `sayInRoom` sets the time only for lines with a speaker
    Player* const NO_SPEAKER = nullptr;
    sayInRoom(members(room), room.talk, NO_SPEAKER, std::move(line));
}

/// One of the bots in the room answers, if it is still there by then.
void Rooms::answerAsBot(Room& room)
{
    static constexpr const char* ANSWERS[] = {
        // "#1" and the like are emojis
        "好，跟你走 #1",    "我走哪條都可以",     "等我喝口水，馬上好", "怪交給我，箱子交給你 #12",
        "燈帶了，鍋也帶了", "上次在橋那邊迷路了", "聽隊長的！",         "慢慢來，我不急 #5",
    };
    std::vector<int64_t> bots;
    for (auto& seat : room.seats)
        if (isBot(seat.player))
            bots.push_back(seat.player);
    if (bots.empty())
        return;
    int64_t who = server_.botRandom.oneOf(bots);
    server_.later(static_cast<double>(server_.botRandom.between(2, 5)), [this, who, id = room.id] {
        auto found = rooms_.find(id);
        if (found == rooms_.end() || !found->second.seatOf(who))
            return;
        auto line = lineOf(server_.botRandom.oneOf(ANSWERS));
        sayInRoom(members(found->second), found->second.talk, server_.player(who).get(), std::move(line));
    });
}

// --- as time goes by

void Rooms::step()
{
    constexpr double INTERVAL = .5; // seconds
    if (now() < nextStepAt_)
        return;
    nextStepAt_ = now() + INTERVAL;
    std::vector<int64_t> ids; // a copy, since what happens in one room may close another
    for (auto& [id, room] : rooms_)
        ids.push_back(id);
    for (int64_t id : ids) {
        auto found = rooms_.find(id);
        if (found == rooms_.end())
            continue;
        auto& room = found->second;
        int error = attempt("a room", id, [&] {
            removeDisconnected(room);
            if (now() >= room.botsActAt)
                actAsBot(room);
        });
        bool wouldFailAgain = error != proto::OK;
        if (wouldFailAgain || room.taken() == 0)
            rooms_.erase(id);
    }
}

/// Players whose connection is lost can come back for a while. After that they have left the room.
void Rooms::removeDisconnected(Room& room)
{
    constexpr double TIMEOUT = 30; // seconds
    std::vector<int64_t> players;  // first all of them, since removing one changes the seats
    for (auto& seat : room.seats)
        if (seat.player && !seat.isGhost && !isBot(seat.player))
            players.push_back(seat.player);
    for (int64_t player : players) {
        auto& since = room.seatOf(player)->disconnectedSince;
        if (!server_.player(player)->connection.expired())
            since = 0;
        else if (since == 0)
            since = now();
        else if (now() - since > TIMEOUT)
            remove(room, player, RoomChange::Left);
    }
}

/// Sets when a bot next does something: within seconds where a player waits, else now and then.
void Rooms::scheduleBots(Room& room)
{
    auto between = [&](int64_t soonest, int64_t latest) {
        return static_cast<double>(server_.botRandom.between(soonest * 1000, latest * 1000)) / 1000;
    };
    room.botsActAt = now() + (room.hasPlayers() ? between(2, 4) : between(20, 60));
}

/// The bots in a room do one thing at a time, as people would: one gets ready, another one enters, or the fight starts.
void Rooms::actAsBot(Room& room)
{
    scheduleBots(room);
    bool hasOnlyBots = !room.hasPlayers();
    if (hasOnlyBots && room.isFull()) { // nobody would see their fight, so they only leave
        room.seats.assign(room.seats.size(), {});
        return;
    }
    if (readyNextBot(room))
        return;
    // A player may have closed the room and left it. Then a bot leads, and lets others in: else it would never be full.
    bool canBotsEnter = room.isOpen || isBot(room.leader);
    if (canBotsEnter && addBot(room))
        return;
    if (room.isFull() && room.isReady() && (room.autoStarts || isBot(room.leader)))
        room.mode->start(server_, room);
}

bool Rooms::readyNextBot(Room& room)
{
    for (auto& seat : room.seats)
        if (isBot(seat.player) && !seat.isReady && seat.player != room.leader)
            return setReady(&room, *server_.player(seat.player), true) == 0;
    return false;
}

bool Rooms::addBot(Room& room)
{
    if (room.isFull())
        return false;
    auto leader = server_.player(room.leader);
    // Players can keep a room for their guild. When they have left it to a bot, bots of other guilds come, too: without
    // them it might never be full.
    bool mustBeInGuild = room.isForGuild && !isBot(room.leader);
    auto wouldCome = [&](Player& who) {
        return isBot(who) && !isInAnyRoom(who) && !room.kickedBots.contains(who.info().id()) &&
               (!mustBeInGuild || areInOneGuild(who, *leader));
    };
    auto some = server_.bots.similarPlayers(*leader, 1, wouldCome);
    if (some.empty())
        return false;
    takeSeat(room, *some[0]);
    return true;
}

}
