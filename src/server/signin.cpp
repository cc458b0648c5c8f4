#include "server/signin.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/activities.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/prizes.h"
#include "app/rules/prize.h"
#include "app/rules/protocol.h"
#include "app/rules/reddots.h"
#include "app/rules/signin.h"
#include "message/activity.pb.h"
#include "message/carnival.pb.h"
#include "message/festival.pb.h"
#include "save/save.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/changes.h"
#include "server/days.h"
#include "server/mail.h"
#include "server/replyFromState.h"
#include "table/rewards.pb.h"
#include "table/stores.pb.h"
#include "vz/Date.h"

namespace server {

namespace {

save::SignIn& signIn(Player& player)
{
    return player.state.change<save::SignIn>();
}

// --- every day of the month

constexpr int64_t ANY_MONTH = 0; // every month has the same prizes

const table::CheckinInfo* dayOf(Player& player)
{
    int64_t day = vz::localDate(player.server.now()).day;
    for (auto& row : tables().getTable<table::CheckinInfo>())
        if (row.month() == ANY_MONTH && row.idx() == day)
            return &row;
    return nullptr;
}

/// The next prize for the number of days on which the player has signed in; null when all have been claimed.
const table::CheckinTotal* nextTotalPrize(Player& player)
{
    int64_t leastDays = player.state.get<save::SignIn>().goal(); // one more than the last claimed prize took
    for (auto& row : tables().getTable<table::CheckinTotal>())
        if (row.times() >= leastDays)
            return &row;
    return nullptr;
}

/// 0 when there is no next prize.
int64_t daysForNextPrize(Player& player)
{
    auto next = nextTotalPrize(player);
    return next ? next->times() : 0;
}

int queryDays(Player& player, const msg::CheckinQueryReq&, msg::CheckinQueryRes& reply)
{
    reply.set_status(signIn(player).today());
    reply.set_progress_now(signIn(player).signed_());
    reply.set_progress_total(daysForNextPrize(player));
    reply.set_daily_month(ANY_MONTH);
    reply.set_day(vz::localDate(player.server.now()).day);
    return 0;
}

/// Whether the player's VIP level multiplies the day's prize.
bool hasMultiple(Player& player, const table::CheckinInfo& day)
{
    return day.vip() > 0 && player.info().vip() >= day.vip();
}

bool canSign(Player& player)
{
    auto day = dayOf(player);
    if (!day)
        return false;
    int64_t today = player.state.get<save::SignIn>().today();
    // Whoever reaches the day's VIP level only after signing can sign once more, and gets the rest of the prize.
    bool canGetRest = today == CHECKIN_SIGNED && hasMultiple(player, *day);
    return today == CHECKIN_OPEN || canGetRest;
}

/// Gives a bonus by chance. False when there is none this time.
bool drawBonus(Player& player)
{
    constexpr double CHANCE = .1;
    enum Part { NOT_USED, DROP, PARTS }; // of the setting
    auto bonus = tables().getVariable("CHECKIN_BONUS_AWARD").numbers();
    bool isDrawn = bonus.size() >= PARTS && player.server.random.real() < CHANCE;
    if (isDrawn)
        player.give(roll(player.server, static_cast<int64_t>(bonus[DROP]), player.level()));
    return isDrawn;
}

/// Gives the day's prize, which is multiplied from some VIP level on. Whoever reaches that level after signing can sign
/// once more that day, and gets the rest.
int sign(Player& player, const msg::CheckinSignReq&, msg::CheckinSignRes& reply)
{
    auto day = dayOf(player);
    auto& state = signIn(player);
    if (!canSign(player))
        return proto::ALREADY_DONE;
    bool isFirst = state.today() == CHECKIN_OPEN;
    if (isFirst)
        state.set_signed_(state.signed_() + 1);
    int64_t times = hasMultiple(player, *day) ? day->times() : 1, timesGiven = isFirst ? 0 : 1;
    int64_t amount = day->amount() * (times - timesGiven);
    bool canSignAgain = day->vip() > 0 && !hasMultiple(player, *day); // if the player reaches the VIP level today
    state.set_today(canSignAgain ? CHECKIN_SIGNED : CHECKIN_COMPLETE);
    Prizes prizes;
    *prizes.Add() = makePrize(day->refer_id(), amount);
    giveOrMail(player, FUNCTION_SIGN, prizes);
    reply.set_amount(amount);
    reply.set_status(state.today());
    reply.set_day(day->idx());
    if (isFirst && drawBonus(player))
        reply.set_is_bonus(true);
    return 0;
}

/// Claims the next prize for the number of days on which the player has signed in.
int claimTotal(Player& player, const msg::CheckinTotalAwardReq&, msg::CheckinTotalAwardRes& reply)
{
    auto& state = signIn(player);
    auto next = nextTotalPrize(player);
    if (!next)
        return proto::ALREADY_DONE;
    if (state.signed_() < next->times())
        return proto::NOT_YET;
    *reply.mutable_prizes() = roll(player.server, next->drop_id(), player.level());
    player.give(reply.prizes());
    state.set_goal(next->times() + 1); // the least number of days for the prize after it
    reply.set_progress_now(state.signed_());
    reply.set_progress_total(daysForNextPrize(player));
    return 0;
}

// --- gifts for the first days on which the player signs in

auto& loginDays(Player& player)
{
    return *player.state.change<msg::QueryMyselfActivityRes>().mutable_login_accumulate();
}

void countLogin(Player& player)
{
    auto& days = loginDays(player);
    if (days.empty())
        for (auto& row : tables().getTable<table::LoginAccumulate>()) {
            auto& day = *days.Add();
            day.set_carnival_entry(row.entry()); // the number of days that are needed for it
            day.set_stats(LOGIN_TO_COME);
        }
    int64_t today = vz::startOfDay(player.server.now());
    if (signIn(player).login() == today)
        return;
    signIn(player).set_login(today);
    for (auto& day : days) {
        day.set_progress(day.progress() + 1);
        if (day.stats() == LOGIN_TO_COME && day.progress() >= day.carnival_entry())
            day.set_stats(LOGIN_CLAIMABLE);
    }
}

int claimLogin(Player& player, const msg::LoginAccumulateRewardReq& request, msg::LoginAccumulateRewardRes&)
{
    for (auto& day : loginDays(player)) {
        if (day.carnival_entry() != request.entry())
            continue;
        if (day.stats() != LOGIN_CLAIMABLE)
            return day.stats() == LOGIN_CLAIMED ? proto::ALREADY_DONE : proto::NOT_YET;
        day.set_stats(LOGIN_CLAIMED);
        if (auto row = tables().row<table::LoginAccumulate>(request.entry()))
            player.give(roll(player.server, row->drops(), player.level()));
        return 0;
    }
    return proto::NOT_FOUND;
}

// --- a prize for each day on which the player pays

/// The days of this month on which the player has paid. `award` has an entry for each: whether its prize was claimed.
msg::RechargeCheckinQueryRes& paidDays(Player& player)
{
    return player.state.change<msg::RechargeCheckinQueryRes>();
}

/// Marks the prize for one of the paid days as claimed, and returns it. `day` counts the days of the month on which the
/// player has paid, from 0. The table has the prizes of each month in that order.
Prizes takePaidDay(Player& player, int day)
{
    auto& days = paidDays(player);
    days.set_award(day, true);
    int64_t month = days.recharge_time() / 100 % 100; // of yyyymmdd
    int rowOfMonth = 0;
    for (auto& row : tables().getTable<table::RechargeCheckinInfo>()) {
        if (row.month() != month)
            continue;
        if (rowOfMonth == day)
            return roll(player.server, row.drop_id(), player.level());
        rowOfMonth++;
    }
    return {};
}

/// Every month begins anew. What was earned and not claimed comes by mail.
void beginPaidMonth(Player& player)
{
    auto& days = paidDays(player);
    bool hasPaidThisMonth = days.recharge_time() / 100 == vz::localDate(player.server.now()).yyyymmdd() / 100;
    if (hasPaidThisMonth)
        return;
    Prizes left;
    for (int i = 0; i < days.award_size(); i++)
        if (!days.award(i))
            left.MergeFrom(takePaidDay(player, i));
    mailUnclaimed(player, FUNCTION_SUPREME_SIGNIN, std::move(left));
    days.Clear();
}

int claimPaidDay(Player& player, const msg::RechargeCheckinAwardReq& request, msg::RechargeCheckinAwardRes& reply)
{
    auto& days = paidDays(player);
    if (request.day() < 1 || request.day() > days.award_size())
        return proto::NOT_YET;
    auto day = static_cast<int>(request.day()) - 1;
    if (days.award(day))
        return proto::ALREADY_DONE;
    *reply.mutable_prizes() = takePaidDay(player, day);
    player.give(reply.prizes());
    return 0;
}

// --- gifts for buying certain products, and boxes for the points that they bring

msg::HonorSigninStatus& honor(Player& player)
{
    return *player.state.change<msg::HonorSigninQueryRes>().mutable_status();
}

/// Draws one of the drops that a gift can have.
int64_t dropOfGift(Player& player, int64_t gift)
{
    enum Column { DROP, WEIGHT }; // all weights are the same
    for (auto& row : tables().getTable<table::HonorSigninDrop>()) {
        if (row.id() != gift)
            continue;
        auto choices = Setting(row.drop_str()).pairs();
        if (!choices.empty())
            return static_cast<int64_t>(player.server.random.oneOf(choices).at(DROP));
    }
    return 0;
}

/// Whether the gift has been paid for more often than it was claimed.
bool canClaim(const msg::HonorDailyGift& gift)
{
    return gift.times() < gift.award_times();
}

/// Unlocks the week's boxes for which there are enough points now.
void unlockBoxes(msg::HonorSigninStatus& status)
{
    auto boxes = honorBoxes(status.weekly_level());
    for (int i = 0; i < std::min<int>(status.weekly_size(), static_cast<int>(boxes.size())); i++) {
        auto& box = *status.mutable_weekly(i);
        if (box.award_status() == HONOR_BOX_SHUT && status.points() >= boxes[static_cast<size_t>(i)].points)
            box.set_award_status(HONOR_BOX_READY);
    }
}

/// Claims one of today's gifts once, and returns what is in it. Each gift also brings points, which unlock the week's
/// boxes.
Prizes takeGift(Player& player, int at)
{
    auto& status = honor(player);
    auto& gift = *status.mutable_daily(at);
    gift.set_times(gift.times() + 1); // how often it was claimed
    status.set_points(status.points() + honorGifts(status.daily_level()).at(static_cast<size_t>(at)).points);
    unlockBoxes(status);
    return roll(player.server, gift.drop_id(), player.level());
}

Prizes takeBox(Player& player, int at)
{
    auto& status = honor(player);
    status.mutable_weekly(at)->set_award_status(HONOR_BOX_CLAIMED);
    auto box = honorBoxes(status.weekly_level()).at(static_cast<size_t>(at));
    return roll(player.server, box.drop, player.level());
}

/// Sets up the boxes for a new week, and returns what was left in last week's.
Prizes beginHonorWeek(Player& player)
{
    auto& status = honor(player);
    Prizes left;
    for (int i = 0; i < status.weekly_size(); i++)
        if (status.weekly(i).award_status() == HONOR_BOX_READY)
            left.MergeFrom(takeBox(player, i));
    status.set_weekly_level(player.level());
    status.set_points(0);
    status.clear_weekly();
    for (size_t i = 0; i < honorBoxes(status.weekly_level()).size(); i++)
        status.add_weekly()->set_award_status(HONOR_BOX_SHUT);
    return left;
}

/// What was paid for and not claimed comes by mail, and on Mondays what lay in the boxes.
void beginHonorDay(Player& player)
{
    auto& status = honor(player);
    Prizes left;
    for (int i = 0; i < status.daily_size(); i++)
        while (canClaim(status.daily(i)))
            left.MergeFrom(takeGift(player, i));
    int64_t monday = mondayOf(player.server.now());
    if (signIn(player).week() != monday) {
        signIn(player).set_week(monday);
        left.MergeFrom(beginHonorWeek(player));
    }
    mailUnclaimed(player, FUNCTION_HONOR_SIGNIN, std::move(left));
    status.set_daily_level(player.level());
    status.clear_daily();
    for (auto& gift : honorGifts(status.daily_level()))
        status.add_daily()->set_drop_id(dropOfGift(player, gift.content));
}

int queryHonor(Player& player, const msg::HonorSigninQueryReq&, msg::HonorSigninQueryRes& reply)
{
    *reply.mutable_status() = honor(player);
    return 0;
}

int claimGift(Player& player, const msg::HonorSigninDailyAwardReq& request, msg::HonorSigninDailyAwardRes& reply)
{
    auto& status = honor(player);
    if (request.idx() < 0 || request.idx() >= status.daily_size())
        return proto::NOT_FOUND;
    auto at = static_cast<int>(request.idx());
    if (!canClaim(status.daily(at)))
        return proto::NOT_YET;
    player.give(takeGift(player, at));
    *reply.mutable_daily() = status.daily();
    *reply.mutable_weekly() = status.weekly();
    reply.set_points(status.points());
    return 0;
}

int claimBox(Player& player, const msg::HonorSigninWeeklyAwardReq& request, msg::HonorSigninWeeklyAwardRes& reply)
{
    auto& status = honor(player);
    if (request.idx() < 0 || request.idx() >= status.weekly_size())
        return proto::NOT_FOUND;
    auto at = static_cast<int>(request.idx());
    if (int64_t box = status.weekly(at).award_status(); box != HONOR_BOX_READY)
        return box == HONOR_BOX_CLAIMED ? proto::ALREADY_DONE : proto::NOT_YET;
    player.give(takeBox(player, at));
    *reply.mutable_weekly() = status.weekly();
    return 0;
}

// --- every day

void updateRedDots(Player& player)
{
    auto& status = player.state.get<msg::HonorSigninQueryRes>().status();
    auto& days = player.state.get<msg::QueryMyselfActivityRes>().login_accumulate();
    auto nextTotal = nextTotalPrize(player);
    bool canClaimTotal = nextTotal && player.state.get<save::SignIn>().signed_() >= nextTotal->times();
    setRedDot(player.state, proto::RED_CHECKIN, canSign(player) || canClaimTotal);
    // Not a dot: it shows the icon of the prizes for signing in on several days, until all are claimed.
    bool areAllClaimed = std::ranges::all_of(days, [](auto& day) { return day.stats() == LOGIN_CLAIMED; });
    setRedDot(player.state, proto::RED_ACTIVITY_LOGIN_SW, !areAllClaimed);
    auto isClaimable = [](auto& day) { return day.stats() == LOGIN_CLAIMABLE; };
    setRedDot(player.state, proto::RED_ACTIVITY_LOGIN, std::ranges::any_of(days, isClaimable));
    auto isReady = [](auto& box) { return box.award_status() == HONOR_BOX_READY; };
    setRedDot(player.state, proto::RED_HONOR_SIGNIN,
              std::ranges::any_of(status.daily(), canClaim) || std::ranges::any_of(status.weekly(), isReady));
}

void beginDay(Player& player)
{
    signIn(player).set_today(CHECKIN_OPEN);
    beginHonorDay(player);
    beginPaidMonth(player);
    if (!player.connection.expired()) // the login of others is counted when they sign in
        countLogin(player);
}

Feature feature(ALWAYS_OPEN, [] {
    at(Moment::NewDay, beginDay);
    at(Moment::SignedIn, countLogin);
    at(Moment::Settled, updateRedDots);
    on<msg::CheckinQueryReq>(queryDays);
    on(replyFromState<msg::RechargeCheckinQueryReq, msg::RechargeCheckinQueryRes>);
    on<msg::HonorSigninQueryReq>(queryHonor);
});
Feature daily(FUNCTION_SIGN, [] {
    on<msg::CheckinSignReq>(sign);
    on<msg::CheckinTotalAwardReq>(claimTotal);
});
Feature loginGifts(FUNCTION_LJDL, [] { on<msg::LoginAccumulateRewardReq>(claimLogin); });
Feature supremeSignIn(FUNCTION_SUPREME_SIGNIN, [] { on<msg::RechargeCheckinAwardReq>(claimPaidDay); });
Feature honorSignIn(FUNCTION_HONOR_SIGNIN, [] {
    on<msg::HonorSigninDailyAwardReq>(claimGift);
    on<msg::HonorSigninWeeklyAwardReq>(claimBox);
});

/// Unlocks the day's gifts for buying a product of that price. A gift names its product by its number among those of
/// the default zone, from 1.
void unlockGifts(Player& player, double money)
{
    std::vector<const table::RechargeInfo*> products;
    for (auto& row : tables().getTable<table::RechargeInfo>())
        if (row.zone() == 0)
            products.push_back(&row);
    auto& status = honor(player);
    auto gifts = honorGifts(status.daily_level());
    for (size_t i = 0; i < gifts.size() && static_cast<int>(i) < status.daily_size(); i++) {
        auto product = static_cast<size_t>(gifts[i].product) - 1;
        auto& gift = *status.mutable_daily(static_cast<int>(i));
        bool isPaidFor = product < products.size() && static_cast<double>(products[product]->price()) == money;
        bool canGetMore = gift.award_times() < gifts[i].timesADay;
        if (isPaidFor && canGetMore)
            gift.set_award_times(gift.award_times() + 1);
    }
}

}

void unlockGiftsForPaying(Player& player, double money)
{
    beginPaidMonth(player); // `beginDay` does so too, but comes late when something has failed at midnight
    auto& days = paidDays(player);
    int64_t today = vz::localDate(player.server.now()).yyyymmdd();
    bool isFirstToday = days.recharge_time() != today;
    if (isFirstToday) {
        days.set_recharge_time(today);
        days.set_time(days.time() + 1);
        days.add_award(false);
    }
    unlockGifts(player, money);
}

}
