#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/rules/luckywish.h"
#include "app/rules/missedprizes.h"
#include "app/rules/prize.h"
#include "app/rules/protocol.h"
#include "app/rules/reddots.h"
#include "message/activity.pb.h"
#include "message/player.pb.h"
#include "save/save.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/changes.h"
#include "server/festival.h"
#include "server/keepNewest.h"
#include "server/mail.h"
#include "server/refusals.h"
#include "server/replyFromState.h"
#include "server/season.h"
#include "table/rewards.pb.h"
#include "vz/Date.h"

namespace server {

namespace {

/// Fills the list up to that size.
template<class Marks>
void extendTo(Marks& marks, size_t size)
{
    while (static_cast<size_t>(marks.size()) < size)
        marks.Add(false);
}

// --- meals

enum Meal { FROM, ENERGY, PRICE, FREE, MEAL_FIELDS };

std::vector<Setting::Numbers> meals()
{
    auto meals = tables().getVariable("DAILY_ENERGY_INFO").pairs();
    std::erase_if(meals, [](auto& meal) { return meal.size() < MEAL_FIELDS; });
    return meals;
}

auto& eatenMeals(Player& player)
{
    auto& marks = *player.state.change<msg::DailyEnergyQueryRes>().mutable_award_status();
    extendTo(marks, meals().size());
    return marks;
}

/// Seconds since a meal began; negative when it is still to come.
double secondsSince(Player& player, const Setting::Numbers& meal)
{
    return vz::localDate(player.server.now()).secondsOfDay() - meal[FROM];
}

int eat(Player& player, const msg::DailyEnergyAwardReq& request, msg::DailyEnergyAwardRes& reply)
{
    auto all = meals();
    if (request.which() < 0 || request.which() >= std::ssize(all))
        return proto::NOT_FOUND;
    auto& meal = all[static_cast<size_t>(request.which())];
    auto which = static_cast<int>(request.which());
    double since = secondsSince(player, meal);
    if (eatenMeals(player)[which])
        return proto::ALREADY_DONE;
    if (since < 0 || (request.op() == 1 && since > meal[FREE]))
        return proto::NOT_YET;
    if (request.op() != 1 && !player.pay({{ITEM_DIAMOND_ENTRY, static_cast<int64_t>(meal[PRICE])}}))
        return proto::NOT_ENOUGH;
    eatenMeals(player)[which] = true;
    *reply.add_prizes() = makePrize(ITEM_ENERGY_ENTRY, static_cast<int64_t>(meal[ENERGY]));
    giveOrMail(player, FUNCTION_FULI, reply.prizes());
    return 0;
}

// --- the growth fund

int buyFund(Player& player, const msg::FundBuyReq&, msg::FundBuyRes&)
{
    constexpr int64_t VIP = 3;
    auto& fund = player.state.change<msg::FundQueryRes>();
    if (fund.purchased())
        return proto::ALREADY_DONE;
    if (player.info().vip() < VIP)
        return proto::LEVEL_TOO_LOW;
    auto price = setting("FUND_PRICE");
    if (!player.pay({{ITEM_DIAMOND_ENTRY, price}}))
        return proto::NOT_ENOUGH;
    fund.set_purchased(true);
    return 0;
}

int claimFund(Player& player, const msg::FundAwardReq& request, msg::FundAwardRes& reply)
{
    auto tiers = tables().getVariable("FUND_INFO").pairs();
    auto& fund = player.state.change<msg::FundQueryRes>();
    if (request.which() < 0 || request.which() >= std::ssize(tiers))
        return proto::NOT_FOUND;
    auto& tier = tiers[static_cast<size_t>(request.which())];
    if (!fund.purchased() || static_cast<double>(player.level()) < tier.at(0))
        return proto::NOT_YET;
    extendTo(*fund.mutable_award_status(), tiers.size());
    if (fund.award_status(static_cast<int>(request.which())))
        return proto::ALREADY_DONE;
    fund.set_award_status(static_cast<int>(request.which()), true);
    *reply.mutable_prizes() = roll(player.server, static_cast<int64_t>(tier.at(1)), player.level());
    player.give(reply.prizes());
    return 0;
}

// --- the lucky wish: which three heroes are drawn?

using Numbers = google::protobuf::RepeatedField<int64_t>;

Numbers drawHeroes(Server& server)
{
    Numbers numbers;
    auto heroes = tables().getVariable("LOTTERY_HERO_NUMBER").numbers();
    for (int i = 0; i < WISH_HEROES && !heroes.empty(); i++) { // none is drawn twice
        auto drawn = heroes.begin() + server.random.between(0, std::ssize(heroes) - 1);
        numbers.Add(static_cast<int64_t>(*drawn));
        heroes.erase(drawn);
    }
    return numbers;
}

/// The heroes drawn on a day are kept, for players who guessed the evening before and come late.
const Numbers& heroesDrawnOn(Server& server, int64_t day)
{
    constexpr int64_t KEPT = 100; // days
    auto& known = server.state.get<save::Lottery>().past();
    if (auto past = known.find(day); past != known.end())
        return past->second.numbers();
    auto& past = *server.state.change<save::Lottery>().mutable_past();
    eraseIf(past, [&](auto& each) { return each.first < dayAfter(day, -KEPT); });
    return *past[day].mutable_numbers() = drawHeroes(server);
}

void announceWinner(Player& player)
{
    auto& lottery = player.server.state.change<save::Lottery>();
    if (int64_t today = vz::startOfDay(player.server.now()); lottery.day() != today) {
        lottery.set_day(today);
        lottery.clear_winners();
    }
    lottery.add_winners(player.info().nickname());
}

/// What yesterday's guess has won.
Prizes claimablePrizes(Player& player)
{
    auto& wish = player.state.change<msg::LotteryQueryRes>();
    int row = WISH_HEROES - rightGuesses(wish);
    wish.set_award_status(true);
    return row < wish.awards_size() ? roll(player.server, wish.awards(row), player.level()) : Prizes();
}

/// Compares the player's last guess with what was drawn on the day after it. If the player comes later than that, the
/// prize is sent by mail.
void settleLastWish(Player& player)
{
    auto& server = player.server;
    auto& wish = player.state.change<msg::LotteryQueryRes>();
    auto sendLeft = [&] {
        if (!wish.yesterday_numbers().empty() && !wish.award_status())
            mailUnclaimed(player, FUNCTION_LUCKY_WISH, claimablePrizes(player));
    };
    sendLeft();
    int64_t today = vz::startOfDay(server.now()), drawn = dayAfter(lastDayOf(player), 1);
    *wish.mutable_yesterday_numbers() = wish.today_numbers();
    wish.clear_today_numbers();
    wish.set_award_status(wish.yesterday_numbers().empty());
    if (drawn < today && !wish.yesterday_numbers().empty()) {
        *wish.mutable_winning_numbers() = heroesDrawnOn(server, drawn);
        sendLeft();
        wish.clear_yesterday_numbers();
    }
    *wish.mutable_winning_numbers() = heroesDrawnOn(server, today);
    if (rightGuesses(wish) == WISH_HEROES)
        announceWinner(player);
    wish.clear_awards();
    for (double drop : tables().getVariable("LOTTERY_AWARDS").numbers())
        wish.add_awards(static_cast<int64_t>(drop));
}

int queryWish(Player& player, const msg::LotteryQueryReq&, msg::LotteryQueryRes& reply)
{
    auto& lottery = player.server.state.get<save::Lottery>();
    reply = player.state.get<msg::LotteryQueryRes>();
    if (lottery.day() != vz::startOfDay(player.server.now()))
        return 0;
    for (auto& name : lottery.winners()) {
        auto& winner = *reply.add_winners();
        winner.set_district(player.server.options().district);
        winner.set_nickname(name);
    }
    return 0;
}

int makeWish(Player& player, const msg::LotteryBuyReq& request, msg::LotteryBuyRes&)
{
    auto heroes = tables().getVariable("LOTTERY_HERO_NUMBER").numbers();
    int64_t now = player.server.now();
    // A player whose day hasn't begun yet would guess what may have been drawn already.
    if (vz::localDate(now).secondsOfDay() >= WISHES_UNTIL || player.day() < vz::startOfDay(now))
        return ENDED_TODAY;
    if (request.numbers_size() != WISH_HEROES || !std::ranges::all_of(request.numbers(), [&](int64_t number) {
            return std::ranges::find(heroes, static_cast<double>(number)) != heroes.end();
        }))
        return proto::NOT_FOUND;
    *player.state.change<msg::LotteryQueryRes>().mutable_today_numbers() = request.numbers();
    return 0;
}

int claimWish(Player& player, const msg::LotteryAwardReq&, msg::LotteryAwardRes& reply)
{
    auto& wish = player.state.change<msg::LotteryQueryRes>();
    if (wish.award_status())
        return proto::ALREADY_DONE;
    *reply.mutable_prizes() = claimablePrizes(player);
    player.give(reply.prizes());
    return 0;
}

// --- what was missed while the player stayed away

/// Offers what was missed on the last days, up to a limit.
void offerMissedPrizes(Player& player)
{
    constexpr int64_t MAXIMUM = 3;
    int64_t now = player.server.now(), seen = player.state.get<save::SignIn>().seen();
    player.state.change<save::SignIn>().set_seen(now);
    int64_t away = seen ? vz::daysBetween(seen, now) : 0, missed = std::min(MAXIMUM, away - 1);
    startReturnOffers(player, away);
    auto& rows = *player.state.change<msg::ResourceRecoveryInfoRes>().mutable_item_infos();
    if (missed > 0) {
        rows.Clear();
        for (auto& kind : tables().getResourceRegainInfo()) {
            constexpr int64_t POINTS_A_DAY = 60; // of what comes back by itself: energy and vitality
            constexpr int64_t GUILD_TRAINING = 14;
            if (player.level() < kind.start_level() || (kind.entry() == GUILD_TRAINING && !player.stats().guild_id()))
                continue;
            auto& row = *rows.Add();
            row.set_entry(kind.entry());
            row.set_days(missed);
            row.set_num(missed * (kind.entry() <= 2 ? POINTS_A_DAY : 1));
            for (int i = 0; i < kind.item_size(); i++) {
                auto what = Setting(kind.item(i)).numbers();
                if (what.size() < 2)
                    continue;
                double more = i < kind.amount_add_size() ? kind.amount_add(i) : 0;
                auto& prize = *row.add_items();
                prize.set_category(static_cast<int64_t>(what[0]));
                prize.set_refer(static_cast<int64_t>(what[1]));
                prize.set_amount(static_cast<int64_t>(
                    (kind.amount(i) + more * static_cast<double>(player.level() - kind.start_level())) *
                    static_cast<double>(row.num())));
            }
        }
    }
    player.state.change<msg::QueryMyselfRes>().set_has_recovery(!rows.empty());
}

/// Notes when the player was last online, for others to see.
void updateLastSeen(Player& player)
{
    int64_t now = player.server.now();
    if (!player.connection.expired() && std::abs(now - player.state.get<save::SignIn>().seen()) >= MINUTE)
        player.state.change<save::SignIn>().set_seen(now);
}

int recover(Player& player, const msg::ResourceRecoveryReq& request, msg::ResourceRecoveryRes& reply)
{
    auto& rows = *player.state.change<msg::ResourceRecoveryInfoRes>().mutable_item_infos();
    auto isMeant = [&](auto& row) { return request.entry() == 0 || row.entry() == request.entry(); };
    int64_t cost = 0;
    Prizes prizes;
    for (auto& row : rows) {
        if (!isMeant(row))
            continue;
        cost += missedPrizesPrice(row, request.is_diamond());
        for (auto& prize : row.items())
            if (int64_t amount = prize.amount() / (request.is_diamond() ? 1 : 2); amount > 0) {
                auto& kept = *prizes.Add();
                kept = prize;
                kept.set_amount(amount);
            }
    }
    if (cost <= 0 || prizes.empty())
        return proto::NOT_FOUND;
    if (!player.pay({{request.is_diamond() ? ITEM_DIAMOND_ENTRY : ITEM_GOLD_ENTRY, cost}}))
        return proto::NOT_ENOUGH;
    giveOrMail(player, FUNCTION_RESOURCE_REGAIN, prizes);
    *reply.mutable_prizes() = prizes;
    rows.erase(std::remove_if(rows.begin(), rows.end(), isMeant), rows.end());
    player.state.change<msg::QueryMyselfRes>().set_has_recovery(!rows.empty());
    return 0;
}

// --- every day

void updateRedDots(Player& player)
{
    auto all = meals();
    auto& marks = player.state.get<msg::DailyEnergyQueryRes>().award_status();
    bool isServed = false;
    for (size_t i = 0; i < all.size(); i++) {
        double since = secondsSince(player, all[i]);
        bool isEaten = std::cmp_less(i, marks.size()) && marks[static_cast<int>(i)];
        isServed = isServed || (!isEaten && since >= 0 && since <= all[i][FREE]);
    }
    setRedDot(player.state, proto::RED_POINT_CHANGED, proto::RED_ENERGY, isServed);
    // The fund's icon stands in the town until everything has been paid out.
    auto& fund = player.state.get<msg::FundQueryRes>();
    auto tiers = std::ssize(tables().getVariable("FUND_INFO").pairs());
    setRedDot(player.state, proto::RED_POINT_CHANGED, proto::RED_FUND_SW,
              std::ranges::count(fund.award_status(), true) < tiers);
}

void beginDay(Player& player)
{
    player.state.change<msg::DailyEnergyQueryRes>().clear_award_status();
    settleLastWish(player);
    if (player.isSigningIn) // who stays while the clock jumps has missed nothing
        offerMissedPrizes(player);
}

Feature feature(ALWAYS_OPEN, [] {
    at(Moment::NewDay, beginDay);
    at(Moment::SignedIn, offerMissedPrizes);
    at(Moment::Settled, updateRedDots);
    at(Moment::Changed, updateLastSeen);
    on(replyFromState<msg::DailyEnergyQueryReq, msg::DailyEnergyQueryRes>);
    on<msg::DailyEnergyAwardReq>(eat);
    on(replyFromState<msg::FundQueryReq, msg::FundQueryRes>);
    on<msg::FundBuyReq>(buyFund); // its page is open before its icon
    on<msg::FundAwardReq>(claimFund);
    on<msg::LotteryQueryReq>(queryWish);
    on(replyFromState<msg::ResourceRecoveryInfoReq, msg::ResourceRecoveryInfoRes>);
    on(replyFromState<msg::QueryPayBackPlayerReq, msg::QueryPayBackPlayerRes>); // nobody paid before the game opened
});
Feature luckyWish(FUNCTION_LUCKY_WISH, [] {
    on<msg::LotteryBuyReq>(makeWish);
    on<msg::LotteryAwardReq>(claimWish);
});
Feature lostResources(FUNCTION_RESOURCE_REGAIN, [] { on<msg::ResourceRecoveryReq>(recover); });

}

}
