#include "app/manager/screens/activity.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/constants/activities.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/tasks.h"
#include "app/manager/events/festival.h"
#include "app/manager/screens/store.h"
#include "app/models/activity/CheckinModel.h"
#include "app/models/carnival/CarnivalModel.h"
#include "app/models/mail/MailModelNew.h"
#include "app/models/tasks/TaskModel.h"
#include "app/rules/luckywish.h"
#include "app/views/common/heads.h"
#include "labels.h"
#include "letters.h"
#include "message/activity.pb.h"
#include "message/festival.pb.h"
#include "message/mail.pb.h"
#include "message/store.pb.h"
#include "other_player.h"
#include "server/Feature.h"
#include "table/player.pb.h"
#include "table/rewards.pb.h"
#include "tap_twice.h"
#include "vz/Clock.h"
#include "vz/Date.h"
#include "vz/Stage.h"
#include <gmock/gmock.h>

namespace {

constexpr int64_t FUND_PRICE = 980, FIRST_FUND_PRIZE = 300; // diamonds; the prize is for level 10

Player& openPage(Player& player, int64_t page)
{
    return player.opens(ACTIVITY_VIEW, {.type = WELFARE_HUB, .activity_id = page}).waits(1);
}

/// A time in September, because its sign-in prizes are the same each year.
int64_t timeInSeptember(int day, int hour)
{
    int64_t noon = 1788235200; // September 1, 2026, 12:00 UTC
    return vz::startOfDay(noon) + (day - 1) * vz::DAY + hour * vz::HOUR;
}

/// The energy in mails with prizes that the player had no room for.
int64_t energyInMails(Player& player)
{
    int64_t energy = 0;
    for (auto& mail : player.role().state.get<save::Letters>().unread())
        if (mail.entry() == UNCLAIMED_PRIZES_MAIL && mail.prizes(0).refer() == ITEM_ENERGY_ENTRY)
            energy += mail.prizes(0).amount();
    return energy;
}
}

/// On the tenth day VIP 5 doubles the prize, even when the player reaches that level only after signing in.
TEST(Activity, PaysEachSignInOnce)
{
    constexpr const char* TODAY = "VIP5"; // only today's prize has this mark
    constexpr int64_t PRIZE = ITEM_TAVERN_DIAMONT_TICKET;
    Player player({.has = {{PRIZE, 0}}, .level = 2, .prepare = [](server::Player& role) {
                       role.server.setTime(timeInSeptember(10, 9));
                   }});
    auto& state = player.role().state.change<save::SignIn>();
    openPage(player, ACTIVITY_ID::CHECKIN).taps(TODAY).waits(1);
    EXPECT_EQ(player.owns(PRIZE), 1);
    EXPECT_EQ(state.signed_(), 1);
    player.waits(1).changes([](server::Player& role) { role.changeInfo().set_vip(5); }).waits(1).taps(TODAY).waits(1);
    EXPECT_EQ(player.owns(PRIZE), 2);
    EXPECT_EQ(state.signed_(), 1);
}

/// Whoever claims before he spends his energy loses none of it.
TEST(Activity, MailsEnergyThatThePlayerHasNoRoomFor)
{
    static constexpr int64_t MAXIMUM = 1500, TASK = 6, CARNIVAL_TASK = 10102;
    Player player({.has = {{ITEM_ENERGY_ENTRY, MAXIMUM}}, .level = 20, .time = timeInSeptember(9, 9)});
    player.changes([](server::Player& role) {
        auto& all = role.state.change<msg::QueryMyselfActivityRes>();
        std::ranges::find(*all.mutable_tasks(), TASK, &msg::TaskRecord::entry)->set_status(TASK_COMPLETE);
        std::ranges::find(*all.mutable_carnival(), CARNIVAL_TASK, &msg::CarnivalTaskData::carnival_entry)
            ->set_stats(TASK_COMPLETE);
    });
    TaskModel().TaskGetAwardReq(TASK);
    player.waits(1);
    EXPECT_EQ(energyInMails(player), 15);
    CarnivalModel::get().getPrizeReq(CARNIVAL_TASK);
    player.waits(1);
    EXPECT_EQ(energyInMails(player), 15 + 60);
    CheckinModel().DailyCheck();
    player.waits(1);
    EXPECT_EQ(energyInMails(player), 15 + 60 + 60);
    constexpr int64_t ONE_LEVEL = 12; // what the twentieth brings
    player.changes([](server::Player& role) {
        role.addExperience(tables().getPlayerInfo(role.level())->need_exp() - role.info().xp());
    });
    EXPECT_EQ(energyInMails(player), 15 + 60 + 60 + ONE_LEVEL);
}

TEST(Activity, PaysTheLastPrizeForSigningInOnce)
{
    static constexpr int64_t DAYS = 800; // for which there is the last prize
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 0}}, .level = 20, .prepare = [](server::Player& role) {
                       role.state.change<save::SignIn>().set_signed_(DAYS);
                       role.state.change<save::SignIn>().set_goal(DAYS);
                   }});
    player.changes([](server::Player& role) { role.state.change<save::SignIn>().set_today(CHECKIN_COMPLETE); });
    openPage(player, ACTIVITY_ID::CHECKIN).taps("領取").waits(3);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 100);
    EXPECT_EQ(app.role().redDot(FUNCTION_SIGN), 0);
    EXPECT_TRUE(player.sees("800/800")) << player.reads();
}

/// The tabs are rebuilt while the player is asked whether to leave unfinished guesses.
TEST(Activity, ShowsAPageAfterTheTabsChangedDuringAQuestion)
{
    Player player({.level = 60});
    player.opens(ACTIVITY_VIEW, {.type = WELFARE_HUB}).taps("幸運許願").waits(1).taps("猜明日").taps("+").waits(1);
    vz::Node* hero = nullptr; // the last one that can be chosen
    vz::Stage::get().root->find([&hero](vz::Node& node) {
        auto icon = dynamic_cast<HeroIcon*>(&node);
        hero = icon && icon->onClick ? icon : hero;
        return false;
    });
    ASSERT_TRUE(hero);
    player.taps(*hero).taps("確定").waits(1).taps("點石成金").waits(1);
    app.events.dispatch(UPDATE_N_ACTIVITY_TIP_EVENT);
    player.taps("確定").waits(1);
    EXPECT_TRUE(player.sees("點十次")) << player.reads();
}

/// Each day on which the player signs in has one prize.
TEST(Activity, PaysEachOfTheFirstDaysOnce)
{
    Player player({.has = {{ITEM_GOLD_ENTRY, 0}}, .level = 20});
    openPage(player, ACTIVITY_ID::LOGIN_AWARD2).taps("領取").waits(1);
    EXPECT_EQ(player.owns(ITEM_GOLD_ENTRY), 50000);
    player.taps("點一下").waits(1);
    EXPECT_TRUE(player.sees("1/2")) << player.reads();
    EXPECT_FALSE(player.sees("領取")) << player.reads();
}

/// Some prizes expire at the end of the month. What hasn't been claimed comes by mail, which says where it is from.
TEST(Activity, MailsUnclaimedPrizesAtTheEndOfTheMonth)
{
    constexpr int64_t WISHES_FOR_A_BOX = 700;
    Player player({.level = 40, .prepare = [](server::Player& role) { role.server.setTime(timeInSeptember(30, 20)); }});
    player.changes([](server::Player& role) {
        auto& days = role.state.change<msg::RechargeCheckinQueryRes>();
        days.set_recharge_time(20260930);
        days.set_time(1);
        days.add_award(false);
        role.state.change<msg::HonorSigninQueryRes>().mutable_status()->mutable_daily(0)->set_award_times(1);
        role.state.change<msg::LotteryQueryRes>().add_yesterday_numbers(0);
        role.state.change<msg::LotteryQueryRes>().set_award_status(false);
        role.add(ITEM_WISH_ENTRY, WISHES_FOR_A_BOX);
    });
    player.server->setTime(player.server->now() + 6 * server::HOUR);
    player.waits(2);
    std::string mails;
    for (auto& mail : player.role().state.get<save::Letters>().unread())
        if (mail.entry() == UNCLAIMED_PRIZES_MAIL)
            mails += MailModelNew::getShowText(mail).body;
    for (auto from : {"「至尊簽到」", "「榮譽簽到」", "「幸運許願」", "「許願樹」"})
        EXPECT_THAT(mails, testing::HasSubstr(from));
}

/// Players guess three different heroes, so three different ones must be drawn.
TEST(Activity, DrawsThreeDifferentHeroesEachDay)
{
    Player player({.level = 20});
    for (int day = 0; day < 20; day++) {
        player.server->setTime(player.server->now() + 24 * server::HOUR);
        player.waits(1);
        auto& drawn = player.role().state.get<msg::LotteryQueryRes>().winning_numbers();
        EXPECT_EQ(std::set(drawn.begin(), drawn.end()).size(), 3);
    }
}

/// A guess that was sent after the draw counts for the next day, even if the player knows the result already.
TEST(Activity, CountsAGuessAfterTheDrawForTomorrow)
{
    Player player({.level = 20});
    player.server->setTime(vz::startOfDay(player.server->now()) + 9 * server::HOUR);
    OtherPlayer regular(*player.server, "小華", 60);
    auto& clock = vz::Clock::get();
    clock.setDeviceTime(clock.deviceTime() + vz::DAY);
    OtherPlayer newcomer(*player.server, "小芳", 60);
    msg::LotteryBuyReq guess;
    *guess.mutable_numbers() = newcomer.ask<msg::LotteryQueryRes>(msg::LotteryQueryReq()).winning_numbers();
    EXPECT_EQ(guess.numbers_size(), 3);
    regular.ask<msg::LotteryBuyRes>(guess);
    auto reply = regular.ask<msg::LotteryQueryRes>(msg::LotteryQueryReq());
    EXPECT_TRUE(reply.yesterday_numbers().empty()) << "the guess must count for tomorrow";
}

/// The player changes a guess before the server has answered to the first one, returns to it, and leaves.
TEST(Activity, KeepsTheLastGuessOnASlowConnection)
{
    Player player({.level = 20});
    player.opens(ACTIVITY_VIEW, {.type = WELFARE_HUB}).taps("幸運許願").waits(1).taps("猜明日").waits(1);
    auto icons = [] {
        std::vector<vz::Node*> icons;
        vz::Stage::get().root->find([&](vz::Node& node) {
            if (auto icon = dynamic_cast<HeroIcon*>(&node); icon && icon->onClick)
                icons.push_back(icon);
            return false;
        });
        return icons;
    };
    auto pick = [&](size_t slot, size_t hero) { // the slots come first, then the heroes to choose from
        player.taps(*icons().at(slot)).waits(.5).taps(*icons().at(WISH_HEROES + hero)).taps("確定").waits(.5);
    };
    pick(0, 0);
    pick(1, 1);
    player.server->delay(8);
    pick(2, 2);
    pick(0, 3);
    pick(0, 0);
    player.goesBack().waits(18);
    auto heroes = app.configUtils->getVariable("LOTTERY_HERO_NUMBER").numbers();
    EXPECT_THAT(player.role().state.get<msg::LotteryQueryRes>().today_numbers(),
                testing::ElementsAre(heroes[0], heroes[1], heroes[2]));
}

/// The list of activities arrives when the player has already chosen a page.
TEST(Activity, StaysOnTheChosenPageOnASlowConnection)
{
    Player player({.level = 20});
    player.server->delay(3);
    player.opens(ACTIVITY_VIEW, {.type = WELFARE_HUB}).taps("幸運許願").waits(5);
    EXPECT_TRUE(player.sees("猜明日")) << player.reads();
}

/// Whichever hub is open already.
TEST(Activity, OpensTheHubAndPageThatAreAskedFor)
{
    Player player({.level = 60});
    openPage(player, ACTIVITY_ID::GOLD).opens(ACTIVITY_VIEW, {.activity_id = ACTIVITY_ID::ZZ_SIGN}).waits(1);
    EXPECT_TRUE(player.sees("至尊簽到")) << player.reads();
    openPage(player, ACTIVITY_ID::GOLD);
    EXPECT_TRUE(player.sees("累計登入")) << player.reads();
}

/// A second tap while the connection is slow claims nothing twice, and shows no error.
TEST(Activity, IgnoresASecondTapWhileTheConnectionIsSlow)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 0}}, .level = 12});
    player.changes([](server::Player& role) { role.state.change<msg::FundQueryRes>().set_purchased(true); });
    player.restartsGame().signsIn();
    openPage(player, ACTIVITY_ID::FUND);
    player.server->delay(2);
    for (double wait : {.5, 8.}) {
        tapFirst(player, "領取");
        player.waits(wait);
    }
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), FIRST_FUND_PRIZE);
    EXPECT_FALSE(player.sees("已經做過了")) << player.reads();

    player.server->delay(0);
    openPage(player.taps("獲得").waits(1).goesBack(), ACTIVITY_ID::GOLD);
    int64_t diamonds = player.owns(ITEM_DIAMOND_ENTRY);
    player.server->delay(2);
    tapFirst(player, "免費");
    tapFirst(player.waits(.5), "免費");
    player.waits(6);
    EXPECT_TRUE(player.sees("今天次數：1/"));
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), diamonds) << "only the first is free";
}

/// Only the first purchase is free, so the second tap must not buy another one, even if it comes just after a late
/// reply.
TEST(Activity, BuysGoldOnceWithADoubleTapOnTheFreeOffer)
{
    for (auto [late, pause] : {std::pair(0., .2), {.3, .4}}) {
        Player player({.has = {{ITEM_DIAMOND_ENTRY, 100}}, .level = 12});
        openPage(player, ACTIVITY_ID::GOLD);
        tapTwice(player, "免費", late, pause);
        EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 100) << late;
    }
}

/// The connection breaks after the server has paid. The page must then show the prize as claimed.
TEST(Activity, ShowsClaimedPrizesAfterALostConnection)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, FUND_PRICE}, {ITEM_GOLD_ENTRY, 0}},
                   .level = 12,
                   .prepare = [](server::Player& role) { role.changeInfo().set_vip(3); }});
    auto tapAndLoseConnection = [&player](std::string_view title) {
        player.server->delay(3);
        tapFirst(player, title);
        player.waits(.5);
        player.server->cut();
        player.server->delay(0);
        player.waits(12);
    };
    openPage(player, ACTIVITY_ID::CHECKIN);
    tapAndLoseConnection("21"); // today, in June
    EXPECT_TRUE(player.sees("已簽到 1/5 天")) << player.reads();

    openPage(player.goesBack(), ACTIVITY_ID::FUND);
    tapAndLoseConnection("購買");
    EXPECT_FALSE(player.sees(std::to_string(FUND_PRICE))) << "the price must disappear with the button";
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 0);
    tapAndLoseConnection("領取");
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), FIRST_FUND_PRIZE);
    tapFirst(player, "領取");
    player.waits(1);
    EXPECT_FALSE(player.sees("已經做過了")) << "the button now claims the next level's prize";

    openPage(player.goesBack(), ACTIVITY_ID::LOGIN_AWARD2);
    tapAndLoseConnection("領取");
    EXPECT_EQ(player.owns(ITEM_GOLD_ENTRY), 50000);
    EXPECT_FALSE(player.sees("領取"));
}

/// A meal is free at its time and costs diamonds later. There is one of each a day.
TEST(Activity, ServesEachMealOnceADay)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 30}, {ITEM_ENERGY_ENTRY, 0}},
                   .prepare = [](server::Player& role) { role.server.setTime(timeInSeptember(4, 19)); }});
    openPage(player, ACTIVITY_ID::ENERGY).waits(1);
    player.tapsPicture("food_dinner.png").waits(1);
    EXPECT_EQ(player.owns(ITEM_ENERGY_ENTRY), 60);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 30);
    constexpr int64_t MAXIMUM = 1500;
    player.changes([](server::Player& role) { role.add(ITEM_ENERGY_ENTRY, MAXIMUM - 60 - 20); });
    player.tapsPicture("food_lunch.png").waits(1);
    player.tapsPicture("ui/btn_yellow").waits(2);
    EXPECT_EQ(player.owns(ITEM_ENERGY_ENTRY), MAXIMUM);
    EXPECT_EQ(player.role().state.get<save::Letters>().unread().rbegin()->prizes(0).amount(), 60 - 20) << "the rest";
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 0);
    EXPECT_THROW(player.tapsPicture("food_dinner.png"), std::runtime_error);
}

/// The fund requires VIP 3. Then it pays once for each level that the player has reached.
TEST(Activity, PaysTheFundForEachLevelReached)
{
    for (auto [level, paid] : {std::pair(9, int64_t{0}), {12, FIRST_FUND_PRIZE}}) {
        Player player({.has = {{ITEM_DIAMOND_ENTRY, FUND_PRICE}}, .level = level});
        player.changes([](server::Player& role) { role.changeInfo().set_vip(2); });
        openPage(player, ACTIVITY_ID::FUND).taps("購買").waits(1);
        EXPECT_TRUE(player.sees("VIP3")) << player.reads();
        EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), FUND_PRICE);
        player.goesBack().waits(1).changes([](server::Player& role) { role.changeInfo().set_vip(3); }).waits(1);
        player.taps("購買").waits(1);
        EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 0);
        tapFirst(player, "領取");
        player.waits(2);
        EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), paid);
    }
}

/// The player has missed the last three days.
static void wasAway(server::Player& role)
{
    role.state.change<save::SignIn>().set_seen(role.server.now() - 4 * vz::DAY);
}

/// After three days away the player can buy back everything for diamonds, or half of it for gold.
TEST(Activity, SellsMissedResources)
{
    constexpr int64_t MAXIMUM = 300; // vitality
    Player player(
        {.has = {{ITEM_DIAMOND_ENTRY, 90000}, {ITEM_VITALITY_ENTRY, MAXIMUM - 50}}, .level = 30, .prepare = wasAway});
    openPage(player, ACTIVITY_ID::RESOURCE_REGAIN);
    ASSERT_TRUE(player.sees("鑽石全部找回")) << player.reads();
    player.taps("鑽石全部找回").waits(1).taps("用鑽石找回").waits(2);
    EXPECT_LT(player.owns(ITEM_DIAMOND_ENTRY), 90000);
    EXPECT_EQ(player.role().state.get<msg::ResourceRecoveryInfoRes>().item_infos_size(), 0);
    EXPECT_FALSE(player.sees("鑽石全部找回")) << player.reads();
    EXPECT_EQ(player.owns(ITEM_VITALITY_ENTRY), MAXIMUM);
    auto& mail = *player.role().state.get<save::Letters>().unread().rbegin();
    EXPECT_THAT(MailModelNew::getShowText(mail).body, testing::HasSubstr("「資源找回」"));
    EXPECT_EQ(mail.prizes(0).amount(), 3 * 60 - 50) << "the amount above the maximum";
}

/// The next offer moves to where the player has just bought one.
TEST(Activity, SellsNoOtherMissedResourceForWhoTapsOn)
{
    Player player({.has = {{ITEM_GOLD_ENTRY, 10'000'000}}, .level = 30, .prepare = wasAway});
    openPage(player, ACTIVITY_ID::RESOURCE_REGAIN);
    auto button = firstLabel("找回");
    auto at = button->onScreen(button->center());
    auto offers = [&] { return player.role().state.get<msg::ResourceRecoveryInfoRes>().item_infos_size(); };
    int before = offers();
    for (int i = 0; i < 4; i++) {
        vz::Stage::get().tap(at);
        player.waits(.5);
    }
    EXPECT_EQ(offers(), before - 1);
    EXPECT_FALSE(player.waits(1).sees("點一下")) << "he has tapped the prizes away";
    vz::Stage::get().tap(at);
    player.waits(.5);
    EXPECT_EQ(offers(), before - 2);
}

/// A tap on the other price moves the tick there.
TEST(Activity, MarksTheMoneyThatMissedResourcesWillCost)
{
    Player player({.level = 28, .prepare = wasAway});
    openPage(player, ACTIVITY_ID::RESOURCE_REGAIN);
    auto heightsOfTicks = [] {
        std::vector<float> heights;
        app.scene->find([&](vz::Node& node) {
            auto picture = dynamic_cast<vz::Sprite*>(&node);
            if (picture && picture->path() == "ui/row_check_done" && picture->isSeen())
                heights.push_back(node.onScreen(node.center()).y);
            return false;
        });
        return heights;
    };
    auto before = heightsOfTicks();
    ASSERT_GT(before.size(), 1u);
    player.taps("15").waits(1); // diamonds
    auto after = heightsOfTicks();
    EXPECT_EQ(after.size(), before.size());
    EXPECT_LT(std::ranges::min(after), std::ranges::min(before)) << "the price in diamonds is below";
}

/// They were paid for with diamonds.
TEST(Activity, MailsUnopenedGoldBoxesOnceAtMidnight)
{
    Player player({.level = 20});
    player.changes([](server::Player& role) {
        constexpr int64_t FIRST_TWO_BOXES = 5, FIRST_IS_OPEN = 1;
        role.changeDaily().set_buy_gold_times(FIRST_TWO_BOXES);
        role.changeDaily().set_buy_gold_box_status(FIRST_IS_OPEN);
    });
    for (int day = 0; day < 2; day++)
        player.changes([](server::Player& role) { server::notifyFeatures(server::Moment::NewDay, role); });
    EXPECT_EQ(countMails(player, UNCLAIMED_PRIZES_MAIL), 1);
    auto& newest = *player.role().state.get<save::Letters>().unread().rbegin();
    EXPECT_EQ(newest.prizes_size(), 2) << "gold and diamonds, of the second box only";
}

/// Players who lack diamonds go to the recharge screen from here, and come back with a higher VIP level.
TEST(Activity, SellsMoreGoldAfterARecharge)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 0}}, .level = 60, .world = {.isDevelopment = true, .seed = 7}});
    app.isDevelopment = true;
    openPage(player, ACTIVITY_ID::GOLD);
    auto red = colorOf("140");
    ASSERT_TRUE(player.sees("0/5"));
    constexpr int PRODUCTS = 2;
    player.opens(RECHARGE_VIEW, PRODUCTS).taps("¥90").waits(1).goesBack().waits(1);
    EXPECT_TRUE(player.sees("0/7")) << player.reads();
    EXPECT_FALSE(colorOf("140") == red) << "the player can pay now";
}

/// A price that was too high is no longer red once the player has enough gold.
TEST(Activity, ShowsWhichMissedResourcesCanBePaid)
{
    Player player({.has = {{ITEM_GOLD_ENTRY, 9}}, .level = 30, .prepare = wasAway});
    openPage(player, ACTIVITY_ID::RESOURCE_REGAIN);
    auto poor = colorOf("90,000");
    player.changes([](server::Player& role) { role.add(ITEM_GOLD_ENTRY, 180000); }).waits(1);
    EXPECT_NE(colorOf("90,000"), poor) << player.reads();
}

TEST(Activity, LinksToThePageThatSellsGold)
{
    Player player({.has = {{ITEM_GOLD_ENTRY, 9}}, .level = 30, .prepare = wasAway});
    openPage(player, ACTIVITY_ID::RESOURCE_REGAIN);
    player.taps("金幣全部找回").waits(1);
    ASSERT_TRUE(player.sees("金幣不足"));
    player.taps("點石成金").waits(1);
    EXPECT_TRUE(player.sees("點十次")) << player.reads();
}

/// For gold the player gets half of each missed resource, which must be more than nothing.
TEST(Activity, SellsAtLeastHalfOfEachMissedResource)
{
    Player player;
    for (auto& kind : app.configUtils->getResourceRegainInfo()) {
        double most = 0;
        for (double amount : kind.amount())
            most = std::max(most, amount);
        bool isPoints = kind.entry() <= 2; // these come in large amounts
        EXPECT_GE(most, isPoints ? 1 : 2) << kind.entry();
    }
}
