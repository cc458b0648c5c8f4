#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/notices.h"
#include "app/manager/constants/stores.h"
#include "app/manager/constants/tasks.h"
#include "app/rules/monthcards.h"
#include "app/rules/protocol.h"
#include "app/rules/reddots.h"
#include "app/rules/vip.h"
#include "message/player.pb.h"
#include "message/store.pb.h"
#include "save/save.pb.h"
#include "server/changes.h"
#include "server/chat.h"
#include "server/days.h"
#include "server/developer.h"
#include "server/mail.h"
#include "server/replyFromState.h"
#include "server/signin.h"
#include "server/sortedByKey.h"
#include "server/tasks.h"
#include "table/player.pb.h"
#include "table/stores.pb.h"
#include "vz/Date.h"

namespace server {

namespace {

save::Payments& payments(Player& player)
{
    return player.state.change<save::Payments>();
}

// --- VIP levels and their gifts

void raiseVip(Player& player, int64_t experience)
{
    auto& info = player.changeInfo();
    info.set_vip_xp(info.vip_xp() + experience);
    info.set_vip(std::max(info.vip(), vipOf(info.vip_xp())));
}

using Marks = google::protobuf::RepeatedField<bool>;

bool isMarked(const Marks& marks, int64_t vip)
{
    return vip < marks.size() && marks[static_cast<int>(vip)];
}

/// Buys a gift of a VIP level. Each level has two, and `privilege` says which: the one that is sold only once, or the
/// weekly one. `bought` marks the levels whose gift the player has.
int buyGift(Player& player, int privilege, int64_t vip, Marks& bought)
{
    auto gift = vipGiftAt(privilege, vip);
    if (!gift.drop)
        return proto::NOT_FOUND;
    if (vip > player.info().vip())
        return proto::LEVEL_TOO_LOW;
    if (isMarked(bought, vip))
        return proto::ALREADY_DONE;
    if (!player.pay({{ITEM_DIAMOND_ENTRY, gift.price}}))
        return proto::NOT_ENOUGH;
    if (bought.size() <= vip)
        bought.Resize(static_cast<int>(vip) + 1, false);
    bought[static_cast<int>(vip)] = true;
    giveOrMail(player, FUNCTION_VIP_STORE, roll(player.server, gift.drop, player.level()));
    return 0;
}

msg::VipWeekGiftQueryRes& gifts(Player& player)
{
    return player.state.change<msg::VipWeekGiftQueryRes>();
}

int buyVipGift(Player& player, const msg::BuyVipGiftReq& request, msg::BuyVipGiftRes&)
{
    return buyGift(player, VIP_ONLY_ONE_GIFT_ENTRY, request.vip(), *gifts(player).mutable_buy_vip_status());
}

int buyWeekGift(Player& player, const msg::BuyVipWeekGiftReq& request, msg::BuyVipWeekGiftRes&)
{
    return buyGift(player, VIP_WEEK_GIFT_ENTRY, request.vip(), *gifts(player).mutable_buy_vip_week_status());
}

// --- month cards

/// The player's part of each card in the setting, in the same order.
msg::MonthlyVipQueryRes& cards(Player& player)
{
    auto& cards = player.state.change<msg::MonthlyVipQueryRes>();
    auto count = static_cast<int>(tables().getVariable("MONTHLY_VIP_INFO").pairs().size());
    while (cards.info_size() < count)
        cards.add_info();
    return cards;
}

/// The date some days from now, as 20260901.
int64_t dateAfter(Player& player, int64_t days)
{
    return vz::localDate(dayAfter(player.server.now(), days)).yyyymmdd();
}

bool isRunning(Player& player, const msg::MonthlyVipState& card)
{
    int64_t today = dateAfter(player, 0);
    return card.deadline() > today;
}

constexpr int NO_CARD = -1;

/// How many days a card still runs from a day on. They are counted one by one, since the deadline is a date such as
/// 20260901.
int64_t daysLeftOn(int64_t day, const msg::MonthlyVipState& card)
{
    int64_t left = 0;
    while (vz::localDate(dayAfter(day, left)).yyyymmdd() < card.deadline())
        left++;
    return left;
}

/// The place of the most expensive card that the money is worth.
int bestCardFor(double money, const std::vector<Setting::Numbers>& settings)
{
    int best = NO_CARD;
    for (int i = 0; i < static_cast<int>(settings.size()); i++) {
        bool isWorth = settings[i].size() > CARD_DAYS && settings[i][CARD_PRICE] <= money;
        if (isWorth && (best == NO_CARD || settings[i][CARD_PRICE] > settings[best][CARD_PRICE]))
            best = i;
    }
    return best;
}

/// A payment starts the most expensive card that it is worth. If that card is running already, it runs longer.
void startCard(Player& player, double money)
{
    auto settings = tables().getVariable("MONTHLY_VIP_INFO").pairs();
    int best = bestCardFor(money, settings);
    if (best == NO_CARD)
        return;
    auto& card = *cards(player).mutable_info(best);
    int64_t daysLeft = daysLeftOn(player.server.now(), card);
    card.set_deadline(dateAfter(player, daysLeft + static_cast<int64_t>(settings[best][CARD_DAYS])));
    if (settings[best].size() > CARD_NAME)
        announce(player.server, NOTICE_ENTRY_BUY_MONTH_CARD,
                 {player.info().nickname(), std::to_string(static_cast<int64_t>(settings[best][CARD_NAME]))});
}

int queryCards(Player& player, const msg::MonthlyVipQueryReq&, msg::MonthlyVipQueryRes& reply)
{
    reply = cards(player);
    return 0;
}

int claimCard(Player& player, const msg::MonthlyVipAwardReq& request, msg::MonthlyVipAwardRes& reply)
{
    auto settings = tables().getVariable("MONTHLY_VIP_INFO").pairs();
    int64_t which = request.which();
    if (which < 0 || which >= static_cast<int64_t>(settings.size()))
        return proto::NOT_FOUND;
    auto& card = *cards(player).mutable_info(static_cast<int>(which));
    if (!isRunning(player, card))
        return proto::NOT_YET;
    if (card.award_status())
        return proto::ALREADY_DONE;
    card.set_award_status(1);
    auto diamonds = static_cast<int64_t>(settings[static_cast<size_t>(which)][CARD_DIAMONDS]);
    player.give(TYPE_ITEM, ITEM_DIAMOND_ENTRY, diamonds, reply.mutable_prizes());
    return 0;
}

/// Whoever buys a card shortly before midnight may not get to claim the diamonds of that first day. If so, they come by
/// mail when the player's next day begins.
void mailFirstDays(Player& player)
{
    auto settings = tables().getVariable("MONTHLY_VIP_INFO").pairs();
    int64_t dayJustOver = lastDayOf(player);
    Prizes missed;
    for (size_t i = 0; i < settings.size(); i++) {
        auto& card = cards(player).info(static_cast<int>(i));
        int64_t days = static_cast<int64_t>(settings[i].at(CARD_DAYS)), left = daysLeftOn(dayJustOver, card);
        bool wasBoughtThatDay = left > 0 && left % days == 0; // perhaps more than once
        bool isClaimed = card.award_status() != 0;
        if (!wasBoughtThatDay || isClaimed)
            continue;
        auto& prize = *missed.Add();
        prize.set_category(TYPE_ITEM);
        prize.set_refer(ITEM_DIAMOND_ENTRY);
        prize.set_amount(static_cast<int64_t>(settings[i].at(CARD_DIAMONDS)));
    }
    mailUnclaimed(player, FUNCTION_MONTH_CARD, std::move(missed));
}

// --- packs: permanent ones, and some that are offered anew every week. The payment for a pack of the week names a
// product, which only has the pack's price.

enum OfferField { PRICE, DROP, TIMES, DISCOUNT, LEVEL, OFFER_FIELDS };

std::vector<msg::ActivityGiftPack> packsOfWeek(Player& player)
{
    std::vector<msg::ActivityGiftPack> packs;
    int64_t monday = mondayOf(player.server.now());
    for (auto& offer : tables().getVariable("GIFT_PACK_OFFERS").pairs()) {
        if (offer.size() < OFFER_FIELDS)
            continue;
        auto& pack = packs.emplace_back();
        auto number = [&](int which) { return static_cast<int64_t>(offer[static_cast<size_t>(which)]); };
        pack.set_price(offer[PRICE]);
        pack.set_max_times(number(TIMES));
        pack.set_discount(number(DISCOUNT));
        pack.set_level(number(LEVEL));
        pack.set_des("本週限定");
        *pack.mutable_prizes() = roll(player.server, number(DROP), player.level()); // always the same prizes
        pack.mutable_switch_()->set_start_time(monday);
        pack.mutable_switch_()->set_end_time(dayAfter(monday, 7) - 1);
    }
    return packs;
}

/// Whether the player can still buy one of the packs of the week.
bool hasPackOfWeek(Player& player)
{
    auto& bought = player.state.get<save::Payments>().products();
    for (auto& offer : tables().getVariable("GIFT_PACK_OFFERS").pairs()) {
        if (offer.size() < OFFER_FIELDS || static_cast<double>(player.level()) < offer[LEVEL])
            continue;
        for (auto& product : tables().getActivityGiftPacks()) {
            if (product.price() != offer[PRICE]) // the price tells which product a pack is paid by
                continue;
            auto times = bought.find(product.product_id());
            if (times == bought.end() || static_cast<double>(times->second) < offer[TIMES])
                return true;
        }
    }
    return false;
}

/// How often the player has bought each permanent pack.
void fillTimes(Player& player, google::protobuf::RepeatedPtrField<msg::GiftPackTimes>& times)
{
    for (auto& pack : tables().getTable<table::GiftPacks>()) {
        auto& state = *times.Add();
        state.set_id(pack.product_id());
        state.set_times((*payments(player).mutable_products())[pack.product_id()]);
    }
}

int queryPacks(Player& player, const msg::GiftPacksQueryReq&, msg::GiftPacksQueryRes& reply)
{
    auto& bought = *payments(player).mutable_products();
    for (auto& pack : packsOfWeek(player)) {
        for (auto& product : tables().getActivityGiftPacks())
            if (product.price() == pack.price())
                pack.set_times(bought[product.product_id()]);
        *reply.add_activity_info() = pack;
    }
    fillTimes(player, *reply.mutable_times());
    return 0;
}

// --- payments

void deliverDiamonds(Player& player, const table::RechargeInfo& row, bool isFirst)
{
    auto money = static_cast<double>(row.price());
    msg::RechargeNotify notice;
    notice.set_u_money(money);
    notice.set_diamond(row.amount() + (isFirst ? row.first_rebates() : row.rebates()));
    player.add(ITEM_DIAMOND_ENTRY, notice.diamond());
    raiseVip(player, row.xp());
    startCard(player, money);
    player.send(notice);
}

void deliverPack(Player& player, const table::GiftPacks& row)
{
    giveOrMail(player, FUNCTION_GIFT_PACK, roll(player.server, row.drop_id(), player.level()));
    msg::GiftPacksNotify notice;
    fillTimes(player, *notice.mutable_times());
    player.send(notice);
}

void deliverPackOfWeek(Player& player, const msg::ActivityGiftPack& pack, int64_t times)
{
    giveOrMail(player, FUNCTION_GIFT_PACK, pack.prizes());
    msg::GiftPacksNotify notice;
    notice.set_activity_times(times);
    notice.set_u_money(pack.price());
    player.send(notice);
}

template<class Row>
const Row* rowOf(Rows<Row> rows, const std::string& product)
{
    auto found = std::ranges::find(rows, product, &Row::product_id);
    return found == rows.end() ? nullptr : &*found;
}

/// The pack of the week with that price, if the player may buy it once more.
std::optional<msg::ActivityGiftPack> packOfWeekFor(Player& player, double price, int64_t timesBought)
{
    for (auto& pack : packsOfWeek(player))
        if (pack.price() == price && timesBought < pack.max_times() && player.level() >= pack.level())
            return pack;
    return std::nullopt;
}

/// Gives the player what was paid for, and returns the price. A product is for diamonds, a permanent pack or a pack of
/// the week. Nothing if it isn't sold, or not once more to this player.
std::optional<double> deliver(Player& player, const std::string& product)
{
    int64_t& times = (*payments(player).mutable_products())[product]; // how often the player has bought it
    if (auto diamonds = rowOf(tables().getTable<table::RechargeInfo>(), product)) {
        bool isFirst = times++ == 0;
        deliverDiamonds(player, *diamonds, isFirst);
        return static_cast<double>(diamonds->price());
    }
    if (auto pack = rowOf(tables().getTable<table::GiftPacks>(), product)) {
        if (times >= pack->times())
            return std::nullopt;
        times++;
        deliverPack(player, *pack);
        return pack->price();
    }
    auto row = rowOf(tables().getActivityGiftPacks(), product);
    auto pack = row ? packOfWeekFor(player, row->price(), times) : std::nullopt;
    if (!pack)
        return std::nullopt;
    deliverPackOfWeek(player, *pack, ++times);
    return pack->price();
}

/// Returns what a player paid while the game was tested, once.
int payBack(Player& player, const msg::PayBackAwardReq&, msg::PayBackAwardRes&)
{
    int64_t experience = player.state.get<msg::QueryPayBackPlayerRes>().vip_xp();
    if (player.stats().pay_back_status() == PAY_BACK_DONE)
        return proto::ALREADY_DONE;
    if (experience <= 0)
        return proto::NOT_FOUND;
    player.changeStats().set_pay_back_status(PAY_BACK_DONE);
    raiseVip(player, experience);
    player.add(ITEM_DIAMOND_ENTRY, PAY_BACK_DIAMONDS * experience);
    return 0;
}

/// Money that the player can still pay today. On a developers' server it is only pretended.
int64_t remainingToday(Player& player)
{
    constexpr double MAX_PER_DAY = 1'000'000;
    return static_cast<int64_t>(MAX_PER_DAY - payments(player).today());
}

/// Buys something on a developers' server, without money.
int recharge(Player& player, const msg::DevRechargeReq& request, msg::DevRechargeRes& reply)
{
    if (!player.server.options().isDevelopment)
        return proto::NOT_FOUND;
    if (remainingToday(player) <= 0)
        return proto::LIMIT_REACHED;
    auto money = deliver(player, request.product_id());
    if (!money)
        return proto::NOT_FOUND;
    payments(player).set_today(payments(player).today() + *money);
    for (auto kind : {TASK_RECHARGE, TASK_RECHARGE_DAILY})
        count(player, kind, std::llround(*money * 100)); // tasks count in hundredths
    unlockGiftsForPaying(player, *money);
    reply.set_rest(remainingToday(player));
    reply.set_data("好了");
    return 0;
}

int queryRemaining(Player& player, const msg::QueryDevRechargeReq&, msg::QueryDevRechargeRes& reply)
{
    if (player.server.options().isDevelopment)
        reply.set_rest(remainingToday(player));
    return 0;
}

int queryRecharge(Player& player, const msg::QueryRechargeInfoReq&, msg::QueryRechargeInfoRes& reply)
{
    *reply.mutable_is_buy_gift() = gifts(player).buy_vip_status();
    for (auto [product, times] : sortedByKey(payments(player).products())) {
        auto& state = *reply.add_goods_list();
        state.set_product_id(product);
        state.set_times(times);
    }
    return 0;
}

bool hasPaid(Player& player)
{
    return std::ranges::any_of(player.state.get<save::Payments>().products(),
                               [](auto& product) { return product.second > 0; });
}

int claimFirst(Player& player, const msg::FirstPayAwardReq&, msg::FirstPayAwardRes& reply)
{
    if (!hasPaid(player))
        return proto::NOT_YET;
    if (payments(player).first_claimed())
        return proto::ALREADY_DONE;
    payments(player).set_first_claimed(true);
    auto drop = setting("FIRST_PAY_AWARD");
    *reply.mutable_prizes() = roll(player.server, drop, player.level());
    player.give(reply.prizes());
    return 0;
}

// --- every day

/// Whether there is a gift that the player may buy and can pay for.
bool hasGift(Player& player, int privilege, const Marks& bought)
{
    for (int64_t vip = 0; vip <= player.info().vip(); vip++)
        if (auto gift = vipGiftAt(privilege, vip);
            gift.drop && !isMarked(bought, vip) && player.amount(ITEM_DIAMOND_ENTRY) >= gift.price)
            return true;
    return false;
}

void updateRedDots(Player& player)
{
    auto light = [&](proto::NOTIFY_RP dot, bool on) { setRedDot(player.state, dot, on); };
    bool claimed = player.state.get<save::Payments>().first_claimed();
    auto& gifts = player.state.get<msg::VipWeekGiftQueryRes>();
    light(proto::RED_FIRST_PAY_SW, !claimed); // the icon itself
    light(proto::RED_FIRST_PAY, hasPaid(player) && !claimed);
    light(proto::RED_VIP_GIFT, hasGift(player, VIP_ONLY_ONE_GIFT_ENTRY, gifts.buy_vip_status()));
    light(proto::RED_VIP_WEEK_GIFT, hasGift(player, VIP_WEEK_GIFT_ENTRY, gifts.buy_vip_week_status()));
    light(proto::RED_GIFT_PACKS_ACTIVITY, hasPackOfWeek(player));
    auto waits = [&](auto& card) { return isRunning(player, card) && !card.award_status(); };
    light(proto::RED_MONTHLY_VIP_CARD, std::ranges::any_of(player.state.get<msg::MonthlyVipQueryRes>().info(), waits));
}

/// Packs of the week can be bought again. How many there were is kept, since `hasPaid` has to know.
void resetPacksOfWeek(Player& player)
{
    constexpr const char* EARLIER = "earlier packs"; // instead of a product
    auto& products = *payments(player).mutable_products();
    int64_t bought = 0;
    for (auto& row : tables().getActivityGiftPacks())
        if (auto pack = products.find(row.product_id()); pack != products.end()) {
            bought += pack->second;
            products.erase(pack);
        }
    if (bought > 0)
        products[EARLIER] += bought;
}

void beginDay(Player& player)
{
    payments(player).set_today(0);
    mailFirstDays(player);
    for (auto& card : *cards(player).mutable_info())
        card.set_award_status(0);
    int64_t monday = mondayOf(player.server.now());
    if (payments(player).week() == monday)
        return;
    payments(player).set_week(monday);
    gifts(player).clear_buy_vip_week_status();
    resetPacksOfWeek(player);
}

Feature feature(ALWAYS_OPEN, [] {
    at(Moment::NewDay, beginDay);
    at(Moment::Settled, updateRedDots);
    on(replyFromState<msg::VipWeekGiftQueryReq, msg::VipWeekGiftQueryRes>);
    on<msg::BuyVipGiftReq>(buyVipGift);
    on<msg::BuyVipWeekGiftReq>(buyWeekGift);
    on<msg::MonthlyVipQueryReq>(queryCards);
    on<msg::MonthlyVipAwardReq>(claimCard);
    on<msg::GiftPacksQueryReq>(queryPacks);
    on<msg::DevRechargeReq>(recharge);
    on<msg::QueryDevRechargeReq>(queryRemaining);
    on<msg::QueryRechargeInfoReq>(queryRecharge);
    on<msg::FirstPayAwardReq>(claimFirst);
    on<msg::PayBackAwardReq>(payBack);
});

}

}
