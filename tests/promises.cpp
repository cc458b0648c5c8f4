#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/config/texts.h"
#include "app/manager/constants/items.h"
#include "app/models/recruit/RecruitModel.h"
#include "app/rules/bounty.h"
#include "app/rules/displayInfo.h"
#include "app/rules/protocol.h"
#include "app/rules/tournament.h"
#include "message/arena.pb.h"
#include "message/bag.pb.h"
#include "message/ladder.pb.h"
#include "message/recruit.pb.h"
#include "message/store.pb.h"
#include "message/wish.pb.h"
#include "player.h"
#include "save/save.pb.h"
#include "server/Feature.h"
#include "table/growth.pb.h"
#include "table/items.pb.h"
#include "table/recruit.pb.h"
#include "table/rewards.pb.h"
#include "table/stores.pb.h"
#include "table/towers.pb.h"
#include "vz/Date.h"
#include <fmt/format.h>
#include <gmock/gmock.h>

namespace {

template<class Reply>
struct Result
{
    int status;
    Reply reply;
};
/// Calls the request's handler directly, without the checks of a screen.
template<class Reply, class Request>
Result<Reply> ask(Player& player, const Request& request)
{
    Result<Reply> result;
    auto& role = player.role();
    result.status =
        player.server->change(role, [&] { return server::handlerOf(request)->call(role, request, &result.reply); });
    return result;
}

bool has(const google::protobuf::RepeatedPtrField<msg::ClientPrizeEntry>& prizes, int64_t category, int64_t entry = 0)
{
    return std::ranges::any_of(
        prizes, [&](auto& prize) { return prize.category() == category && (!entry || prize.refer() == entry); });
}

void goTo(Player& player, int64_t day, int64_t second = 13 * vz::HOUR)
{
    player.server->setTime(player.server->opened() + day * vz::DAY + second);
    player.waits(1);
}

// --- timed draws

enum Kind { HERO, CRYSTAL, ALL_SERVERS };

template<class Reply = msg::TimedHeroGachaRes>
Result<Reply> draw(Player& player, Kind kind)
{
    if constexpr (std::is_same_v<Reply, msg::GlobalTimedHeroGachaRes>)
        return ask<Reply>(player, msg::GlobalTimedHeroGachaReq());
    msg::TimedHeroGachaReq request;
    request.set_typ(kind);
    return ask<Reply>(player, request);
}

save::TimedDraw& record(Player& player, Kind kind)
{
    return (*player.role().state.change<save::TimedDraws>().mutable_kinds())[kind];
}

/// Whether one draw a day is free, and only one. The kind of draw must be on from that day to the next.
template<class Reply = msg::TimedHeroGachaRes>
bool isFreeOnce(Player& player, Kind kind, int64_t day)
{
    goTo(player, day);
    bool first = draw<Reply>(player, kind).status == 0, second = draw<Reply>(player, kind).status == 0;
    goTo(player, day + 1);
    return first && !second && draw<Reply>(player, kind).status == 0;
}

/// Whether the 100th draw brings the main prize, on a day when this kind of draw is on.
template<class Reply = msg::TimedHeroGachaRes>
bool isGuaranteed(Player& player, Kind kind, int64_t day, int64_t category)
{
    goTo(player, day);
    draw<Reply>(player, kind);
    for (int i = 0; i < 5; i++) {
        record(player, kind).set_since(99); // draws since the last main prize
        record(player, kind).set_free_used(0);
        if (!has(draw<Reply>(player, kind).reply.prizes(), category) || record(player, kind).since())
            return false;
    }
    return true;
}

/// How often the drop contains the prize, in percent.
double shareOf(Player& player, int64_t drop, int64_t category, int64_t entry, int64_t level = 60)
{
    constexpr int ROLLS = 30000;
    int count = 0;
    for (int i = 0; i < ROLLS; i++)
        count += has(server::roll(*player.server, drop, level), category, entry);
    return 100. * count / ROLLS;
}

bool isNear(double share, double said)
{
    return std::abs(share - said) < .15 + said * .05;
}

const table::TimedHeroInfo& timed(Kind kind)
{
    for (auto& row : app.configUtils->getTable<table::TimedHeroInfo>())
        if (row.typ() == kind)
            return row;
    throw std::out_of_range("no draw of that kind");
}

// --- recruitment and the awakening box

/// Whether each draw for which the counter has reached 1 brings the guaranteed prize, in 40 draws.
template<class Reply, class Request>
bool keepsGuarantee(Player& player, const Request& request, int64_t (Reply::*rest)() const,
                    const std::function<bool(const Reply&)>& hasPrize)
{
    int64_t left = 0;
    for (int i = 0; i < 40; i++) {
        player.role().state.change<save::Draws>().clear_today();
        player.role().add(ITEM_DIAMOND_ENTRY, 3000);
        auto result = ask<Reply>(player, request);
        if (result.status || (left == 1 && !hasPrize(result.reply)))
            return false;
        left = (result.reply.*rest)();
    }
    return left > 0;
}

bool recruitmentsBringHeroes(Player& player)
{
    msg::GachaReq request;
    request.set_gacha_entry(RecruitModel::DIAMOND);
    return keepsGuarantee<msg::GachaRes>(player, request, &msg::GachaRes::rest_num,
                                         [](auto& reply) { return has(reply.prizes(), TYPE_HERO); });
}

bool recruitmentsAreFreeDaily(Player& player)
{
    for (int64_t pool : {RecruitModel::COMMON, RecruitModel::DIAMOND}) {
        msg::GachaReq request;
        request.set_gacha_entry(pool);
        for (int day : {3, 4}) {
            goTo(player, day, 14 * vz::HOUR);
            for (int64_t money : {ITEM_DIAMOND_ENTRY, ITEM_TAVERN_NORMAL_TICKET, ITEM_TAVERN_DIAMONT_TICKET})
                player.role().add(money, -player.role().amount(money));
            if (ask<msg::GachaRes>(player, request).status || !ask<msg::GachaRes>(player, request).status)
                return false;
        }
    }
    return true;
}

constexpr int64_t AWAKENING_CRYSTAL = 412;

/// Whether the awakening box keeps its guarantee for this item. A crystal, the best prize, takes the place of any
/// other.
bool boxBrings(Player& player, int64_t item, int64_t (msg::AwakenBoxRes::*rest)() const)
{
    return keepsGuarantee<msg::AwakenBoxRes>(player, msg::AwakenBoxReq(), rest, [item](auto& reply) {
        return has(reply.prizes(), TYPE_ITEM, item) || has(reply.prizes(), TYPE_ITEM, AWAKENING_CRYSTAL);
    });
}

// --- other promises

/// Whether the ladder is open only at its hours, and never on Sundays.
bool keepsLadderHours(Player& player)
{
    auto isOpen = [&](int64_t day, int64_t hour) {
        goTo(player, day, hour * vz::HOUR);
        bool isOpen = ask<msg::RealtimeMatchingRes>(player, msg::RealtimeMatchingReq()).status == 0;
        ask<msg::RealtimeMatchingCancelRes>(player, msg::RealtimeMatchingCancelReq());
        return isOpen;
    };
    int64_t sunday = 1;
    while (vz::localDate(player.server->opened() + sunday * vz::DAY + 12 * vz::HOUR).week != 0)
        sunday++;
    return isOpen(sunday + 1, 13) && !isOpen(sunday + 2, 15) && isOpen(sunday + 3, 21) && !isOpen(sunday + 7, 13);
}

/// Whether each month card can be bought, and pays its diamonds on the same day.
bool paysCardsAtOnce(Player& player)
{
    auto cards = app.configUtils->getVariable("MONTHLY_VIP_INFO").pairs(); // of a price and the diamonds a day
    for (size_t i = 0; i < cards.size(); i++) {
        msg::DevRechargeReq payment;
        for (auto& product : app.configUtils->getTable<table::RechargeInfo>())
            if (static_cast<double>(product.price()) == cards[i][0])
                payment.set_product_id(product.product_id());
        msg::MonthlyVipAwardReq claim;
        claim.set_which(static_cast<int64_t>(i));
        if (ask<msg::DevRechargeRes>(player, payment).status)
            return false;
        int64_t before = player.role().amount(ITEM_DIAMOND_ENTRY);
        if (ask<msg::MonthlyVipAwardRes>(player, claim).status ||
            player.role().amount(ITEM_DIAMOND_ENTRY) - before != static_cast<int64_t>(cards[i][1]))
            return false;
    }
    return !cards.empty();
}

/// Whether a pack starts no month card, although it costs as much.
bool packsStartNoCard(Player& player)
{
    msg::DevRechargeReq payment;
    payment.set_product_id("activity_30");
    return ask<msg::DevRechargeRes>(player, payment).status == 0 &&
           ask<msg::MonthlyVipAwardRes>(player, msg::MonthlyVipAwardReq()).status != 0;
}

/// Whether a bought fight that wasn't used is gone on the next day.
bool fightsExpire(Player& player)
{
    player.role().add(ITEM_DIAMOND_ENTRY, 1000);
    auto left = [&player] { return player.role().state.get<msg::ArenaEnterRes>().player_stats().rest_fight_times(); };
    int64_t free = left();
    msg::ArenaBuyTimesReq purchase;
    purchase.set_amount(1);
    bool isBought = ask<msg::ArenaBuyTimesRes>(player, purchase).status == 0 && left() == free + 1;
    goTo(player, 1);
    return isBought && left() == free;
}

/// Whether the number and price of bets are those of the table.
bool takesBets(Player& player)
{
    goTo(player, 7, 13 * vz::HOUR); // the first day of a cup
    player.role().add(ITEM_DIAMOND_ENTRY, 1000);
    int64_t before = player.role().amount(ITEM_DIAMOND_ENTRY), taken = 0;
    for (int64_t place = 1; place < 16; place += 2) { // one side of each match
        msg::WorldcapStakeReq stake;
        stake.set_id(1600 + place); // of the last sixteen
        taken += ask<msg::WorldcapStakeRes>(player, stake).status == 0;
    }
    auto& row = *app.configUtils->getTable<table::MatchBetInfo>().begin();
    return taken == row.times() &&
           before - player.role().amount(ITEM_DIAMOND_ENTRY) == taken * prizesOf(Setting(row.cost())).front().amount();
}

/// Whether signing up, the groups, the playoff and the final begin and end when their rules say so.
bool keepsTournamentHours(Player&)
{
    using namespace tournament;
    std::string hours;
    for (auto time : {SIGN_UP_OPENS, GROUPS_ARE_DRAWN, GROUPS_BEGIN, PLAYOFF_BEGINS, FINAL_BEGINS}) {
        int64_t minute = timeOf(0, time) / 60;
        hours += fmt::format("{}:{:02} ", minute / 60, minute % 60);
    }
    return hours == "10:00 19:30 20:00 21:30 22:30 ";
}

bool refusesUselessPellets(Player& player)
{
    auto& role = player.role();
    int64_t most = app.configUtils->getItemInfoByEntry(ITEM_ENERGY_ENTRY)->stackable();
    role.add(ITEM_ENERGY_ENTRY, most);
    role.add(ITEM_ENERGY_PELLET_ENTRY, 3);
    msg::InventoryUseReq use;
    use.set_entry(ITEM_ENERGY_PELLET_ENTRY);
    use.set_amount(3);
    int64_t before = role.amount(ITEM_ENERGY_PELLET_ENTRY);
    return ask<msg::InventoryUseRes>(player, use).status && role.amount(ITEM_ENERGY_PELLET_ENTRY) == before;
}

}

/// Compares guarantees, limits, hours and prices in the game's texts with the server's behaviour.
TEST(Promises, AreKept)
{
    struct Promise
    {
        std::string words;
        int64_t text; // id of the text that contains the words
        std::function<bool(Player&)> isKept;
        bool canPay = false; // needs a development server, where payments are simulated
    };
    using God = msg::GlobalTimedHeroGachaRes;
    const std::vector<Promise> promises{
        {"最多召喚一百次，他一定會來", 1573, [](auto& player) { return isGuaranteed(player, HERO, 1, TYPE_HERO); }},
        {"最多抽一百次，一定會抽到", 90100502,
         [](auto& player) { return isGuaranteed(player, CRYSTAL, 8, TYPE_DRAGON_CRYSTAL); }},
        {"最多召喚一百次，他一定會來", 9560001,
         [](auto& player) { return isGuaranteed<God>(player, ALL_SERVERS, 10, TYPE_HERO); }},
        {"每天有一次免費", 1573, [](auto& player) { return isFreeOnce(player, HERO, 1); }},
        {"每天有一次免費", 90100502, [](auto& player) { return isFreeOnce(player, CRYSTAL, 8); }},
        {"每天有一次免費", 9560001, [](auto& player) { return isFreeOnce<God>(player, ALL_SERVERS, 10); }},
        {"主角本人：1.2%", 9504531,
         [](auto& player) {
             return isNear(shareOf(player, timed(HERO).single_drop(), TYPE_HERO, timed(HERO).hero_entry()), 1.2);
         }},
        {"主角燈芯：18%", 9504531,
         [](auto& player) {
             return isNear(shareOf(player, timed(HERO).mult_drop(), TYPE_ITEM, timed(HERO).hero_entry()), 18);
         }},
        {"進階石：30%", 9504531,
         [](auto& player) {
             constexpr int64_t STONE = 20, EARLY = 20; // before everything in it can fall
             return isNear(shareOf(player, timed(HERO).single_drop(), TYPE_ITEM, STONE, EARLY), 30);
         }},
        {"龍晶本身：0.8%", 90100501,
         [](auto& player) {
             return isNear(shareOf(player, timed(CRYSTAL).single_drop(), TYPE_DRAGON_CRYSTAL, 0), .8);
         }},
        {"晨燈召喚：用鑽石或邀請函召喚，每天有一次免費", 9504508, recruitmentsAreFreeDaily},
        {"每召喚十次，一定有一位魔導士會來", 9504508, recruitmentsBringHeroes},
        {"開滿指定次數，一定會得到大獎", 9504509,
         [](auto& player) { return boxBrings(player, ITEM_AWAKEN_STONE_ENTRY, &msg::AwakenBoxRes::rest_num_1); }},
        {"開滿指定次數，一定會得到大獎", 9504509,
         [](auto& player) { return boxBrings(player, AWAKENING_CRYSTAL, &msg::AwakenBoxRes::rest_num_2); }},
        {"星期一到星期六，每天 %{1}", 9078, keepsLadderHours},
        {"當天就能領", 8085, paysCardsAtOnce, true},
        {"買禮包不算", 9504104, packsStartNoCard, true},
        {"只能在今天用", 1402, fightsExpire},
        {"今天還能支持", 990404, takesBets},
        {"再吃就撐了", 4391, refusesUselessPellets},
        {"頂級目標的積分是普通目標的十二倍", 2085,
         [](auto&) {
             auto score = [](int64_t quality) { return app.configUtils->getBountyConfigByEntry(quality)->score(); };
             return score(TOP_BOUNTY) == 12 * score(1);
         }},
        {"過半以後，每一次都有機會突破", 990141,
         [](auto&) {
             return std::ranges::none_of(app.configUtils->getTable<table::HeroAdvanceInfo>(), [](auto& step) {
                 return std::ranges::any_of(Setting(step.success_rate()).pairs(), [&](auto& tier) {
                     return tier[1] <= 0 && tier[0] > static_cast<double>(step.max_value()) / 2;
                 });
             });
         }},
        {"10:00 到 19:30 報名", 9506060, keepsTournamentHours},
        {"三十個關口", 530101, [](auto&) { return app.configUtils->getTable<table::DungeonProgress>().size() == 30; }},
    };
    for (auto& [words, where, isKept, canPay] : promises) {
        SCOPED_TRACE(words);
        Player player({.has = {{ITEM_DIAMOND_ENTRY, 0}}, .level = 60, .world = {.isDevelopment = canPay, .seed = 7}});
        EXPECT_THAT(text(where), testing::HasSubstr(words));
        EXPECT_TRUE(isKept(player));
    }
}
