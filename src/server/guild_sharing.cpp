#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/guild.h"
#include "app/manager/constants/items.h"
#include "app/rules/protocol.h"
#include "app/rules/redPackets.h"
#include "app/rules/reddots.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/changes.h"
#include "server/days.h"
#include "server/guild.h"
#include "server/refusals.h"
#include "server/timeFields.h"
#include "table/guild.pb.h"
#include "table/heroes.pb.h"
#include "vz/Date.h"
#include <numeric>

namespace server {

namespace {

/// What a player has given, asked for and claimed today.
save::GuildGifts& ownState(Player& player)
{
    return player.state.change<save::GuildGifts>();
}

/// What the members of the player's guild share. Null without a guild.
save::GuildShares* sharesOf(Player& player)
{
    int64_t guild = guildIdOf(player);
    return guild ? &player.server.state.change<save::GuildShares>(guild) : nullptr;
}

/// The same for reading; empty without a guild. For what runs after every request, as `sharesOf` copies all of it.
const save::GuildShares& sharesToRead(Player& player)
{
    return player.server.state.get<save::GuildShares>(guildIdOf(player));
}

std::vector<std::shared_ptr<Player>> guildBots(Player& player)
{
    return player.server.bots.ofGuild(guildIdOf(player));
}

void sendToOthers(Player& player, const Message& message)
{
    for (auto& other : otherOnlineMembers(player))
        other->send(message);
}

// --- stones for each other. Players know a hero's stones as wicks

/// How many stones of a hero members can ask for, and what helpers get. A hero's stones are an item with the number of
/// the hero.
const table::GuildExchangeInfo* exchangeRowOf(int64_t hero)
{
    auto row = tables().getHeroInfoByEntry(hero);
    // That table calls a hero's quality `talent`.
    return row ? tables().getGuildExchangeConfigByTalent(row->quality()) : nullptr;
}

/// A member's request for stones, which has the member's id; null when there is none.
msg::GuildExchange* exchangeOf(save::GuildShares& shares, int64_t owner)
{
    auto& all = *shares.mutable_exchanges();
    auto found = std::ranges::find(all, owner, &msg::GuildExchange::id);
    return found == all.end() ? nullptr : &*found;
}

/// Adds a request, and shows it on the open screens of the other members of the player's guild.
void addRequest(Player& player, save::GuildShares& shares, int64_t owner, int64_t hero)
{
    auto known = exchangeOf(shares, owner);
    auto& exchange = known ? *known : *shares.add_exchanges();
    exchange.Clear();
    exchange.set_id(owner);
    exchange.set_hero_stone(hero);
    exchange.set_rest_cnt(exchangeRowOf(hero)->stone_get());
    exchange.set_created(player.server.now());
    msg::GuildNewExchangeNotify notify;
    *notify.mutable_exchange() = exchange;
    sendToOthers(player, notify);
}

void removeRequestsOfLeavers(const save::Guild& guild, save::GuildShares& shares)
{
    auto& all = *shares.mutable_exchanges();
    auto hasLeft = [&](auto& exchange) { return !guild.jobs().contains(exchange.id()); };
    all.erase(std::remove_if(all.begin(), all.end(), hasLeft), all.end());
}

/// The heroes for whose stones members can ask.
std::vector<int64_t> heroesToAskFor()
{
    std::vector<int64_t> heroes;
    for (auto& row : tables().getCanActiveHero())
        if (exchangeRowOf(row.entry()))
            heroes.push_back(row.entry());
    return heroes;
}

/// Lets a few bots of the guild ask for stones. They ask again when they have got all, or after a day.
void requestAsBots(Player& player, save::GuildShares& shares)
{
    constexpr size_t MAX_REQUESTS = 3;
    auto bots = guildBots(player);
    auto heroes = heroesToAskFor();
    for (size_t i = 0; i < std::min(MAX_REQUESTS, bots.size()) && !heroes.empty(); i++) {
        int64_t bot = bots[i]->info().id();
        auto request = exchangeOf(shares, bot);
        bool isOpen = request && request->rest_cnt() > 0 && request->created() + vz::DAY > player.server.now();
        if (!isOpen)
            addRequest(player, shares, bot, player.server.botRandom.oneOf(heroes));
    }
}

/// Tells how many stones a request still asks for.
msg::GuildExchangeNotify updateOf(const msg::GuildExchange& exchange)
{
    msg::GuildExchangeNotify notify;
    notify.set_valid(true); // else the client would remove the request
    *notify.mutable_exchange() = exchange;
    return notify;
}

/// Tells the owner of a request who has helped: at once, or when the owner next looks. Bots never look.
void notifyOfHelp(Player& owner, const std::string& helper, int64_t stone, bool atOnce)
{
    if (isBot(owner))
        return;
    if (!atOnce) {
        auto& kept = *ownState(owner).add_helpers();
        kept.set_name(helper);
        kept.set_cnt(1);
        return;
    }
    auto shares = sharesOf(owner);
    if (auto own = shares ? exchangeOf(*shares, owner.info().id()) : nullptr)
        owner.send(updateOf(*own));
    msg::GuildExchangeOwnerNotify notify;
    notify.set_hero_stone(stone);
    auto& one = *notify.add_helper_list();
    one.set_name(helper);
    one.set_cnt(1);
    owner.send(notify);
}

/// How many stones bots would have sent by now, minus those that have come. 0 if the player waits for none.
int64_t dueStones(Player& player)
{
    constexpr int64_t UNTIL_HELP = 900; // seconds until a bot sends the next stone
    auto& requests = sharesToRead(player).exchanges();
    auto own = std::ranges::find(requests, player.info().id(), &msg::GuildExchange::id);
    if (own == requests.end() || own->rest_cnt() <= 0)
        return 0;
    return (player.server.now() - own->created()) / UNTIL_HELP - own->progress();
}

/// Gives the stones that bots have sent since the player asked for them.
void receiveStones(Player& player, bool notifiesAtOnce)
{
    int64_t due = dueStones(player);
    auto others = due > 0 ? guildBots(player) : std::vector<std::shared_ptr<Player>>();
    if (others.empty())
        return;
    auto own = exchangeOf(*sharesOf(player), player.info().id());
    for (; due > 0 && own->rest_cnt() > 0; due--) {
        own->set_rest_cnt(own->rest_cnt() - 1);
        own->set_progress(own->progress() + 1);
        player.add(own->hero_stone(), 1);
        notifyOfHelp(player, player.server.botRandom.oneOf(others)->info().nickname(), own->hero_stone(),
                     notifiesAtOnce);
    }
}

void receiveNow(Player& player)
{
    bool isOnline = !player.connection.expired();
    receiveStones(player, isOnline);
}

/// Gives the stones that came while the player was away. The client lists them when the exchange opens.
void receiveMissedStones(Player& player)
{
    receiveStones(player, /*notifiesAtOnce=*/false);
}

int queryExchanges(Player& player, const msg::GuildExchangeQueryReq&, msg::GuildExchangeQueryRes& reply)
{
    auto shares = sharesOf(player);
    if (!shares)
        return proto::NOT_FOUND;
    removeRequestsOfLeavers(*guildOf(player), *shares);
    requestAsBots(player, *shares);
    reply.set_rest_support(setting("GUILD_EXCHANGE_GIVE_LIMIT") - ownState(player).given());
    *reply.mutable_exchanges() = shares->exchanges();
    reply.mutable_helper_outline()->Swap(ownState(player).mutable_helpers()); // told once
    if (auto own = exchangeOf(*shares, player.info().id()))
        reply.set_hero_stone(own->hero_stone());
    reply.set_my_created(ownState(player).asked());
    return 0;
}

int askForStones(Player& player, const msg::GuildExchangeActiveReq& request, msg::GuildExchangeActiveRes& reply)
{
    auto shares = sharesOf(player);
    if (!shares || !player.hero(request.hero_entry()) || !exchangeRowOf(request.hero_entry()))
        return proto::NOT_FOUND;
    if (player.server.now() < ownState(player).asked() + setting("GUILD_EXCHANGE_CD"))
        return proto::NOT_YET;
    addRequest(player, *shares, player.info().id(), request.hero_entry());
    ownState(player).set_asked(player.server.now());
    reply.set_my_created(ownState(player).asked());
    return 0;
}

/// Hands a stone to the member who has asked for it, and shows the guild how many are still wanted.
void handOverStone(Player& helper, msg::GuildExchange& exchange)
{
    exchange.set_rest_cnt(exchange.rest_cnt() - 1);
    exchange.set_progress(exchange.progress() + 1);
    if (auto owner = helper.server.player(exchange.id()))
        helper.server.change(*owner, [&] {
            owner->add(exchange.hero_stone(), 1);
            notifyOfHelp(*owner, helper.info().nickname(), exchange.hero_stone(), !owner->connection.expired());
            return 0;
        });
    sendToOthers(helper, updateOf(exchange));
}

/// The player gives a stone to another member, and gets a prize for it.
int give(Player& player, const msg::GuildExchangeGiveReq& request, msg::GuildExchangeGiveRes& reply)
{
    auto shares = sharesOf(player);
    auto exchange = shares ? exchangeOf(*shares, request.ex_id()) : nullptr;
    auto terms = exchange ? exchangeRowOf(exchange->hero_stone()) : nullptr;
    int64_t limit = setting("GUILD_EXCHANGE_GIVE_LIMIT");
    if (!terms || exchange->id() == player.info().id())
        return proto::NOT_FOUND;
    if (exchange->rest_cnt() <= 0)
        return HE_HAS_ALL_WICKS;
    if (ownState(player).given() >= limit)
        return GAVE_ENOUGH_TODAY;
    if (!player.pay({{exchange->hero_stone(), 1}}))
        return proto::NOT_ENOUGH;
    handOverStone(player, *exchange);
    ownState(player).set_given(ownState(player).given() + 1);
    player.give(roll(player.server, terms->drop(), player.level()));
    reply.set_rest_support(limit - ownState(player).given());
    reply.set_ex_id(exchange->id());
    return 0;
}

// --- red packets

const table::GuildLevelInfo* levelOf(const save::Guild& guild)
{
    return tables().getGuildLevelConfigByLevel(guild.record().level());
}

/// When the guild's own packets came last. They come at a set hour and can be claimed until the next evening.
int64_t lastPacketTime(const Server& server)
{
    auto hours = tables().getVariable("GUILD_RED_PACKETS_TIME").numbers();
    auto eveningOf = [&](int64_t day) { return vz::momentOn(day, hours.empty() ? 0 : static_cast<int64_t>(hours[0])); };
    int64_t today = vz::startOfDay(server.now()), evening = eveningOf(today);
    return server.now() < evening ? eveningOf(dayAfter(today, -1)) : evening;
}

/// The kinds of the guild's own packets that the player has claimed since they last came.
auto& claimedSinceEvening(Player& player)
{
    auto& gifts = ownState(player);
    if (int64_t evening = lastPacketTime(player.server); gifts.evening() != evening) {
        gifts.set_evening(evening);
        gifts.clear_welfare();
    }
    return *gifts.mutable_welfare();
}

bool hasClaimed(Player& player, const table::GuildRedPacketsInfo& kind)
{
    return std::ranges::count(claimedSinceEvening(player), kind.id()) > 0;
}

/// Whether the guild's level gives all members a packet of that kind each day.
bool isWelfareOf(const save::Guild& guild, const table::GuildRedPacketsInfo& kind)
{
    return kind.class_() == GUILD_WELFARE_CLASS && kind.guild_level() <= guild.record().level();
}

int queryWelfare(Player& player, const msg::GuildRedPacketsSysQueryReq&, msg::GuildRedPacketsSysQueryRes& reply)
{
    auto guild = guildOf(player);
    if (!guild)
        return proto::NOT_FOUND;
    for (auto& kind : tables().getTable<table::GuildRedPacketsInfo>()) {
        if (!isWelfareOf(*guild, kind))
            continue;
        auto& packet = *reply.add_red_packets();
        packet.mutable_record_info()->set_red_packet_id(kind.id());
        packet.mutable_record_info()->set_red_packet_entry(kind.id());
        packet.mutable_record_info()->set_red_packet_deadline(lastPacketTime(player.server) + vz::DAY);
        packet.set_is_receive(hasClaimed(player, kind));
    }
    return 0;
}

/// What is in such packets.
int64_t itemIn(const table::GuildRedPacketsInfo& kind)
{
    return kind.red_packet_type(); // the number of an item, in spite of its name
}

/// Takes the player's share of one of the guild's own packets.
int claimWelfare(Player& player, const msg::GuildRedPacketsSysGetReq& request, msg::GuildRedPacketsSysGetRes& reply)
{
    auto guild = guildOf(player);
    auto kind = tables().getGuildRedPacketsConfigById(request.red_packet_id());
    if (!guild || !kind || kind->class_() != GUILD_WELFARE_CLASS)
        return proto::NOT_FOUND;
    if (kind->guild_level() > guild->record().level())
        return proto::LEVEL_TOO_LOW;
    if (hasClaimed(player, *kind))
        return proto::ALREADY_DONE;
    claimedSinceEvening(player).Add(kind->id());
    player.give(TYPE_ITEM, itemIn(*kind), welfareShare(*kind, levelOf(*guild)), reply.mutable_red_award());
    reply.set_red_packet_id(request.red_packet_id());
    return 0;
}

msg::GuildRedPacket describe(const save::GuildPacket& packet)
{
    auto told = packet.info();
    told.set_rest_cnt(packet.shares_size());
    return told;
}

save::GuildPacket& addPacket(Server& server, const save::Guild& guild, save::GuildShares& shares,
                             const table::GuildRedPacketsInfo& kind, const std::string& name)
{
    auto& packet = *shares.add_packets();
    packet.mutable_info()->set_red_packet_id(server.newId());
    packet.mutable_info()->set_red_packet_entry(kind.id());
    packet.mutable_info()->set_red_packet_deadline(server.now() + vz::DAY);
    packet.mutable_info()->set_name(name);
    packet.mutable_info()->set_is_grant(true); // the others see that it is new
    int64_t rest = packetValue(kind, levelOf(guild));
    for (int64_t left = kind.red_packet_num(); left > 0; left--) { // random shares, on average equal ones
        int64_t share = left == 1 ? rest : server.botRandom.between(1, std::max<int64_t>(1, 2 * rest / left - 1));
        packet.add_shares(share);
        rest -= share;
    }
    return packet;
}

bool isOver(const save::GuildPacket& packet, const Server& server)
{
    return packet.info().red_packet_deadline() <= server.now();
}

/// Packets of bots end at midnight, those of players a full day after they were given.
bool isFromBot(const save::GuildPacket& packet)
{
    int64_t end = packet.info().red_packet_deadline();
    return end == vz::startOfDay(end);
}

/// Removes packets that are over. Every day, bots of the guild give one of each kind. Those end at midnight: if they
/// lasted for a full day, players who come at about the same time each day would often find only the old ones.
void renewPackets(Player& player, save::GuildShares& shares)
{
    auto& packets = *shares.mutable_packets();
    auto hasToGo = [&](auto& packet) { return isOver(packet, player.server); };
    packets.erase(std::remove_if(packets.begin(), packets.end(), hasToGo), packets.end());
    auto others = guildBots(player);
    // If the clock went back by some hours, bots may have given tomorrow's packets already. Those count.
    bool haveBotsGiven = std::ranges::any_of(packets, isFromBot);
    if (haveBotsGiven || others.empty())
        return;
    for (auto& kind : tables().getTable<table::GuildRedPacketsInfo>()) {
        if (kind.class_() != GUILD_RED_PACKET_CLASS)
            continue;
        auto name = player.server.botRandom.oneOf(others)->info().nickname();
        auto& packet = addPacket(player.server, *guildOf(player), shares, kind, name);
        packet.mutable_info()->set_red_packet_deadline(dayAfter(player.server.now(), 1));
    }
}

/// How many packets of a kind the player has given today. The kinds are counted from 1.
int64_t& packetsGiven(Player& player, int64_t index)
{
    auto& granted = *ownState(player).mutable_granted();
    while (granted.size() < index)
        granted.Add(0);
    return granted[static_cast<int>(index) - 1];
}

int queryGiven(Player& player, const msg::GuildGrantRedPacketsQueryReq&, msg::GuildGrantRedPacketsQueryRes& reply)
{
    *reply.mutable_red_buy_times() = ownState(player).granted();
    return 0;
}

/// Buys a packet for the other members. The giver gets a prize, too.
int givePacket(Player& player, const msg::GuildGrantRedPacketsReq& request, msg::GuildGrantRedPacketsRes& reply)
{
    auto shares = sharesOf(player);
    auto kind = tables().getGuildRedPacketsConfigById(request.red_entry());
    if (!shares || !kind || kind->class_() != GUILD_RED_PACKET_CLASS)
        return proto::NOT_FOUND;
    if (!player.pay({{ITEM_DIAMOND_ENTRY, kind->cost()}}))
        return proto::NOT_ENOUGH;
    auto& packet = addPacket(player.server, *guildOf(player), *shares, *kind, player.info().nickname());
    packetsGiven(player, kind->index())++;
    *reply.mutable_red_award() = roll(player.server, kind->giver_drop(), player.level());
    player.give(reply.red_award());
    reply.set_red_entry(kind->id());
    msg::GuildRedPacketsChangeNotify notice;
    *notice.mutable_crp() = describe(packet);
    sendToOthers(player, notice);
    return 0;
}

int queryPackets(Player& player, const msg::GuildRobRedPacketsQueryReq&, msg::GuildRobRedPacketsQueryRes& reply)
{
    auto shares = sharesOf(player);
    if (!shares)
        return proto::NOT_FOUND;
    renewPackets(player, *shares);
    for (auto& packet : shares->packets()) {
        auto& shown = *reply.add_red_packets();
        *shown.mutable_record_info() = describe(packet);
        shown.set_is_receive(std::ranges::find(packet.takers(), player.info().id()) != packet.takers().end());
    }
    reply.set_receive_red_packet_times(ownState(player).grabbed());
    return 0;
}

save::GuildPacket* packetOf(Player& player, int64_t id)
{
    if (auto shares = sharesOf(player))
        for (auto& packet : *shares->mutable_packets())
            if (packet.info().red_packet_id() == id)
                return &packet;
    return nullptr;
}

void notifyOfEmptyPacket(Player& lastTaker, const save::GuildPacket& packet)
{
    msg::GuildRedPacketsChangeNotify notice;
    *notice.mutable_crp() = describe(packet);
    notice.mutable_crp()->set_is_grant(false);
    sendToOthers(lastTaker, notice);
}

int grabPacket(Player& player, const msg::GuildRobRedPacketsReq& request, msg::GuildRobRedPacketsRes& reply)
{
    auto packet = packetOf(player, request.red_packet_id());
    auto kind = packet ? tables().getGuildRedPacketsConfigById(packet->info().red_packet_entry()) : nullptr;
    if (!kind)
        return proto::NOT_FOUND;
    if (std::ranges::count(packet->takers(), player.info().id()))
        return proto::ALREADY_DONE;
    if (packet->shares().empty())
        return PACKET_IS_EMPTY;
    if (ownState(player).grabbed() >= setting("GUILD_RED_PACKETS_RECEIVE_LIMIT"))
        return GRABBED_ENOUGH_TODAY;
    int64_t share = packet->shares(packet->shares_size() - 1);
    packet->mutable_shares()->RemoveLast();
    packet->add_takers(player.info().id());
    auto& record = *packet->add_records();
    record.set_name(player.info().nickname());
    record.set_amount(share);
    if (packet->shares().empty())
        notifyOfEmptyPacket(player, *packet);
    ownState(player).set_grabbed(ownState(player).grabbed() + 1);
    player.give(TYPE_ITEM, itemIn(*kind), share, reply.mutable_red_award());
    reply.set_red_packet_id(request.red_packet_id());
    return 0;
}

int queryRecords(Player& player, const msg::GuildRedPacketsRecordsReq& request, msg::GuildRedPacketsRecordsRes& reply)
{
    auto packet = packetOf(player, request.red_packet_id());
    if (!packet)
        return proto::NOT_FOUND;
    *reply.mutable_records() = packet->records();
    std::ranges::sort(*reply.mutable_records(), std::greater(), &msg::GuildRedPacketLadderRow::amount);
    return 0;
}

/// What was in a packet when it was given.
int64_t valueOf(const save::GuildPacket& packet)
{
    int64_t value = std::accumulate(packet.shares().begin(), packet.shares().end(), int64_t{0}); // what is left
    for (auto& taken : packet.records())
        value += taken.amount();
    return value;
}

/// Who has given the most of the packets that are there now.
int queryLadder(Player& player, const msg::GuildRedPacketsLadderReq&, msg::GuildRedPacketsLadderRes& reply)
{
    auto shares = sharesOf(player);
    std::map<std::string, int64_t> given;
    if (shares)
        for (auto& packet : shares->packets())
            given[packet.info().name()] += valueOf(packet);
    for (auto& [name, amount] : given) {
        auto& row = *reply.add_ladder();
        row.set_name(name);
        row.set_amount(amount);
    }
    std::ranges::sort(*reply.mutable_ladder(), std::greater(), &msg::GuildRedPacketLadderRow::amount);
    return 0;
}

bool canGrab(Player& player, const save::GuildPacket& packet)
{
    return !packet.shares().empty() && std::ranges::count(packet.takers(), player.info().id()) == 0 &&
           ownState(player).grabbed() < setting("GUILD_RED_PACKETS_RECEIVE_LIMIT");
}

bool canHelp(Player& player, const msg::GuildExchange& exchange)
{
    return exchange.id() != player.info().id() && exchange.rest_cnt() > 0 && player.amount(exchange.hero_stone()) > 0 &&
           ownState(player).given() < setting("GUILD_EXCHANGE_GIVE_LIMIT");
}

void renewPacketsIfDue(Player& player)
{
    auto& packets = sharesToRead(player).packets();
    bool isAnyOver = std::ranges::any_of(packets, [&](auto& packet) { return isOver(packet, player.server); });
    if (guildIdOf(player) && (packets.empty() || isAnyOver))
        renewPackets(player, *sharesOf(player));
}

void updateRedDots(Player& player)
{
    auto guild = guildToRead(player);
    auto& shares = sharesToRead(player);
    bool hasWelfare = guild && std::ranges::any_of(tables().getTable<table::GuildRedPacketsInfo>(), [&](auto& kind) {
                          return isWelfareOf(*guild, kind) && !hasClaimed(player, kind);
                      });
    bool hasPacket = std::ranges::any_of(shares.packets(), [&](auto& packet) { return canGrab(player, packet); });
    bool canHelpSomebody = std::ranges::any_of(shares.exchanges(), [&](auto& asked) { return canHelp(player, asked); });
    bool hasReceivedStones = guild && !ownState(player).helpers().empty(); // that others have donated
    setRedDot(player.state, proto::RED_GUILD_RED_PACKET_SYS, hasWelfare);
    setRedDot(player.state, proto::RED_GUILD_RED_PACKET_PLAYER, hasPacket);
    setRedDot(player.state, proto::RED_GUILD_EXCHANGE_HELP, canHelpSomebody);
    setRedDot(player.state, proto::RED_GUILD_EXCHANGE_DONATE, hasReceivedStones);
}

void beginDay(Player& player)
{
    ownState(player).clear_granted();
    ownState(player).clear_grabbed();
    ownState(player).clear_given();
}

/// A bot takes a share, but leaves one for each player who hasn't had any yet.
int grabAsBot(Player& bot)
{
    auto guild = guildOf(bot);
    auto shares = guild ? sharesOf(bot) : nullptr;
    if (!shares)
        return proto::NOT_FOUND;
    for (auto& packet : shares->packets()) {
        auto waiting = std::ranges::count_if(guild->jobs(), [&](auto& member) {
            return !isBot(member.first) && std::ranges::count(packet.takers(), member.first) == 0;
        });
        if (packet.shares_size() <= waiting || !canGrab(bot, packet))
            continue;
        msg::GuildRobRedPacketsReq request;
        msg::GuildRobRedPacketsRes reply;
        request.set_red_packet_id(packet.info().red_packet_id());
        return grabPacket(bot, request, reply);
    }
    return proto::NOT_YET;
}

const BotRoutine grabs({.name = "packets", .from = 11, .every = 5 * MINUTE, .act = grabAsBot, .beginDay = beginDay});

Feature feature(FUNCTION_GUILD_RED_PACKET, [] {
    registerTimeFields<save::GuildShares>({"packets.info.red_packet_deadline"},
                                          [](int64_t now) { return now + vz::DAY; });
    at(Moment::NewDay, beginDay);
    at(Moment::SignedIn, receiveMissedStones);
    at(Moment::Changed, receiveNow);
    at(Moment::Settled, renewPacketsIfDue);
    at(Moment::Settled, updateRedDots);
    on<msg::GuildRedPacketsSysQueryReq>(queryWelfare);
    on<msg::GuildRedPacketsSysGetReq>(claimWelfare);
    on<msg::GuildGrantRedPacketsQueryReq>(queryGiven);
    on<msg::GuildGrantRedPacketsReq>(givePacket);
    on<msg::GuildRobRedPacketsQueryReq>(queryPackets);
    on<msg::GuildRobRedPacketsReq>(grabPacket);
    on<msg::GuildRedPacketsRecordsReq>(queryRecords);
    on<msg::GuildRedPacketsLadderReq>(queryLadder);
});
Feature exchanging(FUNCTION_GUILD_EXCHANGE, [] {
    registerTimeFields<save::GuildShares>({"exchanges.created"});
    registerTimeFields<save::GuildGifts>({"asked"});
    on<msg::GuildExchangeQueryReq>(queryExchanges);
    on<msg::GuildExchangeActiveReq>(askForStones);
    on<msg::GuildExchangeGiveReq>(give);
});

}

}
