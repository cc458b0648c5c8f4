#include "app/rules/teams.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/activities.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/tasks.h"
#include "app/rules/bonusHours.h"
#include "app/rules/protocol.h"
#include "app/rules/reddots.h"
#include "app/rules/rooms.h"
#include "message/team.pb.h"
#include "save/teams.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/buying.h"
#include "server/changes.h"
#include "server/fights.h"
#include "server/fillPlayerInfo.h"
#include "server/friends.h"
#include "server/guild.h"
#include "server/keepNewest.h"
#include "server/multipliers.h"
#include "server/replyFromState.h"
#include "server/tasks.h"
#include "server/team_fights.h"
#include "table/stages.pb.h"
#include "vz/Clock.h"
#include "vz/ranges.h"

namespace server {

namespace {

/// The player's state: how many fights are left today, and how far the road is open.
auto& ownState(Player& player)
{
    return player.state.change<msg::TeamInfoRes>();
}

auto& fightsOf(Player& player)
{
    return player.state.change<save::TeamFights>();
}

const table::TeamstageInfo* nextStage(const table::TeamstageInfo& stage)
{
    for (auto& row : tables().getTable<table::TeamstageInfo>())
        if (row.last_stage() == stage.entry()) // in this table, it is the stage before
            return &row;
    return nullptr;
}

/// Stages are unlocked one after the other. The player's `last_stage` is the furthest that is open; 0 when all are.
bool isUnlocked(Player& player, const table::TeamstageInfo& stage)
{
    auto furthest = tables().getTeamStageInfo(player.state.get<msg::TeamInfoRes>().last_stage());
    return !furthest || stage.idx() <= furthest->idx();
}

/// 0, or why the player can't go there.
int stageError(Player& player, int64_t entry)
{
    auto stage = tables().getTeamStageInfo(entry);
    if (!stage)
        return proto::NOT_FOUND;
    if (player.level() < stage->unlock_level())
        return proto::LEVEL_TOO_LOW;
    return isUnlocked(player, *stage) ? 0 : TEAM_STAGE_LOCKED;
}

// --- notifications

/// For the list of members, and for notifications of new ones, which have the same fields.
template<class Record>
void describe(Player& player, Record& record)
{
    auto& info = player.info();
    record.set_guid(info.guid());
    record.set_ggid(guidOf(player.stats().guild_id(), info.district()));
    fillPlayerInfo(record, info);
    record.set_ability(info.ability());
    record.set_model(figureOf(player));
}

void describe(Server& server, const Room& room, msg::TeamRoomInfo& told)
{
    told.set_room_id(room.id);
    told.set_stage_entry(room.aim);
    told.set_leader_guid(server.player(room.leader)->info().guid());
    told.set_only_guild(room.isForGuild);
    told.set_auto_begin(room.autoStarts);
    for (size_t k = 0; k < room.seats.size(); k++) {
        auto& seat = room.seats[k];
        if (!seat.player)
            continue;
        auto& member = *told.add_member_info();
        describe(*server.player(seat.player), member);
        member.set_position(static_cast<int64_t>(k));
        member.set_ready(seat.isReady);
        if (seat.isGhost) // a copy of a member, who fights on a free seat
            member.set_is_ghost(true);
    }
}

void changed(Room& room, RoomChange change, Player& who)
{
    constexpr std::pair<RoomChange, TeamMember> TOLD[] = {
        {RoomChange::Joined, TeamMember::Joined}, {RoomChange::Left, TeamMember::Left},
        {RoomChange::Ready, TeamMember::Ready},   {RoomChange::NotReady, TeamMember::NotReady},
        {RoomChange::Kicked, TeamMember::Kicked}, {RoomChange::Ghost, TeamMember::Ghost}};
    auto told = std::ranges::find(TOLD, change, &std::pair<RoomChange, TeamMember>::first);
    if (told == std::end(TOLD))
        return; // clients see by themselves who leads
    msg::TeamRoomPlayerChangeNotify notice;
    describe(who, notice);
    notice.set_catalog(static_cast<int64_t>(told->second));
    bool knowsByReply = change == RoomChange::Joined;
    who.server.rooms.send(room, notice, knowsByReply ? &who : nullptr);
    if (change == RoomChange::Kicked) // no longer in the room
        who.send(notice);
}

void start(Server& server, Room& room);
const RoomMode mode{.seats = TEAM_SEATS, .changed = changed, .start = start, .firstSeatLeads = true};

Room* roomOf(Player& player)
{
    return player.server.rooms.of(mode, player);
}

void notifySettings(Server& server, const Room& room, const google::protobuf::RepeatedField<int64_t>& order = {})
{
    msg::TeamRoomStatusChangeNotify notice;
    notice.set_only_guild(room.isForGuild);
    notice.set_auto_begin(room.autoStarts);
    *notice.mutable_new_order() = order;
    server.rooms.send(room, notice);
}

// --- the fight

/// Deals three different cards, of which the player may keep one.
void dealCards(Player& player)
{
    constexpr int64_t CARD = 442010; // drop
    constexpr int MAX_TRIES = 100;
    auto& cards = *fightsOf(player).mutable_cards();
    if (!cards.empty())
        player.give(cards[0].category(), cards[0].refer(), cards[0].amount()); // disconnected before the choice
    cards.Clear();
    for (int tries = 0; tries < MAX_TRIES && cards.size() < TEAM_CARDS; tries++)
        for (auto& card : roll(player.server, CARD, player.level()))
            if (std::ranges::find(cards, card.refer(), &msg::ClientPrizeEntry::refer) == cards.end())
                *cards.Add() = card;
}

/// How many times the usual prizes there are now.
int64_t bonusNow(Server& server)
{
    return prizeFactor(server, ACTIVITY_TEAM) * (isBonusNow(TEAM_BONUS_HOURS, server.now()) ? 2 : 1);
}

Prizes usualPrizes(Player& player, const table::TeamstageInfo& stage)
{
    auto prizes = roll(player.server, stage.visible_drops(), player.level());
    multiply(prizes, bonusNow(player.server));
    return prizes;
}

/// Gives a player the prizes of a win, and deals the cards. The first win of a stage brings more than the others.
Prizes givePrizes(Player& player, const table::TeamstageInfo& stage)
{
    auto& own = ownState(player);
    auto prizes = usualPrizes(player, stage);
    if (!vz::contains(own.stages(), stage.entry())) {
        own.add_stages(stage.entry());
        for (auto& prize : roll(player.server, stage.first_drop(), player.level())) {
            prize.set_extra(1); // the bonus doesn't multiply it, and the client shows that
            *prizes.Add() = prize;
        }
    }
    player.give(prizes);
    dealCards(player);
    return prizes;
}

void unlockNextStage(Player& player, const table::TeamstageInfo& stage)
{
    auto& own = ownState(player);
    auto passed = tables().getTeamStageInfo(own.passed_stage());
    if (!passed || passed->idx() < stage.idx())
        own.set_passed_stage(stage.entry());
    if (own.last_stage() != stage.entry())
        return;
    auto next = nextStage(stage);
    own.set_last_stage(next ? next->entry() : 0);
}

void addLogEntry(Player& player, const table::TeamstageInfo& stage, const msg::TeamFightResult& result)
{
    constexpr int KEPT = 10;
    auto& own = fightsOf(player);
    own.set_last_id(own.last_id() + 1);
    auto& fight = *own.add_log();
    *fight.mutable_result() = result;
    auto& row = *fight.mutable_row();
    row.set_record_id(own.last_id());
    row.set_stage_entry(stage.entry());
    row.set_created(player.server.now());
    row.set_win(result.win());
    for (auto& each : result.players())
        row.add_names(each.name());
    keepNewest(*own.mutable_log(), KEPT);
}

/// Sets the prizes of the player on that lane. The message has fields of its own for each lane.
void setPrizes(msg::TeamFightResult& result, size_t lane, const Prizes& prizes, bool isDouble)
{
    switch (lane) {
    case 0:
        *result.mutable_prizes_up() = prizes;
        return result.set_extra_up(isDouble);
    case 1:
        *result.mutable_prizes_mid() = prizes;
        return result.set_extra_mid(isDouble);
    default:
        *result.mutable_prizes_down() = prizes;
        result.set_extra_down(isDouble);
    }
}

/// Each member pays with one of their own fights, and gets prizes of their own. Members without fights left only help.
void endFight(Player& player, const table::TeamstageInfo& stage, msg::TeamFightResult& result, size_t lane)
{
    auto& own = ownState(player);
    bool isPaid = own.rest_fight_times() > 0;
    own.set_rest_fight_times(std::max<int64_t>(0, own.rest_fight_times() - 1));
    count(player, TASK_TEAM);
    if (!result.win())
        return;
    if (isPaid)
        setPrizes(result, lane, givePrizes(player, stage), bonusNow(player.server) > 1);
    unlockNextStage(player, stage);
}

/// Gives each player the prizes, and when everybody's are known logs the fight. Ghosts, the copies of a player, get
/// none.
void endFightForAll(Server& server, const table::TeamstageInfo& stage, const std::vector<TeamLane>& lanes,
                    msg::TeamFightResult& result)
{
    for (size_t lane = 0; lane < lanes.size(); lane++) {
        auto& player = lanes[lane].player;
        if (!player || lanes[lane].isGhost())
            continue;
        if (!isBot(*player))
            server.change(*player, [&] {
                endFight(*player, stage, result, lane);
                return 0;
            });
        else if (result.win()) // a bot gets nothing, but the players see prizes for it, too
            setPrizes(result, lane, usualPrizes(*player, stage), bonusNow(server) > 1);
    }
    for (auto& lane : lanes)
        if (lane.player && !lane.isGhost() && !isBot(*lane.player))
            server.change(*lane.player, [&] {
                addLogEntry(*lane.player, stage, result);
                return 0;
            });
}

/// The players and ghosts who fight, each on the lane of their seat. A player may have several ghosts, so they are
/// numbered.
std::vector<TeamLane> lanesOf(Server& server, const Room& room)
{
    std::vector<TeamLane> lanes;
    std::map<int64_t, int> copies; // how many each player has so far
    for (auto& seat : room.seats)
        lanes.push_back({.player = seat.player ? server.player(seat.player) : nullptr,
                         .copyNumber = seat.isGhost ? ++copies[seat.player] : 0});
    return lanes;
}

/// Fights the stage, and shows all members the result.
void start(Server& server, Room& room)
{
    auto stage = tables().getTeamStageInfo(room.aim);
    auto lanes = lanesOf(server, room);
    auto result = stage ? fightStage(*stage, lanes) : std::nullopt;
    msg::TeamFightResultNotify notice;
    if (!result) {
        notice.set_fight_error(proto::FIGHT_REFUSED);
        return server.rooms.send(room, notice);
    }
    endFightForAll(server, *stage, lanes, *result);
    *notice.mutable_result() = *result;
    server.rooms.resetReady(room);
    room.lastFightBegan = vz::Clock::get().now(); // clients begin to show it now
    // `sendNotification` also reaches members whose connection is just broken: they have got prizes.
    for (auto& member : server.rooms.members(room))
        member->sendNotification(std::make_unique<msg::TeamFightResultNotify>(notice));
    if (std::exchange(room.autoStarts, false))
        notifySettings(server, room); // the team doesn't start again by itself before everybody is back
}

// --- requests

template<class Reply>
int replyWithRoom(Player& player, Reply& reply, int error)
{
    if (!error)
        describe(player.server, *roomOf(player), *reply.mutable_room_info());
    return error;
}

int open(Player& player, const msg::TeamCreateRoomReq& request, msg::TeamCreateRoomRes& reply)
{
    int error = stageError(player, request.stage_entry());
    return replyWithRoom(player, reply, error ? error : player.server.rooms.open(mode, request.stage_entry(), player));
}

int enter(Player& player, const msg::TeamEnterRoomReq& request, msg::TeamEnterRoomRes& reply)
{
    auto room = player.server.rooms.find(mode, request.room_id());
    int error = room ? stageError(player, room->aim) : ROOM_GONE;
    return replyWithRoom(player, reply, error ? error : player.server.rooms.enter(room, player));
}

int enterAny(Player& player, const msg::TeamQuickEnterReq& request, msg::TeamQuickEnterRes& reply)
{
    int error = stageError(player, request.stage_entry());
    return replyWithRoom(player, reply,
                         error ? error : player.server.rooms.enterAny(mode, request.stage_entry(), player));
}

int quit(Player& player, const msg::TeamQuitReq&, msg::TeamQuitRes&)
{
    return player.server.rooms.leave(mode, player);
}

int kickMember(Player& player, const msg::TeamKickReq& request, msg::TeamKickRes&)
{
    return player.server.rooms.kickMember(roomOf(player), player, idOf(request.guid()));
}

/// Puts a copy of the leader on a free seat. Other members can't have any: after a fight everybody but the leader has
/// to get ready again, which a ghost can't.
int addGhost(Player& player, Room* room, int64_t seat)
{
    if (room && room->leader != player.info().id())
        return ROOM_LEADER_ONLY;
    if (!player.pay({{ITEM_DIAMOND_ENTRY, setting("TEAMSTAGE_GHOST_COST")}}))
        return proto::NOT_ENOUGH;
    return player.server.rooms.addGhost(room, player, static_cast<size_t>(std::max<int64_t>(0, seat - 1)));
}

/// The fight comes after the reply, because it changes the state of all members.
int startFight(Player& player, Room* room)
{
    if (!room)
        return ROOM_GONE;
    if (room->leader != player.info().id())
        return ROOM_LEADER_ONLY;
    if (room->taken() < 2)
        return ROOM_TOO_FEW;
    if (room->hasFightJustBegun()) // a second tap
        return 0;
    if (!room->isReady())
        return ROOM_NOT_READY;
    auto& server = player.server;
    server.later(0, [&server, id = room->id] {
        if (auto room = server.rooms.find(mode, id); room && room->isReady() && !room->hasFightJustBegun())
            start(server, *room);
    });
    return 0;
}

/// One message for three buttons: a ghost for a free seat, the start, and getting ready.
int ready(Player& player, const msg::TeamReadyReq& request, msg::TeamReadyRes&)
{
    auto room = roomOf(player);
    if (request.ghost_seat())
        return addGhost(player, room, request.ghost_seat());
    return request.start() ? startFight(player, room) : player.server.rooms.setReady(room, player, request.ready());
}

/// Sets the order of the seats, for whom the room is open, and whether it starts by itself.
int arrange(Player& player, const msg::TeamRoomSettingReq& request, msg::TeamRoomSettingRes&)
{
    auto room = roomOf(player);
    std::vector<size_t> order;
    for (int64_t seat : request.new_order())
        order.push_back(static_cast<size_t>(seat - 1));
    if (int error = player.server.rooms.arrange(room, player, order))
        return error;
    room->isForGuild = request.only_guild();
    room->autoStarts = request.auto_begin();
    notifySettings(player.server, *room, request.new_order());
    return 0;
}

/// A room in the list from which the player chooses.
msg::TeamRoomSummary summaryOf(const Room& room, Player& player)
{
    auto& server = player.server;
    auto& leader = server.player(room.leader)->info();
    msg::TeamRoomSummary summary;
    summary.set_room_id(room.id);
    summary.set_leader(leader.guid());
    summary.set_name(leader.nickname());
    summary.set_level(leader.level());
    summary.set_avatar(leader.avatar());
    summary.set_ability(leader.ability());
    for (int64_t member : room.shownMembers()) { // without the bot that would leave for this player
        summary.add_avatars(server.player(member)->info().avatar());
        if (relationOf(player, member) == Relation::Friend)
            summary.set_has_friend(true);
    }
    summary.set_number(summary.avatars_size());
    return summary;
}

/// The player's own room, and those that gather for a stage.
int query(Player& player, const msg::TeamQueryReq& request, msg::TeamQueryRes& reply)
{
    auto& server = player.server;
    reply.set_rest_times(ownState(player).rest_fight_times());
    reply.set_in_room(roomOf(player) != nullptr);
    if (reply.in_room())
        describe(server, *roomOf(player), *reply.mutable_room_info());
    if (stageError(player, request.stage_entry()))
        return 0; // rooms of a locked stage aren't listed
    for (auto room : server.rooms.list(mode, request.stage_entry(), player))
        *reply.add_list() = summaryOf(*room, player);
    return 0;
}

int queryRoom(Player& player, const msg::TeamQueryRoomInfoReq&, msg::TeamQueryRoomInfoRes& reply)
{
    auto room = roomOf(player);
    reply.set_in_room(room != nullptr);
    if (room)
        describe(player.server, *room, *reply.mutable_room_info());
    return 0;
}

int countRooms(Player& player, const msg::TeamRoomCntReq&, msg::TeamRoomCntRes& reply)
{
    for (auto& stage : tables().getTable<table::TeamstageInfo>())
        if (!stageError(player, stage.entry()))
            (*reply.mutable_room_cnt())[stage.entry()] = player.server.rooms.count(mode, stage.entry());
    return 0;
}

int talk(Player& player, const msg::TeamTalkReq& request, msg::TeamTalkRes&)
{
    if (request.messages_size() != 1)
        return proto::NOT_FOUND;
    return player.server.rooms.say(roomOf(player), player, request.messages(0));
}

int fetchTalk(Player& player, const msg::FetchTeamTalkReq&, msg::FetchTeamTalkRes& reply)
{
    if (auto room = roomOf(player))
        *reply.mutable_messages() = room->talk.lines();
    return 0;
}

int buy(Player& player, const msg::TeamBuyChallengeReq& request, msg::TeamBuyChallengeRes& reply)
{
    auto& own = ownState(player);
    if (int error = buyTimes(player, TEAM_STAGE_FIGHTS, own.buy_cnt(), request.num()))
        return error;
    own.set_buy_cnt(own.buy_cnt() + request.num());
    own.set_rest_fight_times(own.rest_fight_times() + request.num());
    reply.set_buy_cnt(own.buy_cnt());
    reply.set_rest_fight_times(own.rest_fight_times());
    return 0;
}

int queryLog(Player& player, const msg::TeamLogReq&, msg::TeamLogRes& reply)
{
    auto& log = fightsOf(player).log();
    for (auto fight = log.rbegin(); fight != log.rend(); fight++)
        *reply.add_logs() = fight->row();
    return 0;
}

int queryRecord(Player& player, const msg::TeamFightRecordReq& request, msg::TeamFightRecordRes& reply)
{
    for (auto& fight : fightsOf(player).log())
        if (fight.row().record_id() == request.record_id())
            *reply.mutable_fight_result() = fight.result();
    if (!reply.has_fight_result())
        return proto::NOT_FOUND;
    for (auto& fight : *reply.mutable_fight_result()->mutable_fight_result())
        if (!hasReport(player.server, fight.report_id())) // too old to be watched
            fight.clear_report_id();
    return 0;
}

int openCard(Player& player, const msg::TeamOpenCardReq& request, msg::TeamOpenCardRes& reply)
{
    auto& cards = *fightsOf(player).mutable_cards();
    if (cards.empty())
        return proto::ALREADY_DONE;
    if (request.index() < 0 || request.index() >= cards.size())
        return proto::NOT_FOUND;
    auto& card = cards[static_cast<int>(request.index())];
    player.give(card.category(), card.refer(), card.amount());
    reply.set_index(request.index());
    *reply.mutable_cards() = cards;
    cards.Clear();
    return 0;
}

// --- day by day

void beginDay(Player& player)
{
    auto& own = ownState(player);
    own.set_rest_fight_times(setting("TEAMSTAGE_FIGHT_NUM"));
    own.set_buy_cnt(0);
    auto stages = tables().getTable<table::TeamstageInfo>();
    if (!own.has_last_stage() && !stages.empty()) // from the start, the first stage is open
        own.set_last_stage(stages.begin()->entry());
}

void updateRedDots(Player& player)
{
    auto stages = tables().getTable<table::TeamstageInfo>();
    bool isOpen = !stages.empty() && stageError(player, stages.begin()->entry()) == 0;
    setRedDot(player.state, proto::RED_TEAM, isOpen && player.state.get<msg::TeamInfoRes>().rest_fight_times() > 0);
}

Feature feature(FUNCTION_TEAM, [] {
    on<msg::TeamCreateRoomReq>(open);
    on<msg::TeamEnterRoomReq>(enter);
    on<msg::TeamQuickEnterReq>(enterAny);
    on<msg::TeamQuitReq>(quit);
    on<msg::TeamKickReq>(kickMember);
    on<msg::TeamReadyReq>(ready);
    on<msg::TeamRoomSettingReq>(arrange);
    on<msg::TeamQueryReq>(query);
    on<msg::TeamQueryRoomInfoReq>(queryRoom);
    on<msg::TeamRoomCntReq>(countRooms);
    on<msg::TeamTalkReq>(talk);
    on<msg::FetchTeamTalkReq>(fetchTalk);
    on(replyFromState<msg::TeamInfoReq, msg::TeamInfoRes>);
    on<msg::TeamBuyChallengeReq>(buy);
    on<msg::TeamLogReq>(queryLog);
    on<msg::TeamFightRecordReq>(queryRecord);
    on<msg::TeamOpenCardReq>(openCard);
    at(Moment::NewDay, beginDay);
    at(Moment::Settled, updateRedDots);
});

}

}
