#include "app/rules/halvane.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/rules/prize.h"
#include "app/rules/protocol.h"
#include "app/rules/reddots.h"
#include "app/rules/rooms.h"
#include "message/friends.pb.h"
#include "save/halvane.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/access.h"
#include "server/attempt.h"
#include "server/buying.h"
#include "server/changes.h"
#include "server/days.h"
#include "server/fillPlayerInfo.h"
#include "server/friends.h"
#include "server/guild.h"
#include "server/halvane_fight.h"
#include "server/keepNewest.h"
#include "server/mail.h"
#include "server/paid.h"
#include "server/rankings.h"
#include "server/timeFields.h"
#include "server/weeks.h"
#include "table/player.pb.h"
#include "vz/Text.h"
#include "vz/ranges.h"

// Five against five. Rooms that wait are in the list; one that has set out isn't, until it has come back.

namespace server {

namespace {

/// What a room is doing, in its `aim`. Any larger number is the time since when it looks for an opponent.
enum Aim : int64_t { WAITS, FIGHTS };

bool isMatching(const Room& room)
{
    return room.aim > FIGHTS;
}

auto& ownState(Player& player)
{
    return player.state.change<save::HalvaneFighter>();
}

bool isOpen(const Server& server)
{
    return modes::isHalvaneOpen(vz::localDate(server.now()));
}

/// 0, or why the player can't take part.
int fightError(Player& player)
{
    if (!hasLevelFor(player, FUNCTION_HALVANE))
        return proto::LEVEL_TOO_LOW;
    return isOpen(player.server) ? 0 : HALVANE_NOT_OPEN;
}

// --- notifications

/// Each friend of the leader in the room brings more coins, in percent.
int64_t bonusOf(Server& server, const Room& room)
{
    constexpr int64_t BONUS_PER_FRIEND = 10;
    auto leader = server.player(room.leader);
    return BONUS_PER_FRIEND * std::ranges::count_if(room.seats, [&](auto& seat) {
               return seat.player && relationOf(*leader, seat.player) == Relation::Friend;
           });
}

/// Messages call the settings of a room rules: whether it is closed, and since when it looks for an opponent.
void addRule(msg::GeneralTeamRoomInfo& told, HalvaneRule rule, int64_t state)
{
    auto& added = *told.add_rules();
    added.set_rule(rule);
    added.set_state(state);
}

void describe(Server& server, const Room& room, msg::GeneralTeamRoomInfo& told)
{
    told.set_room_id(std::to_string(room.id));
    told.set_leader_guid(server.player(room.leader)->info().guid());
    told.set_award_add(bonusOf(server, room));
    int64_t matchingSince = room.aim;
    addRule(told, HALVANE_MATCHING, isMatching(room) ? matchingSince : HALVANE_CALLED_OFF);
    addRule(told, HALVANE_CLOSED, !room.isOpen);
    for (size_t k = 0; k < room.seats.size(); k++)
        if (auto& seat = room.seats[k]; seat.player)
            *told.add_member_info() = halvaneMember(*server.player(seat.player), k, seat.isReady);
}

void notifyRule(Server& server, const Room& room, HalvaneRule rule, int64_t state)
{
    msg::GeneralTeamRoomStatusChangeNotify notice;
    notice.mutable_rule()->set_rule(rule);
    notice.mutable_rule()->set_state(state);
    server.rooms.send(room, notice);
}

/// Tells everybody in the room what has changed about a member. `except` knows it already.
void notifyMember(const Room& room, HalvaneMember change, Player& who, const Player* except = nullptr)
{
    auto& server = who.server;
    auto seat = std::ranges::find(room.seats, who.info().id(), &Room::Seat::player);
    bool hasLeft = seat == room.seats.end();
    auto place = static_cast<size_t>(seat - room.seats.begin()); // clients ignore that of a member who has left
    msg::GeneralTeamRoomPlayerChangeNotify notice;
    notice.set_catalog(static_cast<int64_t>(change));
    *notice.mutable_member() = halvaneMember(who, place, !hasLeft && seat->isReady);
    if (room.taken() > 0) // else nobody leads it
        notice.set_team_award_add(bonusOf(server, room));
    server.rooms.send(room, notice, except);
    if (change == HalvaneMember::Kicked)
        who.send(notice); // no longer in the room
}

/// Notifies the players who are looking at the list. Their clients also load it again every ten seconds.
void notifyRoomList(Server& server, const Room& room, HalvaneRoom change)
{
    msg::GeneralTeamRoomListChangeNotify notice;
    notice.set_kind(static_cast<int64_t>(change));
    notice.set_room_id(std::to_string(room.id));
    notice.set_room_cnt(static_cast<int64_t>(room.shownMembers().size()));
    notice.set_leader(room.leader);
    for (auto& player : server.onlinePlayers())
        if (player->state.get<save::HalvaneFighter>().looks())
            player->send(notice);
}

/// For changes that a player can make again and again: a changed client mustn't flood everybody who looks at the list.
void notifyRoomListWithinLimit(Player& player, const Room& room, HalvaneRoom change)
{
    if (player.isWithinNoticeLimit())
        notifyRoomList(player.server, room, change);
}

void cancelMatching(Server& server, Room& room)
{
    room.aim = WAITS;
    notifyRule(server, room, HALVANE_MATCHING, HALVANE_CALLED_OFF);
    // Clients then load the list again, which leaves out rooms that their leaders have closed.
    notifyRoomList(server, room, HalvaneRoom::Opened);
}

/// Tells the players in the room what has changed. Whoever has just joined gets a reply that says it already.
void notifyRoom(const Room& room, RoomChange change, Player& who)
{
    constexpr std::pair<RoomChange, HalvaneMember> TOLD[] = {
        {RoomChange::Joined, HalvaneMember::Joined}, {RoomChange::Left, HalvaneMember::Left},
        {RoomChange::Ready, HalvaneMember::Ready},   {RoomChange::NotReady, HalvaneMember::NotReady},
        {RoomChange::Kicked, HalvaneMember::Kicked}, {RoomChange::BecameLeader, HalvaneMember::Leads}};
    bool knowsByReply = change == RoomChange::Joined;
    if (auto told = std::ranges::find(TOLD, change, &std::pair<RoomChange, HalvaneMember>::first);
        told != std::end(TOLD))
        notifyMember(room, told->second, who, knowsByReply ? &who : nullptr);
}

/// `Rooms` calls this after each change, for players in the room and those who look at the list.
void changed(Room& room, RoomChange change, Player& who)
{
    auto& server = who.server;
    notifyRoom(room, change, who);
    if (room.taken() == 0)
        return notifyRoomList(server, room, HalvaneRoom::Dissolved);
    if (isMatching(room) && !(room.isFull() && room.isReady()))
        cancelMatching(server, room);
    bool isInList = room.isOpen && room.aim == WAITS;
    bool isShownThere = change != RoomChange::Ready && change != RoomChange::NotReady;
    if (isInList && isShownThere)
        notifyRoomList(server, room,
                       change == RoomChange::BecameLeader ? HalvaneRoom::Leader : HalvaneRoom::MembersChanged);
}

/// Everybody but the leader has to get ready again.
void resetReady(Server& server, Room& room)
{
    server.rooms.resetReady(room);
    for (auto& member : server.rooms.members(room))
        if (member->info().id() != room.leader)
            notifyMember(room, HalvaneMember::NotReady, *member);
}

// --- the fight

void beginMatching(Server& server, Room& room);
const RoomMode mode{.seats = HALVANE_PLACES, .changed = changed, .start = beginMatching};

void addReport(Player& player, const msg::FinalBattleReport& report)
{
    constexpr int KEPT = 10;
    auto& reports = *ownState(player).mutable_reports();
    *reports.Add() = report;
    keepNewest(reports, KEPT);
}

/// Gives a player the prizes of a fight. The bonus, in percent, is for the leader's friends in the room. Those who have
/// no fights left only help, and get no prizes.
void givePrizes(Player& player, bool isWon, int64_t friendsBonus, msg::FinalBattleFightNotify& notice)
{
    auto& own = ownState(player);
    auto row = tables().getPlayerInfo(player.level());
    if (own.times() > 0 && row) {
        own.set_times(own.times() - 1);
        auto& prize = *notice.mutable_reward();
        prize.set_coin_base(isWon ? row->final_battler_winner_coin_base() : row->final_battler_loser_coin_base());
        prize.set_coin_odds(friendsBonus);
        prize.set_coin_add(prize.coin_base() * friendsBonus / 100);
        prize.set_double_(modes::doHalvanePointsCountTwice(vz::localDate(player.server.now())));
        prize.set_score_base((isWon ? row->final_battle_winner_score_base() : row->final_battle_loser_score_base()) *
                             (prize.double_() ? 2 : 1));
        prize.set_score_odds(friendsBonus);
        prize.set_score_add(prize.score_base() * friendsBonus / 100);
        player.give(TYPE_ITEM, ITEM_HALVANE_COIN_ENTRY, prize.coin_base() + prize.coin_add());
        own.set_score(own.score() + prize.score_base() + prize.score_add());
    }
    notice.set_score(own.score());
    notice.set_challenge_cnt(own.times());
}

/// Two rooms that fight each other, or one against some bots.
struct RoomFight
{
    HalvaneFight fight;
    std::array<HalvaneFight::Row, 2> rows;
    std::array<int64_t, 2> rooms;   // 0 for none
    std::array<int64_t, 2> bonuses; // as they set out
};

/// Both rooms can look for the next opponent, and their players get the report and their prizes.
void end(Server& server, RoomFight& meeting)
{
    auto& report = meeting.fight.report();
    for (size_t side = 0; side < meeting.rows.size(); side++) {
        if (auto room = server.rooms.find(mode, meeting.rooms[side])) {
            room->aim = WAITS;
            resetReady(server, *room);
        }
        for (auto& player : meeting.rows[side].players) {
            if (isBot(*player))
                continue;
            auto notice = std::make_unique<msg::FinalBattleFightNotify>();
            *notice->mutable_report() = report;
            server.change(*player, [&] {
                addReport(*player, report);
                givePrizes(*player, report.win() == meeting.rows[side].room, meeting.bonuses[side], *notice);
                return 0;
            });
            player->sendNotification(std::move(notice)); // unlike `send`, it repeats what a broken connection has lost
        }
    }
}

/// Computes one bout, and a moment later the next one: all at once would make the server stall.
void fightNextBout(Server& server, const std::shared_ptr<RoomFight>& meeting)
{
    constexpr double INTERVAL = .05; // seconds
    auto fight = [&] {
        if (meeting->fight.fightNextBout())
            server.later(INTERVAL, [&server, meeting] { fightNextBout(server, meeting); });
        else
            end(server, *meeting);
    };
    // The log names no player, because there are ten.
    bool hasFailed = attempt("a fight of five", NO_PLAYER, fight) != proto::OK;
    if (!hasFailed)
        return;
    for (int64_t id : meeting->rooms) // both rooms can look for another opponent
        if (auto room = server.rooms.find(mode, id))
            cancelMatching(server, *room);
}

/// Bots for the other side, each about as strong as one of the players.
HalvaneFight::Row botOpponents(Server& server, const HalvaneFight::Row& row)
{
    constexpr size_t FOR_EACH_PLAYER = 1;
    HalvaneFight::Row others{.players = {}};
    for (auto& player : row.players) {
        auto isFreeBot = [&](Player& who) {
            return isBot(who) && !server.rooms.isInAnyRoom(who) &&
                   !vz::contains(others.players, &who, [](auto& one) { return one.get(); });
        };
        for (auto& who : server.bots.similarPlayers(*player, FOR_EACH_PLAYER, isFreeBot))
            others.players.push_back(who);
    }
    // The report names both sides by their rooms. Bots have none, so they get an id that no room has.
    others.room = fmt::format("{}-{}", server.now(), others.players.empty() ? 0 : others.players[0]->info().id());
    return others;
}

/// Lets the room fight another one that is looking for an opponent, or else bots.
void findOpponents(Server& server, Room& room)
{
    constexpr double READING_TIME = 1.5; // seconds in which players see who they meet
    auto other = server.rooms.find(mode, [&](const Room& each) { return &each != &room && isMatching(each); });
    HalvaneFight::Row own{std::to_string(room.id), server.rooms.members(room)};
    HalvaneFight::Row foes =
        other ? HalvaneFight::Row{std::to_string(other->id), server.rooms.members(*other)} : botOpponents(server, own);
    std::array rows{std::move(own), std::move(foes)};
    auto meeting =
        std::make_shared<RoomFight>(RoomFight{.fight = HalvaneFight(rows),
                                              .rows = rows,
                                              .rooms = {room.id, other ? other->id : 0},
                                              .bonuses = {bonusOf(server, room), other ? bonusOf(server, *other) : 0}});
    for (auto each : {&room, other})
        if (each) {
            each->aim = FIGHTS;
            notifyRule(server, *each, HALVANE_MATCHING, HALVANE_MATCHED);
        }
    server.later(READING_TIME, [&server, meeting] { fightNextBout(server, meeting); });
}

/// Looks for an opponent, who is always found within seconds.
void beginMatching(Server& server, Room& room)
{
    constexpr int64_t MIN_DELAY = 3, MAX_DELAY = 7;
    if (room.aim != WAITS)
        return;
    // A bot that leads the room doesn't know that the mode has closed. Players hear of it when they get ready again.
    if (!isOpen(server))
        return resetReady(server, room);
    room.aim = server.now();
    notifyRule(server, room, HALVANE_MATCHING, room.aim);
    notifyRoomList(server, room, HalvaneRoom::Closed);
    server.later(static_cast<double>(server.botRandom.between(MIN_DELAY, MAX_DELAY)),
                 [&server, id = room.id, since = room.aim] {
                     auto room = server.rooms.find(mode, id);
                     bool isStillMatching = room && room->aim == since;
                     if (isStillMatching)
                         findOpponents(server, *room);
                 });
}

// --- requests about rooms

/// The player's room, if the request means that one.
template<class Request>
Room* roomOf(Player& player, const Request& request)
{
    auto room = player.server.rooms.of(mode, player);
    return room && request.kind() == HALVANE_TEAM_KIND && request.room_id() == std::to_string(room->id) ? room
                                                                                                        : nullptr;
}

/// Shows the room that the player has entered, unless there was an error.
template<class Reply>
int replyWithRoom(Player& player, Reply& reply, int error)
{
    if (!error) {
        ownState(player).set_looks(false); // the room has taken the place of the list
        describe(player.server, *player.server.rooms.of(mode, player), *reply.mutable_room_info());
    }
    return error;
}

int create(Player& player, const msg::GeneralTeamCreateRoomReq&, msg::GeneralTeamCreateRoomRes& reply)
{
    int error = fightError(player);
    if (!error)
        error = player.server.rooms.open(mode, WAITS, player);
    if (!error)
        notifyRoomListWithinLimit(player, *player.server.rooms.of(mode, player), HalvaneRoom::Created);
    return replyWithRoom(player, reply, error);
}

int enterAny(Player& player, const msg::GeneralTeamQuickEnterReq&, msg::GeneralTeamQuickEnterRes& reply)
{
    int error = fightError(player);
    return replyWithRoom(player, reply, error ? error : player.server.rooms.enterAny(mode, WAITS, player));
}

constexpr int64_t INVITATION_SECONDS = 180, FILL_COOLDOWN = 30; // seconds

/// Whether the player was invited there not long ago.
bool isInvited(Player& player, int64_t room)
{
    auto& invited = ownState(player).invited();
    auto when = invited.find(room);
    return when != invited.end() && when->second + INVITATION_SECONDS >= player.server.now();
}

/// Notes an invitation. False when there has just been one, so that nobody gets the same again and again.
bool addInvitation(Player& player, int64_t room)
{
    constexpr int64_t PAUSE = 5; // seconds
    int64_t now = player.server.now();
    auto& invited = *ownState(player).mutable_invited();
    eraseIf(invited, [now](auto& one) { return one.second + INVITATION_SECONDS < now; });
    if (now < invited[room] + PAUSE)
        return false;
    invited[room] = now;
    return true;
}

int enter(Player& player, const msg::GeneralTeamJoinRoomReq& request, msg::GeneralTeamJoinRoomRes& reply)
{
    auto id = static_cast<int64_t>(vz::toNumber(request.room_id()).value_or(0));
    auto room = player.server.rooms.find(mode, id);
    int error = fightError(player);
    if (!error && room && room->aim != WAITS)
        error = ROOM_CLOSED;
    return replyWithRoom(player, reply, error ? error : player.server.rooms.enter(room, player, isInvited(player, id)));
}

int queryRoom(Player& player, const msg::GeneralTeamRoomDetailQueryReq&, msg::GeneralTeamRoomDetailQueryRes& reply)
{
    auto room = player.server.rooms.of(mode, player);
    reply.set_in_room(room != nullptr);
    if (room)
        describe(player.server, *room, *reply.mutable_room_info());
    return 0;
}

/// Lists the rooms that wait. From then on the player is notified of changes, until `leaveList`.
int list(Player& player, const msg::GeneralTeamRoomListQueryReq& request, msg::GeneralTeamRoomListQueryRes& reply)
{
    if (int error = fightError(player))
        return error;
    ownState(player).set_looks(true);
    for (auto room : player.server.rooms.list(mode, WAITS, player)) {
        auto members = room->shownMembers().size();
        bool isFull = members == mode.seats;
        if (request.hide() && isFull)
            continue;
        auto& leader = player.server.player(room->leader)->info();
        auto& told = *reply.add_list();
        told.set_room_id(std::to_string(room->id));
        fillPlayerInfo(told, leader);
        told.set_ability(leader.ability());
        told.set_vip(leader.vip());
        told.set_district_id(leader.district());
        told.set_leader(leader.id());
        told.set_number(static_cast<int64_t>(members));
    }
    return 0;
}

void leaveList(Player& player, const msg::GeneralTeamLeaveFuncReq&)
{
    ownState(player).set_looks(false);
}

/// After signing in, players aren't notified of changes in the list. A client that still shows it asks for it again.
void forgetList(Player& player)
{
    if (player.state.get<save::HalvaneFighter>().looks())
        ownState(player).set_looks(false);
}

int leave(Player& player, const msg::GeneralTeamLeaveRoomReq&, msg::GeneralTeamLeaveRoomRes&)
{
    return player.server.rooms.leave(mode, player);
}

// --- requests in a room

int notLeaderError(Player& player, const Room* room)
{
    return !room ? ROOM_GONE : room->leader != player.info().id() ? ROOM_LEADER_ONLY : 0;
}

int setReady(Player& player, const msg::GeneralTeamReadyReq& request, msg::GeneralTeamReadyRes& reply)
{
    if (request.ready() && !isOpen(player.server))
        return HALVANE_NOT_OPEN;
    reply.set_ready(request.ready());
    return player.server.rooms.setReady(roomOf(player, request), player, request.ready());
}

/// Tells from when on the player can fill a room with bots again.
int queryFillCooldown(Player& player, const msg::GeneralTeamRoomRobotCdReq&, msg::GeneralTeamRoomRobotCdRes& reply)
{
    reply.set_robot_cd(ownState(player).shadows_from());
    return 0;
}

/// The bots that fill the room are ready at once.
int fillRoom(Player& player, const msg::GeneralTeamFillRoomReq& request, msg::GeneralTeamFillRoomRes& reply)
{
    auto& own = ownState(player);
    auto& rooms = player.server.rooms;
    auto room = roomOf(player, request);
    bool isTooSoon = own.shadows_from() > player.server.now(); // players know the bots that fill a room as shadows
    if (isTooSoon)
        return proto::NOT_YET;
    if (int error = rooms.fill(room, player)) // also when there is no such room
        return error;
    for (auto& member : rooms.members(*room))
        if (isBot(*member))
            rooms.setReady(room, *member, true);
    own.set_shadows_from(player.server.now() + FILL_COOLDOWN);
    reply.set_robot_cd(own.shadows_from());
    return 0;
}

/// Opens the room to everybody, or closes it to those who aren't invited.
int adjust(Player& player, const msg::GeneralTeamRoomRuleAdjustReq& request, msg::GeneralTeamRoomRuleAdjustRes&)
{
    auto room = roomOf(player, request);
    if (int error = notLeaderError(player, room))
        return error;
    if (request.rule() != HALVANE_CLOSED)
        return proto::NOT_FOUND;
    bool isClosed = request.state() != 0;
    room->isOpen = !isClosed;
    notifyRule(player.server, *room, HALVANE_CLOSED, isClosed);
    notifyRoomListWithinLimit(player, *room, room->isOpen ? HalvaneRoom::Opened : HalvaneRoom::Closed);
    return 0;
}

int kickMember(Player& player, const msg::GeneralTeamRoomKickReq& request, msg::GeneralTeamRoomKickRes&)
{
    return player.server.rooms.kickMember(roomOf(player, request), player, idOf(request.kick_guid()));
}

/// Swaps a member with whoever sits at the other place.
int moveMember(Player& player, const msg::GeneralTeamRoomPosAdjustReq& request, msg::GeneralTeamRoomPosAdjustRes&)
{
    auto room = roomOf(player, request);
    auto who = room ? room->seatOf(idOf(request.adjust_guid())) : nullptr;
    if (!who)
        return ROOM_GONE;
    if (request.adjust_pos() < 1 || request.adjust_pos() > HALVANE_PLACES)
        return proto::NOT_FOUND;
    int64_t id = who->player;
    std::vector<size_t> order{0, 1, 2, 3, 4}; // whose seat each place gets
    std::swap(order[static_cast<size_t>(who - room->seats.data())],
              order[static_cast<size_t>(request.adjust_pos() - 1)]);
    if (int error = player.server.rooms.arrange(room, player, order))
        return error;
    notifyMember(*room, HalvaneMember::Moved, *player.server.player(id)); // the clients swap the two
    return 0;
}

int start(Player& player, const msg::GeneralTeamRoomStartReq& request, msg::GeneralTeamRoomStartRes&)
{
    auto room = roomOf(player, request);
    if (int error = notLeaderError(player, room))
        return error;
    if (!room->isFull() || !room->isReady())
        return ROOM_NOT_READY;
    if (!isOpen(player.server))
        return HALVANE_NOT_OPEN;
    beginMatching(player.server, *room);
    return 0;
}

int cancel(Player& player, const msg::GeneralTeamRoomStartCancelReq& request, msg::GeneralTeamRoomStartCancelRes&)
{
    auto room = roomOf(player, request);
    if (int error = notLeaderError(player, room))
        return error;
    if (isMatching(*room))
        cancelMatching(player.server, *room);
    return 0;
}

/// A bot that is invited comes after some seconds, unless the room is full by then.
void joinAsBotLater(Server& server, int64_t room, int64_t bot)
{
    constexpr int64_t MIN_DELAY = 2, MAX_DELAY = 5;
    server.later(static_cast<double>(server.botRandom.between(MIN_DELAY, MAX_DELAY)), [&server, room, bot] {
        auto found = server.rooms.find(mode, room);
        if (found && found->aim == WAITS && !found->isFull())
            server.rooms.enter(found, *server.player(bot), /*isInvited=*/true);
    });
}

msg::GeneralTeamInviteNotify invitationOf(Player& player, const Room& room)
{
    auto& info = player.info();
    msg::GeneralTeamInviteNotify notice;
    notice.set_kind(HALVANE_TEAM_KIND);
    notice.set_sub_kind(HALVANE_TEAM_SUBKIND);
    notice.set_room_id(std::to_string(room.id));
    auto& leader = *notice.mutable_leader();
    leader.set_owner(info.id());
    fillPlayerInfo(leader, info);
    leader.set_vip(info.vip());
    leader.set_ability(info.ability());
    return notice;
}

int invite(Player& player, const msg::GeneralTeamRoomInviteReq& request, msg::GeneralTeamRoomInviteRes& reply)
{
    auto& server = player.server;
    auto room = server.rooms.of(mode, player);
    if (int error = notLeaderError(player, room))
        return error;
    auto notice = invitationOf(player, *room);
    for (int64_t id : std::set(request.friend_().begin(), request.friend_().end())) {
        auto other = server.player(id);
        if (!other || relationOf(player, id) != Relation::Friend)
            continue;
        reply.add_friend_(id);
        if (!addInvitation(*other, room->id))
            continue;
        if (!isBot(id))
            other->send(notice);
        else if (!fightError(*other))
            joinAsBotLater(server, room->id, id);
    }
    return 0;
}

int talk(Player& player, const msg::GeneralTeamTalkReq& request, msg::GeneralTeamTalkRes&)
{
    if (request.messages_size() != 1)
        return proto::NOT_FOUND;
    return player.server.rooms.say(roomOf(player, request), player, request.messages(0));
}

int fetchTalk(Player& player, const msg::GeneralTeamFetchTalkReq& request, msg::GeneralTeamFetchTalkRes& reply)
{
    if (auto room = roomOf(player, request))
        *reply.mutable_messages() = room->talk.lines();
    return 0;
}

// --- points

const Measure points(
    "halvane",
    [](Player& who, int64_t monday) {
        constexpr int64_t MAXIMUM = 160; // a day
        if (isBot(who))
            return fightError(who) == proto::LEVEL_TOO_LOW ? 0 : simulatedPoints(who, monday, MAXIMUM);
        return pointsIn(who.state.get<save::HalvaneFighter>(), monday);
    },
    thisWeek);

/// The prizes for the ranks of a week. The setting has pairs of a band's last rank and its coins.
std::vector<msg::RankAwardBand> rankPrizes()
{
    std::vector<msg::RankAwardBand> bands;
    int64_t last = 0;
    for (auto& step : tables().getVariable("FINAL_BATTLE_RANK_COINS").pairs()) {
        auto rank = static_cast<int64_t>(step[0]);
        auto& band = bands.emplace_back();
        band.set_rank_down(last + 1);
        band.set_rank_up(rank);
        *band.add_prizes() = makePrize(ITEM_HALVANE_COIN_ENTRY, static_cast<int64_t>(step[1]));
        last = rank;
    }
    return bands;
}

int queryRanking(Player& player, const msg::FinalBattleLadderQueryReq&, msg::FinalBattleLadderQueryRes& reply)
{
    auto columns = [](const Place& place) { return items(place.who->level(), place.value); };
    auto& ladder = *reply.mutable_ladder();
    fill(ladder, player, points, columns);
    if (int64_t rank = rankOf(player, points)) { // unlike in other rankings, the player's own row ends with the rank
        ladder.clear_my_record();
        for (auto& item : items(player.info().id(), player.info().nickname(), ownState(player).score(), rank))
            ladder.mutable_my_record()->add_items(item);
    }
    for (auto& band : rankPrizes())
        *reply.add_rank_award() = band;
    return 0;
}

/// The prize for last week's place comes by mail, once: the second time `markPaid` is false.
void endWeek(Player& player, int64_t monday)
{
    constexpr int64_t MAIL = 134;
    int64_t place = rankOf(player, {points, monday});
    for (auto& band : rankPrizes())
        if (place >= band.rank_down() && place <= band.rank_up() && markPaid(player, MAIL, monday))
            return sendMail(player, {.entry = MAIL, .arguments = {std::to_string(place)}, .prizes = band.prizes()});
}

void beginDay(Player& player)
{
    auto& own = ownState(player);
    own.set_times(setting("FINAL_BATTLE_FREE_TIMES"));
    own.set_bought(0);
    own.clear_invited();
    beginWeekIfNew(own, player.server.now(), [&player](int64_t monday) { endWeek(player, monday); });
}

/// The red dot is on when some of today's fights are left.
void updateRedDots(Player& player)
{
    setRedDot(player.state, proto::RED_HALVANE,
              isOpen(player.server) && player.state.get<save::HalvaneFighter>().times() > 0);
}

int queryState(Player& player, const msg::FinalBattleQueryReq&, msg::FinalBattleQueryRes& reply)
{
    auto& own = ownState(player);
    reply.set_score(own.score());
    reply.set_cnt(own.times());
    reply.set_buy_cnt(own.bought());
    return 0;
}

int buy(Player& player, const msg::FinalBattleBuyCntReq& request, msg::FinalBattleBuyCntRes& reply)
{
    auto& own = ownState(player);
    if (int error = buyTimes(player, FINAL_BATTLE_FIGHTS, own.bought(), request.buy_cnt()))
        return error;
    own.set_bought(own.bought() + request.buy_cnt());
    own.set_times(own.times() + request.buy_cnt());
    reply.set_cnt(own.times());
    reply.set_buy_cnt(own.bought());
    return 0;
}

int queryReports(Player& player, const msg::FinalBattleFightReportQueryReq&, msg::FinalBattleFightReportQueryRes& reply)
{
    auto& reports = ownState(player).reports();
    for (auto report = reports.rbegin(); report != reports.rend(); report++)
        *reply.add_report() = *report;
    return 0;
}

Feature feature(FUNCTION_HALVANE, [] {
    registerTimeFields<save::HalvaneFighter>({"invited.value"});
    registerTimeFields<save::HalvaneFighter>({"shadows_from"}, [](int64_t now) { return now + FILL_COOLDOWN; });
    at(Moment::SignedIn, forgetList);
    at(Moment::NewDay, beginDay);
    at(Moment::Settled, updateRedDots);
    on<msg::GeneralTeamCreateRoomReq>(create);
    on<msg::GeneralTeamQuickEnterReq>(enterAny);
    on<msg::GeneralTeamJoinRoomReq>(enter);
    on<msg::GeneralTeamRoomDetailQueryReq>(queryRoom);
    on<msg::GeneralTeamRoomListQueryReq>(list);
    on<msg::GeneralTeamLeaveFuncReq>(leaveList);
    on<msg::GeneralTeamLeaveRoomReq>(leave);
    on<msg::GeneralTeamReadyReq>(setReady);
    on<msg::GeneralTeamRoomRobotCdReq>(queryFillCooldown);
    on<msg::GeneralTeamFillRoomReq>(fillRoom);
    on<msg::GeneralTeamRoomRuleAdjustReq>(adjust);
    on<msg::GeneralTeamRoomKickReq>(kickMember);
    on<msg::GeneralTeamRoomPosAdjustReq>(moveMember);
    on<msg::GeneralTeamRoomStartReq>(start);
    on<msg::GeneralTeamRoomStartCancelReq>(cancel);
    on<msg::GeneralTeamRoomInviteReq>(invite);
    on<msg::GeneralTeamTalkReq>(talk);
    on<msg::GeneralTeamFetchTalkReq>(fetchTalk);
    on<msg::FinalBattleQueryReq>(queryState);
    on<msg::FinalBattleBuyCntReq>(buy);
    on<msg::FinalBattleLadderQueryReq>(queryRanking);
    on<msg::FinalBattleFightReportQueryReq>(queryReports);
});

}

}
