#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/constants/guild.h"
#include "app/manager/constants/items.h"
#include "app/manager/protocol.h"
#include "app/manager/setting.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/changes.h"
#include "server/guild.h"
#include "server/inOrder.h"
#include "table/guild.pb.h"
#include "table/heroes.pb.h"
#include "vz/Date.h"

namespace server {

namespace {

constexpr int64_t DAY = 86400;

/// What a player has given, asked for and claimed today.
save::GuildGifts& mine(Player& player)
{
    return player.state.get<save::GuildGifts>();
}

/// What lies in the player's guild for its members. None without a guild.
save::GuildShares* sharesOf(Player& player)
{
    int64_t guild = guildOf(player.server, player.info().id());
    return guild ? &(*player.server.state.get<save::AllGuildShares>().mutable_guilds())[guild] : nullptr;
}

/// Those of the guild who live here, and so always have time.
std::vector<std::shared_ptr<Player>> neighbours(Player& player)
{
    std::vector<std::shared_ptr<Player>> found;
    for (auto [id, job] : inOrder(guildOf(player)->jobs()))
        if (auto who = player.server.residents.find(id))
            found.push_back(who);
    std::ranges::sort(found, {}, [](auto& who) { return who->info().id(); });
    return found;
}

// --- stones for each other

const table::GuildExchangeInfo* termsOf(int64_t hero)
{
    auto row = app.configUtils->getHeroInfoByEntry(hero);
    return row ? app.configUtils->getGuildExchangeConfigByTalent(row->quality()) : nullptr;
}

msg::GuildExchange* exchangeOf(save::GuildShares& shares, int64_t owner)
{
    auto& all = *shares.mutable_exchanges();
    auto found = std::ranges::find(all, owner, &msg::GuildExchange::id);
    return found == all.end() ? nullptr : &*found;
}

void ask(Server& server, save::GuildShares& shares, int64_t owner, int64_t hero)
{
    auto known = exchangeOf(shares, owner);
    auto& exchange = known ? *known : *shares.add_exchanges();
    exchange.Clear();
    exchange.set_id(owner);
    exchange.set_hero_stone(hero);
    exchange.set_rest_cnt(termsOf(hero)->stone_get());
    exchange.set_created(server.now());
}

/// The neighbours ask for stones, and bring what the player has asked for, one after the other.
void helpEachOther(Player& player, save::GuildShares& shares)
{
    constexpr int64_t UNTIL_HELP = 900;
    constexpr size_t ASKING = 3;
    auto others = neighbours(player);
    if (others.empty())
        return;
    std::vector<int64_t> heroes;
    for (auto& row : app.configUtils->getTable<table::HeroInfo>())
        if (row.is_active() == 1 && termsOf(row.entry()))
            heroes.push_back(row.entry());
    for (size_t i = 0; i < std::min(ASKING, others.size()) && !heroes.empty(); i++) {
        auto open = exchangeOf(shares, others[i]->info().id());
        if (!open || open->rest_cnt() <= 0 || open->created() + DAY <= player.server.now())
            ask(player.server, shares, others[i]->info().id(), player.server.random.oneOf(heroes));
    }
    auto own = exchangeOf(shares, player.info().id());
    if (!own)
        return;
    int64_t due = (player.server.now() - own->created()) / UNTIL_HELP - own->progress();
    for (; due > 0 && own->rest_cnt() > 0; due--) {
        own->set_rest_cnt(own->rest_cnt() - 1);
        own->set_progress(own->progress() + 1);
        player.add(own->hero_stone(), 1);
        auto& helper = *mine(player).add_helpers();
        helper.set_name(player.server.random.oneOf(others)->info().nickname());
        helper.set_cnt(1);
    }
}

int queryExchanges(Player& player, const msg::GuildExchangeQueryReq&, msg::GuildExchangeQueryRes& reply)
{
    auto shares = sharesOf(player);
    if (!shares)
        return proto::NOT_FOUND;
    helpEachOther(player, *shares);
    reply.set_rest_support(setting("GUILD_EXCHANGE_GIVE_LIMIT") - mine(player).given());
    *reply.mutable_exchanges() = shares->exchanges();
    reply.mutable_helper_outline()->Swap(mine(player).mutable_helpers());
    if (auto own = exchangeOf(*shares, player.info().id()))
        reply.set_hero_stone(own->hero_stone());
    reply.set_my_created(mine(player).asked());
    return 0;
}

int askForStones(Player& player, const msg::GuildExchangeActiveReq& request, msg::GuildExchangeActiveRes& reply)
{
    auto shares = sharesOf(player);
    if (!shares || !player.hero(request.hero_entry()) || !termsOf(request.hero_entry()))
        return proto::NOT_FOUND;
    if (player.server.now() < mine(player).asked() + setting("GUILD_EXCHANGE_CD"))
        return proto::NOT_YET;
    ask(player.server, *shares, player.info().id(), request.hero_entry());
    mine(player).set_asked(player.server.now());
    reply.set_my_created(mine(player).asked());
    return 0;
}

int give(Player& player, const msg::GuildExchangeGiveReq& request, msg::GuildExchangeGiveRes& reply)
{
    auto shares = sharesOf(player);
    auto exchange = shares ? exchangeOf(*shares, request.ex_id()) : nullptr;
    int64_t limit = setting("GUILD_EXCHANGE_GIVE_LIMIT");
    if (!exchange || exchange->id() == player.info().id())
        return proto::NOT_FOUND;
    if (exchange->rest_cnt() <= 0 || mine(player).given() >= limit)
        return proto::LIMIT_REACHED;
    if (!player.pay({{exchange->hero_stone(), 1}}))
        return proto::NOT_ENOUGH;
    exchange->set_rest_cnt(exchange->rest_cnt() - 1);
    exchange->set_progress(exchange->progress() + 1);
    if (auto owner = player.server.player(exchange->id())) {
        owner->add(exchange->hero_stone(), 1);
        auto& helper = *mine(*owner).add_helpers();
        helper.set_name(player.info().nickname());
        helper.set_cnt(1);
    }
    mine(player).set_given(mine(player).given() + 1);
    player.give(roll(player.server, termsOf(exchange->hero_stone())->drop(), player.level()));
    reply.set_rest_support(limit - mine(player).given());
    reply.set_ex_id(exchange->id());
    return 0;
}

// --- red packets

double scaleOf(const save::Guild& guild)
{
    auto level = app.configUtils->getGuildLevelConfigByLevel(guild.record().level());
    return level ? level->redpacket_value_scale() : 1;
}

int querySystem(Player& player, const msg::GuildRedPacketsSysQueryReq&, msg::GuildRedPacketsSysQueryRes& reply)
{
    auto guild = guildOf(player);
    if (!guild)
        return proto::NOT_FOUND;
    for (auto& kind : app.configUtils->getTable<table::GuildRedPacketsInfo>()) {
        if (kind.class_() != GUILD_WELFARE_CLASS || kind.guild_level() > guild->record().level())
            continue;
        auto& packet = *reply.add_red_packets();
        packet.mutable_record_info()->set_red_packet_id(kind.id());
        packet.mutable_record_info()->set_red_packet_entry(kind.id());
        packet.mutable_record_info()->set_red_packet_deadline(vz::startOfDay(player.server.now()) + DAY);
        packet.set_is_receive(std::ranges::find(mine(player).welfare(), kind.id()) != mine(player).welfare().end());
    }
    return 0;
}

/// Everybody's share of what the guild's level gives each day.
int claimSystem(Player& player, const msg::GuildRedPacketsSysGetReq& request, msg::GuildRedPacketsSysGetRes& reply)
{
    auto guild = guildOf(player);
    auto kind = app.configUtils->getGuildRedPacketsConfigById(request.red_packet_id());
    if (!guild || !kind || kind->class_() != GUILD_WELFARE_CLASS)
        return proto::NOT_FOUND;
    if (kind->guild_level() > guild->record().level())
        return proto::LEVEL_TOO_LOW;
    if (std::ranges::find(mine(player).welfare(), kind->id()) != mine(player).welfare().end())
        return proto::ALREADY_DONE;
    mine(player).add_welfare(kind->id());
    auto level = app.configUtils->getGuildLevelConfigByLevel(guild->record().level());
    double share = static_cast<double>(kind->red_packet_value()) * scaleOf(*guild) /
                   static_cast<double>(std::max<int64_t>(1, level ? level->redpacket_num() : 1));
    player.give(TYPE_ITEM, kind->red_packet_type(), std::max<int64_t>(1, std::llround(share)),
                reply.mutable_red_award());
    reply.set_red_packet_id(request.red_packet_id());
    return 0;
}

save::GuildPacket& pack(Player& player, save::GuildShares& shares, const table::GuildRedPacketsInfo& kind,
                        const std::string& name)
{
    auto& server = player.server;
    auto& packet = *shares.add_packets();
    packet.mutable_info()->set_red_packet_id(server.newId());
    packet.mutable_info()->set_red_packet_entry(kind.id());
    packet.mutable_info()->set_red_packet_deadline(server.now() + DAY);
    packet.mutable_info()->set_name(name);
    packet.mutable_info()->set_is_grant(true);
    auto rest = static_cast<int64_t>(static_cast<double>(kind.red_packet_value()) * scaleOf(*guildOf(player)));
    for (int64_t left = kind.red_packet_num(); left > 0; left--) {
        int64_t share = left == 1 ? rest : server.random.between(1, std::max<int64_t>(1, 2 * rest / left - 1));
        packet.add_shares(share);
        rest -= share;
    }
    return packet;
}

/// Packets last for a day. When there are none, somebody always has one to spare.
void tidy(Player& player, save::GuildShares& shares)
{
    auto& packets = *shares.mutable_packets();
    packets.erase(
        std::remove_if(packets.begin(), packets.end(),
                       [&](auto& packet) { return packet.info().red_packet_deadline() <= player.server.now(); }),
        packets.end());
    auto others = neighbours(player);
    if (!packets.empty() || others.empty())
        return;
    for (auto& kind : app.configUtils->getTable<table::GuildRedPacketsInfo>())
        if (kind.class_() == GUILD_RED_PACKET_CLASS)
            pack(player, shares, kind, player.server.random.oneOf(others)->info().nickname());
}

int64_t& grantedOf(Player& player, int64_t index)
{
    auto& granted = *mine(player).mutable_granted();
    while (granted.size() < index)
        granted.Add(0);
    return granted[static_cast<int>(index) - 1];
}

int queryGranted(Player& player, const msg::GuildGrantRedPacketsQueryReq&, msg::GuildGrantRedPacketsQueryRes& reply)
{
    *reply.mutable_red_buy_times() = mine(player).granted();
    return 0;
}

int grant(Player& player, const msg::GuildGrantRedPacketsReq& request, msg::GuildGrantRedPacketsRes& reply)
{
    auto shares = sharesOf(player);
    auto kind = app.configUtils->getGuildRedPacketsConfigById(request.red_entry());
    if (!shares || !kind || kind->class_() != GUILD_RED_PACKET_CLASS)
        return proto::NOT_FOUND;
    if (!player.pay({{ITEM_DIAMOND_ENTRY, kind->cost()}}))
        return proto::NOT_ENOUGH;
    auto& packet = pack(player, *shares, *kind, player.info().nickname());
    grantedOf(player, kind->index())++;
    *reply.mutable_red_award() = roll(player.server, kind->giver_drop(), player.level());
    player.give(reply.red_award());
    reply.set_red_entry(kind->id());
    msg::GuildRedPacketsChangeNotify notice;
    *notice.mutable_crp() = packet.info();
    for (auto [id, job] : inOrder(guildOf(player)->jobs()))
        if (auto who = id == player.info().id() ? nullptr : player.server.player(id))
            who->tell(notice);
    return 0;
}

int queryOthers(Player& player, const msg::GuildRobRedPacketsQueryReq&, msg::GuildRobRedPacketsQueryRes& reply)
{
    auto shares = sharesOf(player);
    if (!shares)
        return proto::NOT_FOUND;
    tidy(player, *shares);
    for (auto& packet : shares->packets()) {
        auto& shown = *reply.add_red_packets();
        *shown.mutable_record_info() = packet.info();
        shown.set_is_receive(std::ranges::find(packet.takers(), player.info().id()) != packet.takers().end());
    }
    reply.set_receive_red_packet_times(mine(player).grabbed());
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

int grab(Player& player, const msg::GuildRobRedPacketsReq& request, msg::GuildRobRedPacketsRes& reply)
{
    auto packet = packetOf(player, request.red_packet_id());
    auto kind = packet ? app.configUtils->getGuildRedPacketsConfigById(packet->info().red_packet_entry()) : nullptr;
    if (!kind)
        return proto::NOT_FOUND;
    if (std::ranges::find(packet->takers(), player.info().id()) != packet->takers().end())
        return proto::ALREADY_DONE;
    if (packet->shares().empty() || mine(player).grabbed() >= setting("GUILD_RED_PACKETS_RECEIVE_LIMIT"))
        return proto::LIMIT_REACHED;
    int64_t share = packet->shares(packet->shares_size() - 1);
    packet->mutable_shares()->RemoveLast();
    packet->add_takers(player.info().id());
    auto& record = *packet->add_records();
    record.set_name(player.info().nickname());
    record.set_amount(share);
    mine(player).set_grabbed(mine(player).grabbed() + 1);
    player.give(TYPE_ITEM, kind->red_packet_type(), share, reply.mutable_red_award());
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

/// Who has given the most of what lies there now.
int queryLadder(Player& player, const msg::GuildRedPacketsLadderReq&, msg::GuildRedPacketsLadderRes& reply)
{
    auto shares = sharesOf(player);
    std::map<std::string, int64_t> given;
    if (shares)
        for (auto& packet : shares->packets())
            if (auto kind = app.configUtils->getGuildRedPacketsConfigById(packet.info().red_packet_entry()))
                given[packet.info().name()] += kind->red_packet_value();
    for (auto& [name, amount] : given) {
        auto& row = *reply.add_ladder();
        row.set_name(name);
        row.set_amount(amount);
    }
    std::ranges::sort(*reply.mutable_ladder(), std::greater(), &msg::GuildRedPacketLadderRow::amount);
    return 0;
}

void lightDots(Player& player)
{
    int64_t waits = 0;
    if (auto guild = guildOf(player))
        for (auto& kind : app.configUtils->getTable<table::GuildRedPacketsInfo>())
            if (kind.class_() == GUILD_WELFARE_CLASS && kind.guild_level() <= guild->record().level() &&
                std::ranges::find(mine(player).welfare(), kind.id()) == mine(player).welfare().end())
                waits = 1;
    setDot(player.state, proto::EXTRA_RED_POINT_CHANGED, proto::RED_GUILD_RED_PACKET_SYS, waits);
}

void beginDay(Player& player)
{
    mine(player).clear_welfare();
    mine(player).clear_granted();
    mine(player).clear_grabbed();
    mine(player).clear_given();
}

Feature feature([] {
    at(Moment::NewDay, beginDay);
    at(Moment::Changed, lightDots);
    on<msg::GuildExchangeQueryReq>(queryExchanges);
    on<msg::GuildExchangeActiveReq>(askForStones);
    on<msg::GuildExchangeGiveReq>(give);
    on<msg::GuildRedPacketsSysQueryReq>(querySystem);
    on<msg::GuildRedPacketsSysGetReq>(claimSystem);
    on<msg::GuildGrantRedPacketsQueryReq>(queryGranted);
    on<msg::GuildGrantRedPacketsReq>(grant);
    on<msg::GuildRobRedPacketsQueryReq>(queryOthers);
    on<msg::GuildRobRedPacketsReq>(grab);
    on<msg::GuildRedPacketsRecordsReq>(queryRecords);
    on<msg::GuildRedPacketsLadderReq>(queryLadder);
});

}

}
