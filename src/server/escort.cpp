#include "app/rules/escort.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/activities.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/tasks.h"
#include "app/rules/bonusHours.h"
#include "app/rules/protocol.h"
#include "app/rules/reddots.h"
#include "message/escort.pb.h"
#include "save/escort.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/changes.h"
#include "server/fame.h"
#include "server/fights.h"
#include "server/keepNewest.h"
#include "server/multipliers.h"
#include "server/playerSearch.h"
#include "server/refusals.h"
#include "server/tasks.h"
#include "server/timeFields.h"
#include "table/contests.pb.h"
#include "table/player.pb.h"
#include "table/towers.pb.h"

namespace server {

namespace {

constexpr int64_t SLOTS = 6; // for carriers of others, whom the player can rob
constexpr int64_t WORST_GOODS = 1;

using Goods = table::TransportGoodsInfo;

/// What the player sees of the road: the own load, and the carriers of others.
auto& ownRoad(Player& player)
{
    return player.state.change<msg::TransportEnterRes>();
}

auto& ownState(Player& player)
{
    return player.state.change<save::Escort>();
}

const Goods* goodsOf(int64_t quality)
{
    return tables().getTransportConfigByQuality(quality);
}

/// Each quality's row has its chance in percent. The best quality gets what the others leave of the hundred.
int64_t drawQuality(Server& server)
{
    int64_t drawn = server.random.between(1, 100), sumOfChances = 0;
    for (int64_t quality = 1; quality < BEST_GOODS; quality++) {
        auto goods = goodsOf(quality);
        sumOfChances += goods ? goods->refresh_rate() : 0;
        if (drawn <= sumOfChances)
            return quality;
    }
    return BEST_GOODS;
}

/// The amount of a load that sets off now, with the bonuses of the moment.
int64_t amountOf(const Goods& goods, Server& server)
{
    int64_t times = prizeFactor(server, ACTIVITY_TRANSPORT) * (isBonusNow(ESCORT_BONUS_HOURS, server.now()) ? 2 : 1);
    return goods.number() * times;
}

/// What robberies take away of a load of that amount.
int64_t lostAmount(const Goods& goods, int64_t number, int64_t robberies = 1)
{
    return static_cast<int64_t>(static_cast<double>(number * robberies) * goods.rob_rate());
}

// --- the others on the road

/// The load that the player has sent off, for reading.
const msg::TransportEnterRes& shipmentOf(Player& owner)
{
    return owner.state.get<msg::TransportEnterRes>();
}

/// A load is robbed twice at most.
bool canBeRobbed(Player& owner)
{
    constexpr int64_t MAXIMUM = 2;
    return shipmentOf(owner).arrive_time() > owner.server.now() && owner.state.get<save::Escort>().robbed() < MAXIMUM;
}

/// Bots send nothing off: what their carriers have is drawn.
void drawLoad(Server& server, msg::EscortCarrier& carrier)
{
    constexpr int64_t MIN_SECONDS = 120, USUAL_SECONDS = 600; // until it arrives
    carrier.set_quality(drawQuality(server));
    auto goods = goodsOf(carrier.quality());
    int64_t seconds = server.random.between(MIN_SECONDS, goods ? goods->duration() : USUAL_SECONDS);
    carrier.set_rest_time(server.now() + seconds); // in spite of its name, when it arrives
    if (goods)
        carrier.set_num(amountOf(*goods, server));
}

/// Fills in what the owner has sent off.
void showShipment(Player& owner, msg::EscortCarrier& carrier)
{
    auto& shipment = shipmentOf(owner);
    carrier.set_quality(shipment.my_quality());
    carrier.set_rest_time(shipment.arrive_time()); // in spite of its name, when it arrives
    carrier.set_num(shipment.my_number());
}

/// Somebody of about the player's strength who can be robbed, and whose carrier isn't in one of the slots yet. There is
/// always one: bots can be robbed, and they are many more than slots.
std::shared_ptr<Player> findOwner(Player& player)
{
    auto& owners = ownState(player).owners();
    auto isSuitable = [&](Player& who) {
        bool isInSlot = std::ranges::any_of(owners, [&](auto& owner) { return owner.second == who.info().id(); });
        return !isInSlot && (isBot(who) || canBeRobbed(who));
    };
    return player.server.bots.similarPlayers(player, 1, isSuitable).front();
}

void fillSlot(Player& player, int64_t slot, msg::EscortCarrier& carrier)
{
    auto owner = findOwner(player);
    auto& who = *owner;
    (*ownState(player).mutable_owners())[slot] = who.info().id();
    carrier.Clear();
    carrier.set_idx(slot);
    isBot(who) ? drawLoad(player.server, carrier) : showShipment(who, carrier);
    carrier.set_guid(fmt::format("{}:{}", who.info().id(), carrier.rest_time()));
    carrier.set_name(who.info().nickname());
}

void fillRoad(Player& player)
{
    ownRoad(player).clear_rob_goods();
    ownState(player).clear_owners();
    for (int64_t slot = 1; slot <= SLOTS; slot++)
        fillSlot(player, slot, *ownRoad(player).add_rob_goods());
}

msg::EscortCarrier* carrierOf(Player& player, const std::string& guid)
{
    auto& all = *ownRoad(player).mutable_rob_goods();
    auto found = std::ranges::find(all, guid, &msg::EscortCarrier::guid);
    return found == all.end() ? nullptr : &*found;
}

std::shared_ptr<Player> ownerOf(Player& player, const msg::EscortCarrier& carrier)
{
    return player.server.player(ownState(player).owners().at(carrier.idx()));
}

/// Whether the carrier can still be robbed: its owner may have paid to arrive at once, or others were faster.
bool isOnRoad(Player& player, const msg::EscortCarrier& carrier)
{
    if (carrier.rest_time() <= player.server.now())
        return false;
    auto owner = ownerOf(player, carrier);
    return owner && (isBot(*owner) || (canBeRobbed(*owner) && shipmentOf(*owner).arrive_time() == carrier.rest_time()));
}

void replaceArrived(Player& player)
{
    for (auto& carrier : *ownRoad(player).mutable_rob_goods())
        if (!isOnRoad(player, carrier))
            fillSlot(player, carrier.idx(), carrier);
}

// --- the player's own

void addExperience(Player& player, int64_t experience)
{
    auto& own = ownRoad(player);
    own.set_t_exp(own.t_exp() + experience);
    while (auto next = tables().getTransportLevelConfig(own.t_level() + 1)) {
        if (own.t_exp() < next->exp())
            break;
        own.set_t_exp(own.t_exp() - next->exp());
        own.set_t_level(own.t_level() + 1);
    }
    msg::TransportLevelNotify news;
    news.set_t_level(own.t_level());
    news.set_t_exp(own.t_exp());
    player.send(news);
}

int64_t leftAmount(const Goods& goods, int64_t number, int64_t robberies)
{
    return std::max<int64_t>(1, number - lostAmount(goods, number, robberies));
}

/// What will arrive of the player's load; 0 when none is on the road.
int64_t leftOfOwnLoad(Player& player)
{
    auto& own = shipmentOf(player);
    auto goods = goodsOf(own.my_quality());
    return goods ? leftAmount(*goods, own.my_number(), ownState(player).robbed()) : 0;
}

/// Pays for a load, minus what was robbed. Returns the amount.
int64_t deliver(Player& player, const Goods& goods, int64_t number, int64_t robberies)
{
    int64_t left = leftAmount(goods, number, robberies);
    player.add(goods.item(), left);
    addExperience(player, goods.exp());
    giveThankLetters(player, 1); // which raise the fame of heroes
    return left;
}

/// Makes room for the next load.
void clearShipment(Player& player)
{
    auto& own = ownRoad(player);
    own.clear_my_quality();
    own.clear_my_number();
    own.clear_arrive_time();
    own.set_gold_goods_quality(WORST_GOODS); // until the player draws others
    ownState(player).set_robbed(0);
}

/// Delivers the load, and tells the player what that has brought.
void deliverAndNotify(Player& player, const Goods& goods, int64_t number)
{
    msg::TransportArriveNotify news;
    news.set_entry(goods.entry());
    news.set_num(deliver(player, goods, number, ownState(player).robbed()));
    clearShipment(player);
    player.send(news);
}

/// Delivers the load once its time has come, whether or not the player is online.
void deliverIfArrived(Player& player)
{
    auto& own = shipmentOf(player);
    auto goods = goodsOf(own.my_quality());
    if (own.arrive_time() <= 0 || own.arrive_time() > player.server.now())
        return;
    if (!goods) // such goods no longer exist: the player can send others
        return clearShipment(player);
    deliverAndNotify(player, *goods, own.my_number());
}

/// Has the load delivered at the moment when it arrives. The player can't send another one before.
void scheduleArrival(Player& player)
{
    int64_t arrival = shipmentOf(player).arrive_time(), left = arrival - player.server.now();
    if (left <= 0)
        return;
    player.server.later(static_cast<double>(left), [&server = player.server, id = player.info().id(), arrival] {
        auto owner = server.player(id);
        // Each time the player signs in, this is scheduled again. Only the first call still finds the load on the road.
        if (owner && shipmentOf(*owner).arrive_time() == arrival)
            server.refresh(*owner); // calls `deliverIfArrived`
    });
}

int enter(Player& player, const msg::TransportEnterReq&, msg::TransportEnterRes& reply)
{
    deliverIfArrived(player);
    auto& own = ownRoad(player);
    own.rob_goods().empty() ? fillRoad(player) : replaceArrived(player);
    own.set_rest_refresh_time(
        std::max<int64_t>(0, ownState(player).refreshed() + setting("TRANSPORT_RESET_COOLDOWN") - player.server.now()));
    reply = own;
    reply.set_my_number(leftOfOwnLoad(player));
    return 0;
}

/// A player has one load on the road at a time, and some a day.
bool canSendShipment(Player& player)
{
    return !shipmentOf(player).arrive_time() && shipmentOf(player).rest_gold_times() > 0;
}

/// Gives the player free draws for the next load, every day and when drawn goods begin a journey. Goods that are paid
/// for, to be the best or to arrive at once, bring none: the client counts the same way.
void renewFreeDraws(Player& player)
{
    ownRoad(player).set_refresh_times_gold(setting("TRANSPORT_QUALITY_REFRESH_FREE"));
}

int drawGoods(Player& player, const msg::TransportRefreshGoodsReq&, msg::TransportRefreshGoodsRes& reply)
{
    auto& own = ownRoad(player);
    if (!canSendShipment(player))
        return proto::NOT_YET;
    int64_t freeDraws = own.refresh_times_gold(); // how many are left; below 0 it counts the paid ones
    int64_t price = priceOfDraw(tables().getVariable("TRANSPORT_QUALITY_REFRESH_COST").pairs(), freeDraws);
    if (!player.pay({{ITEM_DIAMOND_ENTRY, price}}))
        return proto::NOT_ENOUGH;
    own.set_gold_goods_quality(drawQuality(player.server));
    own.set_refresh_times_gold(freeDraws - 1);
    reply.set_quality(own.gold_goods_quality());
    reply.set_refresh_times_gold(own.refresh_times_gold());
    return 0;
}

template<class Reply>
int sendShipment(Player& player, int64_t quality, Reply& reply)
{
    auto& own = ownRoad(player);
    auto goods = goodsOf(quality);
    if (!goods)
        return proto::NOT_FOUND;
    if (!canSendShipment(player))
        return proto::NOT_YET;
    own.set_rest_gold_times(own.rest_gold_times() - 1);
    own.set_my_quality(quality);
    own.set_my_number(amountOf(*goods, player.server));
    own.set_arrive_time(player.server.now() + goods->duration());
    scheduleArrival(player);
    ownState(player).set_robbed(0);
    count(player, TASK_TRANSPORT);
    reply.set_rest_gold_times(own.rest_gold_times());
    reply.set_quality(quality);
    reply.set_num(own.my_number());
    reply.set_arrive_time(own.arrive_time());
    return 0;
}

int beginJourney(Player& player, const msg::TransportBeginReq& request, msg::TransportBeginRes& reply)
{
    auto& own = ownRoad(player);
    auto goods = goodsOf(own.gold_goods_quality());
    if (!goods || goods->entry() != request.goods_entry())
        return proto::NOT_FOUND;
    if (int error = sendShipment(player, own.gold_goods_quality(), reply))
        return error;
    renewFreeDraws(player);
    return 0;
}

/// Pays to send the best goods at once, whatever was drawn.
int sendBestGoods(Player& player, const msg::TransportRefreshBestGoodsReq&, msg::TransportRefreshBestGoodsRes& reply)
{
    if (!player.pay({{ITEM_DIAMOND_ENTRY, BEST_GOODS_COST}}))
        return proto::NOT_ENOUGH;
    return sendShipment(player, BEST_GOODS, reply);
}

/// Pays to deliver the next load without a journey. This renews no free draws.
int deliverNow(Player& player, const msg::TransportOnekeyReq& request, msg::TransportOnekeyRes& reply)
{
    auto& own = ownRoad(player);
    auto goods = goodsOf(own.gold_goods_quality());
    if (!goods || goods->entry() != request.goods_entry())
        return proto::NOT_FOUND;
    if (!canSendShipment(player))
        return proto::NOT_YET;
    if (!player.pay({{ITEM_DIAMOND_ENTRY, goods->onekey_cost()}}))
        return proto::NOT_ENOUGH;
    own.set_rest_gold_times(own.rest_gold_times() - 1);
    deliverAndNotify(player, *goods, amountOf(*goods, player.server));
    count(player, TASK_TRANSPORT);
    reply.set_rest_gold_times(own.rest_gold_times());
    return 0;
}

/// Pays to end the journey of the load that is on the road.
int arriveNow(Player& player, const msg::TransportDirectReq&, msg::TransportDirectRes&)
{
    auto& own = ownRoad(player);
    auto goods = goodsOf(own.my_quality());
    if (!own.arrive_time() || !goods)
        return proto::NOT_YET;
    if (!player.pay({{ITEM_DIAMOND_ENTRY, goods->onekey_cost()}}))
        return proto::NOT_ENOUGH;
    deliverAndNotify(player, *goods, own.my_number());
    return 0;
}

// --- robbing

int64_t bootyOf(const Goods& goods, const msg::EscortCarrier& carrier)
{
    return std::max<int64_t>(1, lostAmount(goods, carrier.num()));
}

const msg::EscortCarrier* carrierAt(Player& player, int64_t slot)
{
    auto& all = ownRoad(player).rob_goods();
    auto now = std::ranges::find(all, slot, &msg::EscortCarrier::idx);
    return now == all.end() ? nullptr : &*now;
}

int queryCarrier(Player& player, const msg::TransportQueryGoodsReq& request, msg::TransportQueryGoodsRes& reply)
{
    replaceArrived(player);
    reply.set_idx(request.idx());
    auto carrier = carrierOf(player, request.goods_guid());
    if (!carrier) { // another one is in the slot by now
        reply.set_is_new(true);
        if (auto now = carrierAt(player, request.idx()))
            *reply.mutable_goods() = *now;
        return 0;
    }
    auto owner = ownerOf(player, *carrier);
    auto goods = goodsOf(carrier->quality());
    if (!owner || !goods)
        return proto::NOT_FOUND;
    *reply.mutable_goods() = *carrier;
    reply.set_guid(carrier->guid());
    reply.set_quality(carrier->quality());
    reply.set_num(bootyOf(*goods, *carrier));
    reply.set_level(owner->level());
    reply.set_name(owner->info().nickname());
    reply.set_ability(owner->info().ability());
    *reply.mutable_lineup() = publicTeam(*owner, LINEUP_TYPE_MAIN);
    return 0;
}

/// The client asks when it has seen a carrier arrive.
int replaceCarrier(Player& player, const msg::TransportArrivedReq& request, msg::TransportArrivedRes& reply)
{
    replaceArrived(player);
    reply.set_idx(request.idx());
    if (auto now = carrierAt(player, request.idx()))
        *reply.mutable_goods_new() = *now;
    return 0;
}

int queryOwnCarrier(Player& player, const msg::TransportQueryConvoyReq&, msg::TransportQueryConvoyRes& reply)
{
    reply.set_num(leftOfOwnLoad(player));
    reply.set_name(player.info().nickname());
    reply.set_ability(player.info().ability());
    *reply.mutable_lineup() = publicTeam(player, LINEUP_TYPE_MAIN);
    return 0;
}

/// Other carriers to rob; this is free, but not again at once.
int refreshRoad(Player& player, const msg::TransportRefreshEnemyReq&, msg::TransportRefreshEnemyRes& reply)
{
    if (player.server.now() < ownState(player).refreshed() + setting("TRANSPORT_RESET_COOLDOWN"))
        return proto::NOT_YET;
    ownState(player).set_refreshed(player.server.now());
    fillRoad(player);
    *reply.mutable_rob_goods() = ownRoad(player).rob_goods();
    return 0;
}

/// Notes a robbery in the log of the robber or of the owner. `other` is the opponent, `quality` that of the goods.
void addLogEntry(google::protobuf::RepeatedPtrField<msg::EscortLogEntry>& log, Player& other, int64_t quality,
                 bool hasRobberWon, const std::string& report)
{
    constexpr int MAX_ENTRIES = 20;
    auto& entry = *log.Add();
    entry.set_time(other.server.now());
    entry.set_name(other.info().nickname());
    entry.set_avatar(other.info().avatar());
    entry.set_level(other.level());
    entry.set_quality(quality);
    entry.set_is_win(hasRobberWon);
    entry.set_reporter_id(report);
    keepNewest(log, MAX_ENTRIES);
}

/// Notes an attack for the owner of the load, and the loss if there is one.
int recordRobbery(Player& owner, Player& robber, bool hasRobberWon, const std::string& report)
{
    return owner.server.change(owner, [&] {
        ownState(owner).set_robbed(ownState(owner).robbed() + hasRobberWon);
        addLogEntry(*ownState(owner).mutable_log()->mutable_log_def(), robber, ownRoad(owner).my_quality(),
                    hasRobberWon, report);
        return 0;
    });
}

/// Gives the robber a part of the load and some experience, and puts another carrier into the slot: nobody robs the
/// same one twice.
void takeBooty(Player& player, const Goods& goods, msg::EscortCarrier& carrier, msg::TransportRobRes& reply)
{
    auto& own = ownRoad(player);
    reply.set_result(true);
    reply.set_old_level(own.t_level());
    reply.set_old_exp(own.t_exp());
    reply.set_add_exp(static_cast<int64_t>(static_cast<double>(goods.exp()) * goods.rob_rate()));
    addExperience(player, reply.add_exp());
    player.give(TYPE_ITEM, goods.item(), bootyOf(goods, carrier), reply.mutable_prizes());
    fillSlot(player, carrier.idx(), carrier);
    *reply.mutable_goods() = carrier;
}

int rob(Player& player, const msg::TransportRobReq& request, msg::TransportRobRes& reply)
{
    auto& own = ownRoad(player);
    if (own.rest_rob_times() <= 0)
        return proto::NOT_YET;
    replaceArrived(player);
    auto carrier = carrierOf(player, request.guid());
    auto owner = carrier ? ownerOf(player, *carrier) : nullptr;
    auto goods = carrier ? goodsOf(carrier->quality()) : nullptr;
    if (!owner || !goods)
        return ALREADY_DELIVERED;
    auto fight = fightBetween(player, FIGHT_TYPE_TRANSPORT, LINEUP_TYPE_MAIN, *owner, LINEUP_TYPE_MAIN);
    auto results = computeWithReport(player.server, fight);
    if (results.empty())
        return proto::FIGHT_REFUSED;
    own.set_rest_rob_times(own.rest_rob_times() - 1);
    reply.set_idx(carrier->idx());
    reply.set_rest_rob_times(own.rest_rob_times());
    *reply.mutable_fight_result() = results[0];
    bool isWin = isWon(fight, results);
    addLogEntry(*ownState(player).mutable_log()->mutable_log_atk(), *owner, carrier->quality(), isWin,
                results[0].reporter_id());
    if (!isBot(*owner))
        recordRobbery(*owner, player, isWin, results[0].reporter_id());
    if (isWin)
        takeBooty(player, *goods, *carrier, reply);
    return 0;
}

int buyRobbery(Player& player, const msg::TransportBuyRobTimesReq&, msg::TransportBuyRobTimesRes& reply)
{
    constexpr int64_t PRICE_STEP = 20;
    auto& own = ownRoad(player);
    if (!player.pay({{ITEM_DIAMOND_ENTRY, own.cost_next()}}))
        return proto::NOT_ENOUGH;
    own.set_rest_rob_times(own.rest_rob_times() + 1);
    own.set_cost_next(own.cost_next() + PRICE_STEP);
    reply.set_cost_next(own.cost_next());
    reply.set_rest_rob_times(own.rest_rob_times());
    return 0;
}

int queryLog(Player& player, const msg::TransportLogReq&, msg::TransportLogRes& reply)
{
    reply = ownState(player).log();
    for (auto log : {reply.mutable_log_atk(), reply.mutable_log_def()})
        for (auto& entry : *log)
            if (!hasReport(player.server, entry.reporter_id()))
                entry.clear_reporter_id();
    return 0;
}

/// A bot attacks the carrier of a player of about its level.
int robAsBot(Player& bot)
{
    constexpr size_t LOOKS_AT = 30;
    for (auto& player : playersOfSimilarLevel(bot, LOOKS_AT)) {
        if (!canBeRobbed(*player))
            continue;
        auto fight = fightBetween(bot, FIGHT_TYPE_TRANSPORT, LINEUP_TYPE_MAIN, *player, LINEUP_TYPE_MAIN);
        auto results = computeWithReport(bot.server, fight);
        if (results.empty())
            return proto::FIGHT_REFUSED;
        return recordRobbery(*player, bot, isWon(fight, results), results[0].reporter_id());
    }
    return proto::NOT_YET;
}
const BotRoutine robbing({.name = "escort", .from = 26, .every = 12 * MINUTE, .act = robAsBot});

void beginDay(Player& player)
{
    constexpr int64_t FIRST_PRICE = 20;
    auto& own = ownRoad(player);
    own.set_rest_gold_times(ESCORTS_A_DAY);
    own.set_rest_rob_times(ROBBERIES_A_DAY);
    own.set_cost_next(FIRST_PRICE);
    renewFreeDraws(player);
    // New players have neither goods nor a level yet.
    own.set_gold_goods_quality(std::max(WORST_GOODS, own.gold_goods_quality()));
    own.set_t_level(std::max<int64_t>(1, own.t_level()));
}

void updateRedDots(Player& player)
{
    setRedDot(player.state, proto::RED_TRANSPORT, canSendShipment(player));
}

Feature feature(FUNCTION_TRANSPORT, [] {
    registerTimeFields<msg::TransportEnterRes>({"arrive_time", "rob_goods.rest_time"}, [](int64_t now) {
        return now + longestOf(tables().getTable<Goods>(), &Goods::duration);
    });
    registerTimeFields<save::Escort>({"refreshed"});
    at(Moment::SignedIn, scheduleArrival);
    at(Moment::NewDay, beginDay);
    at(Moment::Changed, deliverIfArrived);
    at(Moment::Settled, updateRedDots);
    on<msg::TransportEnterReq>(enter);
    on<msg::TransportRefreshGoodsReq>(drawGoods);
    on<msg::TransportBeginReq>(beginJourney);
    on<msg::TransportRefreshBestGoodsReq>(sendBestGoods);
    on<msg::TransportOnekeyReq>(deliverNow);
    on<msg::TransportDirectReq>(arriveNow);
    on<msg::TransportQueryGoodsReq>(queryCarrier);
    on<msg::TransportArrivedReq>(replaceCarrier);
    on<msg::TransportQueryConvoyReq>(queryOwnCarrier);
    on<msg::TransportRefreshEnemyReq>(refreshRoad);
    on<msg::TransportRobReq>(rob);
    on<msg::TransportBuyRobTimesReq>(buyRobbery);
    on<msg::TransportLogReq>(queryLog);
});

}

}
