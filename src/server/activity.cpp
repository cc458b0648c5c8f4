#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/rules/luckywish.h"
#include "app/rules/meals.h"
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
#include "server/days.h"
#include "server/festival.h"
#include "server/keepNewest.h"
#include "server/mail.h"
#include "server/refusals.h"
#include "server/replyFromState.h"
#include "table/rewards.pb.h"
#include "vz/Date.h"
#include "vz/ranges.h"

namespace server {

namespace {

template<class Marks>
void extendTo(Marks& marks, size_t size)
{
    while (static_cast<size_t>(marks.size()) < size)
        marks.Add(false);
}

// --- meals

/// A row of numbers for each meal. `MealField` says what they are.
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
    return vz::localDate(player.server.now()).secondsOfDay() - meal[MEAL_BEGIN];
}

int eat(Player& player, const msg::DailyEnergyAwardReq& request, msg::DailyEnergyAwardRes& reply)
{
    auto all = meals();
    if (request.which() < 0 || request.which() >= std::ssize(all))
        return proto::NOT_FOUND;
    auto& meal = all[static_cast<size_t>(request.which())];
    auto which = static_cast<int>(request.which());
    double since = secondsSince(player, meal);
    bool isFree = request.op() == EAT_FREE;
    if (eatenMeals(player)[which])
        return proto::ALREADY_DONE;
    bool mustPay = since > meal[MEAL_FREE]; // whoever comes so late
    if (since < 0 || (isFree && mustPay))
        return proto::NOT_YET; // the code for any condition that isn't met
    if (!isFree && !player.pay({{ITEM_DIAMOND_ENTRY, static_cast<int64_t>(meal[MEAL_PRICE])}}))
        return proto::NOT_ENOUGH;
    eatenMeals(player)[which] = true;
    *reply.add_prizes() = makePrize(ITEM_ENERGY_ENTRY, static_cast<int64_t>(meal[MEAL_ENERGY]));
    // Energy has a limit. What exceeds it comes by mail, in the name of the hub where the meals are.
    giveOrMail(player, FUNCTION_FULI, reply.prizes());
    return 0;
}

// --- the growth fund

/// Whoever has bought the fund once gets its prizes level by level.
int buyFund(Player& player, const msg::FundBuyReq&, msg::FundBuyRes&)
{
    constexpr int64_t MIN_VIP = 3;
    auto& fund = player.state.change<msg::FundQueryRes>();
    if (fund.purchased())
        return proto::ALREADY_DONE;
    if (player.info().vip() < MIN_VIP)
        return proto::LEVEL_TOO_LOW;
    auto price = setting("FUND_PRICE");
    if (!player.pay({{ITEM_DIAMOND_ENTRY, price}}))
        return proto::NOT_ENOUGH;
    fund.set_purchased(true);
    return 0;
}

int claimFund(Player& player, const msg::FundAwardReq& request, msg::FundAwardRes& reply)
{
    constexpr size_t LEVEL = 0, DROP = 1; // of a tier
    auto tiers = tables().getVariable("FUND_INFO").pairs();
    auto& fund = player.state.change<msg::FundQueryRes>();
    if (request.which() < 0 || request.which() >= std::ssize(tiers))
        return proto::NOT_FOUND;
    auto& tier = tiers[static_cast<size_t>(request.which())];
    if (!fund.purchased() || static_cast<double>(player.level()) < tier.at(LEVEL))
        return proto::NOT_YET;
    extendTo(*fund.mutable_award_status(), tiers.size());
    if (fund.award_status(static_cast<int>(request.which())))
        return proto::ALREADY_DONE;
    fund.set_award_status(static_cast<int>(request.which()), true);
    *reply.mutable_prizes() = roll(player.server, static_cast<int64_t>(tier.at(DROP)), player.level());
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

void addToWinnersOfToday(Player& player)
{
    auto& lottery = player.server.state.change<save::Lottery>();
    if (int64_t today = vz::startOfDay(player.server.now()); lottery.day() != today) {
        lottery.set_day(today);
        lottery.clear_winners();
    }
    lottery.add_winners(player.info().nickname());
}

/// What yesterday's guess has won. Marks it as claimed.
Prizes takeWishPrizes(Player& player)
{
    auto& wish = player.state.change<msg::LotteryQueryRes>();
    wish.set_award_status(true);
    int wrongGuesses = WISH_HEROES - rightGuesses(wish);
    if (wrongGuesses >= wish.awards_size()) // `awards` has a drop for no wrong guess, one for a single one, and so on
        return Prizes();
    return roll(player.server, wish.awards(wrongGuesses), player.level());
}

void mailUnclaimedWish(Player& player)
{
    auto& wish = player.state.get<msg::LotteryQueryRes>();
    if (!wish.yesterday_numbers().empty() && !wish.award_status())
        mailUnclaimed(player, FUNCTION_LUCKY_WISH, takeWishPrizes(player));
}

/// Mails the prize of the player's last guess, if he stayed away on the next day, when he could have claimed it.
/// `settleOldWishes` has just moved that guess to `yesterday_numbers`.
void mailMissedWish(Player& player)
{
    auto& wish = player.state.change<msg::LotteryQueryRes>();
    int64_t today = vz::startOfDay(player.server.now()), dayOfPrize = dayAfter(lastDayOf(player), 1);
    bool hasMissedPrize = dayOfPrize < today && !wish.yesterday_numbers().empty();
    if (!hasMissedPrize)
        return;
    *wish.mutable_winning_numbers() = heroesDrawnOn(player.server, dayOfPrize); // with these the guess is compared
    mailUnclaimedWish(player);
    wish.clear_yesterday_numbers();
}

/// A guess is for the heroes that are drawn on the next day. On that day its prize can be claimed, later it comes by
/// mail.
void settleOldWishes(Player& player)
{
    auto& wish = player.state.change<msg::LotteryQueryRes>();
    mailUnclaimedWish(player); // for the guess before the last one
    *wish.mutable_yesterday_numbers() = wish.today_numbers();
    wish.clear_today_numbers();
    wish.set_award_status(wish.yesterday_numbers().empty()); // without a guess nothing waits to be claimed
    mailMissedWish(player); // for the last guess, if it wasn't made yesterday but earlier
}

void beginWishDay(Player& player)
{
    settleOldWishes(player);
    auto& server = player.server;
    auto& wish = player.state.change<msg::LotteryQueryRes>();
    *wish.mutable_winning_numbers() = heroesDrawnOn(server, vz::startOfDay(server.now()));
    if (rightGuesses(wish) == WISH_HEROES)
        addToWinnersOfToday(player);
    wish.clear_awards();
    for (double drop : tables().getVariable("LOTTERY_AWARDS").numbers())
        wish.add_awards(static_cast<int64_t>(drop));
}

int queryWish(Player& player, const msg::LotteryQueryReq&, msg::LotteryQueryRes& reply)
{
    auto& lottery = player.server.state.get<save::Lottery>();
    reply = player.state.get<msg::LotteryQueryRes>();
    if (lottery.day() != vz::startOfDay(player.server.now())) // nobody has won today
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
    auto canBeDrawn = [&heroes](int64_t number) { return vz::contains(heroes, static_cast<double>(number)); };
    int64_t now = player.server.now();
    if (vz::localDate(now).secondsOfDay() >= WISHES_UNTIL)
        return ENDED_TODAY;
    // A player's day can begin some time after midnight. Until then, a guess would count as yesterday's: for today's
    // heroes, who may be known already.
    bool hasDayBegun = player.day() >= vz::startOfDay(now);
    if (!hasDayBegun)
        return ENDED_TODAY;
    if (request.numbers_size() != WISH_HEROES || !std::ranges::all_of(request.numbers(), canBeDrawn))
        return proto::NOT_FOUND;
    *player.state.change<msg::LotteryQueryRes>().mutable_today_numbers() = request.numbers();
    return 0;
}

int claimWish(Player& player, const msg::LotteryAwardReq&, msg::LotteryAwardRes& reply)
{
    auto& wish = player.state.change<msg::LotteryQueryRes>();
    if (wish.award_status())
        return proto::ALREADY_DONE;
    *reply.mutable_prizes() = takeWishPrizes(player);
    player.give(reply.prizes());
    return 0;
}

// --- what was missed while the player stayed away

/// What a player of that level has missed of one kind in these days.
msg::ResourceRecoveryRow missedPrizes(const table::ResourceGetbackInfo& kind, int64_t level, int64_t days)
{
    constexpr int64_t POINTS_A_DAY = 60; // of energy or vitality. The other kinds count whole days
    msg::ResourceRecoveryRow missed;
    missed.set_entry(kind.entry());
    missed.set_days(days);
    missed.set_num(days * (isEnergyOrVitality(kind.entry()) ? POINTS_A_DAY : 1));
    for (int i = 0; i < kind.item_size(); i++) {
        auto thing = Setting(kind.item(i)).numbers(); // its category and number
        if (thing.size() < 2)
            continue;
        double growth = i < kind.amount_add_size() ? kind.amount_add(i) : 0; // with each level
        double each = kind.amount(i) + growth * static_cast<double>(level - kind.start_level());
        *missed.add_items() =
            makePrize(static_cast<int64_t>(thing[1]), static_cast<int64_t>(each * static_cast<double>(missed.num())),
                      static_cast<int64_t>(thing[0]));
    }
    return missed;
}

/// Welcomes a player who was away for a day or more: with what was missed on the last days, and after a long time with
/// activities of their own.
void welcomeBack(Player& player)
{
    constexpr int64_t MAX_DAYS = 3;
    int64_t now = player.server.now(), seen = player.state.get<save::SignIn>().seen();
    player.state.change<save::SignIn>().set_seen(now);
    int64_t away = seen ? vz::daysBetween(seen, now) : 0;
    startReturnOffers(player, away);
    auto& offers = *player.state.change<msg::ResourceRecoveryInfoRes>().mutable_item_infos();
    // The day of the last visit isn't missed, and neither is today.
    if (int64_t missedDays = std::min(MAX_DAYS, away - 1); missedDays > 0) {
        offers.Clear();
        for (auto& kind : tables().getResourceRegainInfo()) {
            bool needsGuild = kind.entry() == MISSED_GUILD_TRAINING;
            if (player.level() >= kind.start_level() && (!needsGuild || player.stats().guild_id()))
                *offers.Add() = missedPrizes(kind, player.level(), missedDays);
        }
    }
    player.state.change<msg::QueryMyselfRes>().set_has_recovery(!offers.empty());
}

/// Notes when the player was last online, for others to see. Not more often than once a minute, because each change is
/// saved, but also when the clock was put back.
void updateLastSeen(Player& player)
{
    int64_t now = player.server.now();
    if (!player.connection.expired() && std::abs(now - player.state.get<save::SignIn>().seen()) >= MINUTE)
        player.state.change<save::SignIn>().set_seen(now);
}

/// Sells the missed prizes of one kind or, with entry 0, of all of them.
int recover(Player& player, const msg::ResourceRecoveryReq& request, msg::ResourceRecoveryRes& reply)
{
    auto& offers = *player.state.change<msg::ResourceRecoveryInfoRes>().mutable_item_infos();
    auto isMeant = [&](auto& offer) { return request.entry() == 0 || offer.entry() == request.entry(); };
    int64_t cost = 0;
    Prizes prizes;
    for (auto& offer : offers) {
        if (!isMeant(offer))
            continue;
        cost += missedPrizesPrice(offer, request.is_diamond());
        for (auto& prize : offer.items())
            if (int64_t amount = recoveredAmount(prize.amount(), request.is_diamond()); amount > 0) {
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
    offers.erase(std::remove_if(offers.begin(), offers.end(), isMeant), offers.end());
    player.state.change<msg::QueryMyselfRes>().set_has_recovery(!offers.empty());
    return 0;
}

// --- every day

bool hasFreeMeal(Player& player)
{
    auto all = meals();
    auto& eaten = player.state.get<msg::DailyEnergyQueryRes>().award_status();
    for (size_t i = 0; i < all.size(); i++) {
        double since = secondsSince(player, all[i]);
        bool isEaten = std::cmp_less(i, eaten.size()) && eaten[static_cast<int>(i)];
        if (!isEaten && since >= 0 && since <= all[i][MEAL_FREE])
            return true;
    }
    return false;
}

void updateRedDots(Player& player)
{
    setRedDot(player.state, proto::RED_ENERGY, hasFreeMeal(player));
    // The fund's icon stands in the town until everything has been paid out.
    auto& fund = player.state.get<msg::FundQueryRes>();
    auto tiers = std::ssize(tables().getVariable("FUND_INFO").pairs());
    setRedDot(player.state, proto::RED_FUND_SW, std::ranges::count(fund.award_status(), true) < tiers);
}

void beginDay(Player& player)
{
    player.state.change<msg::DailyEnergyQueryRes>().clear_award_status();
    beginWishDay(player);
    // Whoever is just signing in is welcomed here already: before `Moment::SignedIn` comes, `updateLastSeen` overwrites
    // since when the player was away.
    if (player.isSigningIn)
        welcomeBack(player);
}

Feature feature(ALWAYS_OPEN, [] {
    at(Moment::NewDay, beginDay);
    at(Moment::SignedIn, welcomeBack);
    at(Moment::Settled, updateRedDots);
    at(Moment::Changed, updateLastSeen);
    on(replyFromState<msg::DailyEnergyQueryReq, msg::DailyEnergyQueryRes>);
    on<msg::DailyEnergyAwardReq>(eat);
    on(replyFromState<msg::FundQueryReq, msg::FundQueryRes>);
    on<msg::FundBuyReq>(buyFund); // it is sold before its icon comes to the town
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
