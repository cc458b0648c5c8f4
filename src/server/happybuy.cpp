#include "app/config/tables.h"
#include "app/manager/constants/activities.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/rules/prize.h"
#include "app/rules/prizeboxes.h"
#include "app/rules/protocol.h"
#include "message/guild.pb.h"
#include "save/happybuy.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/chat.h"
#include "server/guild.h"
#include "server/mail.h"
#include "server/rankings.h"
#include "server/season.h"
#include "server/sortedByKey.h"
#include "vz/bits.h"

namespace server {

namespace {

constexpr int64_t BUYER_MIN_LEVEL = 11;

Season saleOf(const Server& server)
{
    return seasonOf(server, activity_type::AC_HAPPYBUY);
}

/// Cleared when a new sale begins.
save::HappyBuyer& ownState(Player& player)
{
    auto& own = player.state.change<save::HappyBuyer>();
    if (int64_t sale = saleOf(player.server).from; own.sale() != sale) {
        own.Clear();
        own.set_sale(sale);
    }
    return own;
}

/// The same for what all guilds have bought.
save::HappyBuys& saleState(Server& server)
{
    auto& all = server.state.change<save::HappyBuys>();
    if (int64_t sale = saleOf(server).from; all.sale() != sale) {
        all.Clear();
        all.set_sale(sale);
    }
    return all;
}

int64_t pointsOf(Player& player)
{
    auto& own = player.state.get<save::HappyBuyer>();
    return own.sale() == saleOf(player.server).from ? own.points() : 0;
}

template<class Map>
int64_t valueOf(const Map& map, int64_t key)
{
    auto found = map.find(key);
    return found == map.end() ? 0 : found->second;
}

// --- the goods

struct Goods
{
    int64_t id; // the place in the setting, from 1
    int64_t level, limit, category, entry, amount, diamonds;

    int64_t points() const { return diamonds / 10; }
};

/// What the wagon has for somebody of that level: the first goods in the setting that he may buy. Cheap ones stand last
/// there, so that they are left out when the wagon is full.
std::vector<Goods> goodsFor(int64_t level)
{
    constexpr size_t PLACES = 10;
    std::vector<Goods> goods;
    int64_t id = 0;
    for (auto& row : tables().getVariable("HAPPYBUY_GOODS").pairs()) {
        auto number = [&row](size_t column) { return static_cast<int64_t>(row.at(column)); };
        Goods each{.id = ++id,
                   .level = number(0),
                   .limit = number(1),
                   .category = number(2),
                   .entry = number(3),
                   .amount = number(4),
                   .diamonds = number(5)};
        if (level >= each.level && goods.size() < PLACES)
            goods.push_back(each);
    }
    return goods;
}

int query(Player& player, const msg::GuildHappyBuyQueryReq&, msg::GuildHappyBuyQueryRes& reply)
{
    int64_t guild = guildIdOf(player);
    if (!guild)
        return proto::NOT_FOUND;
    reply.set_award(valueOf(saleState(player.server).boxes(), guild)); // a bit for each box that the guild has filled
    reply.set_guild_point(valueOf(saleState(player.server).points(), guild));
    reply.set_my_point(pointsOf(player));
    for (auto& each : goodsFor(player.level())) {
        auto& shown = *reply.add_iteminfo();
        shown.set_id(each.id);
        shown.set_buy_limit_times(each.limit);
        shown.set_point(each.points());
        shown.set_cost_item(fmt::format("{}:{}:{}", TYPE_ITEM, ITEM_DIAMOND_ENTRY, each.diamonds));
        shown.set_get_item(fmt::format("{}:{}:{}", each.category, each.entry, each.amount));
        if (int64_t bought = valueOf(ownState(player).bought(), each.id)) {
            auto& count = *reply.add_buy_info();
            count.set_id(each.id);
            count.set_buy_times(bought);
        }
    }
    return 0;
}

// --- buying

/// Sends what is in a box that the guild has filled to each of its members, and tells the guild.
void mailGuildBox(Player& buyer, save::Guild& guild, const PrizeBox& box)
{
    constexpr int64_t MAIL = 34, CHAT_LINE = 1092; // templates
    auto& server = buyer.server;
    for (auto [id, job] : sortedByKey(guild.jobs())) {
        auto member = isBot(id) ? nullptr : server.player(id);
        if (!member)
            continue;
        auto send = [&] {
            sendMail(*member, {.entry = MAIL,
                               .arguments = {std::to_string(box.points)},
                               .prizes = roll(server, box.drop, member->level())});
            return 0;
        };
        member.get() == &buyer ? send() : server.change(*member, send); // the buyer's own change is under way
    }
    msg::ClientTalkMessage line;
    line.set_message_entry(CHAT_LINE);
    say(buyer, GUILD, line);
}

/// Adds to the guild's points, and opens the boxes that they fill.
void addGuildPoints(Player& buyer, save::Guild& guild, int64_t gained)
{
    int64_t id = guild.record().id();
    auto& all = saleState(buyer.server);
    int64_t& points = (*all.mutable_points())[id];
    int64_t& filled = (*all.mutable_boxes())[id];
    points += gained;
    int64_t number = 0;
    for (auto& box : prizeBoxesOf("HAPPYBUY_BOXES")) {
        number++;
        if (points < box.points || vz::hasBit(filled, number))
            continue;
        filled = vz::withBit(filled, number);
        mailGuildBox(buyer, guild, box);
    }
}

int buy(Player& player, const msg::GuildHappyBuyBuyReq& request, msg::GuildHappyBuyBuyRes& reply)
{
    auto guild = guildOf(player);
    if (!guild || !saleOf(player.server).isOpen(player.server.now()))
        return proto::NOT_HERE;
    auto goods = goodsFor(player.level());
    auto wanted = std::ranges::find(goods, request.id(), &Goods::id);
    if (wanted == goods.end() || request.amount() < 1)
        return proto::NOT_FOUND;
    int64_t& bought = (*ownState(player).mutable_bought())[wanted->id];
    if (request.amount() > wanted->limit - bought)
        return proto::LIMIT_REACHED;
    if (!player.pay({{ITEM_DIAMOND_ENTRY, wanted->diamonds * request.amount()}}))
        return proto::NOT_ENOUGH;
    bought += request.amount();
    *reply.add_rewards() = makePrize(wanted->entry, wanted->amount * request.amount(), wanted->category);
    giveOrMail(player, FUNCTION_GUILD_HAPPYBUY, reply.rewards());
    int64_t points = wanted->points() * request.amount();
    ownState(player).set_points(ownState(player).points() + points);
    addGuildPoints(player, *guild, points);
    return 0;
}

int queryRanking(Player& player, const msg::GuildHappyBuyLadderReq&, msg::GuildHappyBuyLadderRes& reply)
{
    auto guild = guildOf(player);
    if (!guild)
        return proto::NOT_FOUND;
    std::vector<Place> places;
    for (auto [id, job] : sortedByKey(guild->jobs()))
        if (auto who = player.server.player(id); who && pointsOf(*who) > 0)
            places.push_back({who.get(), pointsOf(*who)});
    std::ranges::stable_sort(places, std::greater(), &Place::value);
    auto columns = [](const Place& place) { return items(place.who->level(), place.value); };
    fill(*reply.mutable_ladder(), player, places, columns);
    return 0;
}

/// Bots buy one or two of something now and then.
int buyAsBot(Player& bot)
{
    auto& chance = bot.server.botRandom;
    auto goods = goodsFor(bot.level());
    if (goods.empty())
        return proto::NOT_YET;
    msg::GuildHappyBuyBuyReq request;
    request.set_id(chance.oneOf(goods).id);
    request.set_amount(chance.between(1, 2));
    msg::GuildHappyBuyBuyRes reply;
    return buy(bot, request, reply);
}
constexpr int64_t INTERVAL = 3 * MINUTE, SALE_DURATION = 3 * 24 * HOUR;
const BotRoutine shopping({.name = "happybuy",
                           .from = BUYER_MIN_LEVEL,
                           .every = INTERVAL,
                           .act = buyAsBot,
                           .atMost = SALE_DURATION / INTERVAL});

Feature feature(FUNCTION_GUILD_HAPPYBUY, [] {
    on<msg::GuildHappyBuyQueryReq>(query);
    on<msg::GuildHappyBuyBuyReq>(buy);
    on<msg::GuildHappyBuyLadderReq>(queryRanking);
});

}

}
