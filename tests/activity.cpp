#include "app/manager/screens/activity.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/constants/activities.h"
#include "app/manager/constants/items.h"
#include "app/models/mail/MailModelNew.h"
#include "companion.h"
#include "message/activity.pb.h"
#include "message/festival.pb.h"
#include "message/mail.pb.h"
#include "message/store.pb.h"
#include "save/save.pb.h"
#include "table/rewards.pb.h"
#include "vz/Clock.h"
#include "vz/Date.h"
#include "vz/Label.h"
#include "vz/Stage.h"
#include <gmock/gmock.h>

namespace {

Player& opens(Player& player, int type, int64_t page)
{
    return player.opens(ACTIVITY_VIEW, {.type = type, .activity_id = page}).waits(1);
}

/// Of several that are alike the highest row's.
void tapsFirst(Player& player, std::string_view title)
{
    auto first = vz::Stage::get().root->find([title](vz::Node& node) {
        auto label = dynamic_cast<vz::Label*>(&node);
        return label && label->text() == title;
    });
    ASSERT_TRUE(first) << player.reads();
    player.taps(*first);
}

/// A day of September at that hour: its rewards are those of every month.
int64_t september(int day, int hour)
{
    int64_t noon = 1788235200; // the 1st of September 2026 in Greenwich, noon
    return vz::startOfDay(noon) + (day - 1) * 86400 + hour * 3600;
}

}

/// The tenth day is worth twice as much from VIP 5 on, also when the level comes after the signature. Each day counts
/// once.
TEST(Activity, SignsEveryDayOnce)
{
    Player player({.has = {{452, 0}}, .level = 2, .prepare = [](server::Player& role) {
                       role.server.setTime(september(10, 9));
                   }});
    auto& state = player.role().state.change<save::SignIn>();
    opens(player, 1, ACTIVITY_ID::CHECKIN).taps("VIP5").waits(1);
    EXPECT_EQ(player.owns(452), 1);
    EXPECT_EQ(state.signed_(), 1);
    player.waits(1).changes([](server::Player& role) { role.changeInfo().set_vip(5); }).waits(1).taps("VIP5").waits(1);
    EXPECT_EQ(player.owns(452), 2);
    EXPECT_EQ(state.signed_(), 1);
}

/// Every day on which the player comes has its reward, once.
TEST(Activity, RewardsTheFirstDays)
{
    Player player({.has = {{ITEM_GOLD_ENTRY, 0}}, .level = 20});
    opens(player, 1, ACTIVITY_ID::LOGIN_AWARD2).taps("領取").waits(1);
    EXPECT_EQ(player.owns(ITEM_GOLD_ENTRY), 50000);
    player.taps("點一下").waits(1);
    EXPECT_TRUE(player.sees("1/2")) << player.reads();
    EXPECT_FALSE(player.sees("領取")) << player.reads();
}

/// The last of the month takes away the days of payment, the honours of the day, yesterday's guess and the wish tree:
/// what was earned with them and not claimed comes by letter, which says where it comes from.
TEST(Activity, SendsWhatWasForgotten)
{
    constexpr int64_t LEFT_BEHIND = 80, SECOND_LEVEL_WITH_A_CHEST = 700;
    Player player({.level = 40, .prepare = [](server::Player& role) { role.server.setTime(september(30, 20)); }});
    player.changes([](server::Player& role) {
        auto& days = role.state.change<msg::RechargeCheckinQueryRes>();
        days.set_recharge_time(20260930);
        days.set_time(1);
        days.add_award(false);
        role.state.change<msg::HonorSigninQueryRes>().mutable_status()->mutable_daily(0)->set_award_times(1);
        role.state.change<msg::LotteryQueryRes>().add_yesterday_numbers(0);
        role.state.change<msg::LotteryQueryRes>().set_award_status(false);
        role.add(ITEM_WISH_ENTRY, SECOND_LEVEL_WITH_A_CHEST);
    });
    player.server->setTime(player.server->now() + 6 * server::HOUR);
    player.waits(2);
    std::string letters;
    for (auto& letter : player.role().state.get<save::Letters>().unread())
        if (letter.entry() == LEFT_BEHIND)
            letters += MailModelNew::getShowText(letter).body;
    for (auto from : {"「至尊簽到」", "「榮譽簽到」", "「幸運許願」", "「許願樹」"})
        EXPECT_THAT(letters, testing::HasSubstr(from));
}

/// Three different ones are to be guessed, so three have to be drawn.
TEST(Activity, DrawsNobodyTwiceADay)
{
    Player player({.level = 20});
    for (int day = 0; day < 20; day++) {
        player.server->setTime(player.server->now() + 24 * server::HOUR);
        player.waits(1);
        auto& drawn = player.role().state.get<msg::LotteryQueryRes>().winning_numbers();
        EXPECT_EQ(std::set(drawn.begin(), drawn.end()).size(), 3);
    }
}

/// At midnight a newcomer is told at once what was drawn, and others come from the day before.
TEST(Activity, NobodyWishesForWhatWasDrawn)
{
    Player player({.level = 20});
    player.server->setTime(vz::startOfDay(player.server->now()) + 9 * server::HOUR);
    Companion friendOfHers(*player.server, "小華", 60);
    auto& clock = vz::Clock::get();
    clock.setDeviceTime(clock.deviceTime() + vz::DAY);
    Companion newcomer(*player.server, "小芳", 60);
    msg::LotteryBuyReq wish;
    *wish.mutable_numbers() = newcomer.ask<msg::LotteryQueryRes>(msg::LotteryQueryReq()).winning_numbers();
    EXPECT_EQ(wish.numbers_size(), 3);
    friendOfHers.ask<msg::LotteryBuyRes>(wish);
    auto told = friendOfHers.ask<msg::LotteryQueryRes>(msg::LotteryQueryReq());
    EXPECT_TRUE(told.yesterday_numbers().empty()) << "it counts for tomorrow's";
}

/// Whoever taps again because the line is slow is paid once, and isn't told off for it.
TEST(Activity, TakesOneTapAtATime)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 0}}, .level = 12});
    player.changes([](server::Player& role) { role.state.change<msg::FundQueryRes>().set_purchased(true); });
    player.restartsGame().signsIn();
    opens(player, 1, ACTIVITY_ID::FUND);
    player.server->delay(2);
    for (double wait : {.5, 8.}) {
        tapsFirst(player, "領取");
        player.waits(wait);
    }
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 300);
    EXPECT_FALSE(player.sees("已經做過了")) << player.reads();

    player.server->delay(0);
    opens(player.taps("獲得").waits(1).goesBack(), 1, ACTIVITY_ID::GOLD);
    int64_t diamonds = player.owns(ITEM_DIAMOND_ENTRY);
    player.server->delay(2);
    tapsFirst(player, "免費");
    tapsFirst(player.waits(.5), "免費");
    player.waits(6);
    EXPECT_TRUE(player.sees("今天次數：1/"));
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), diamonds) << "the second costs something";
}

/// The line breaks when the server has already paid: the page tells so afterwards, and offers nothing twice.
TEST(Activity, ShowsWhatWasDoneBeforeTheLineBroke)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 980}, {ITEM_GOLD_ENTRY, 0}},
                   .level = 12,
                   .prepare = [](server::Player& role) { role.changeInfo().set_vip(3); }});
    auto loses = [&player](std::string_view title) {
        player.server->delay(3);
        tapsFirst(player, title);
        player.waits(.5);
        player.server->cut();
        player.server->delay(0);
        player.waits(12);
    };
    opens(player, 1, ACTIVITY_ID::CHECKIN);
    loses("21"); // of June
    EXPECT_TRUE(player.sees("已簽到 1／5 天")) << player.reads();

    opens(player.goesBack(), 1, ACTIVITY_ID::FUND);
    loses("購買");
    EXPECT_FALSE(player.sees("980")) << "the price went with the button";
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 0);
    loses("領取");
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 300);
    tapsFirst(player, "領取");
    player.waits(1);
    EXPECT_FALSE(player.sees("已經做過了")) << "it's the next level's";

    opens(player.goesBack(), 1, ACTIVITY_ID::LOGIN_AWARD2);
    loses("領取");
    EXPECT_EQ(player.owns(ITEM_GOLD_ENTRY), 50000);
    EXPECT_FALSE(player.sees("領取"));
}

/// A meal is free in its time, warmed up for diamonds later, and there is one of each a day.
TEST(Activity, ServesMealsOnce)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 30}, {ITEM_ENERGY_ENTRY, 0}},
                   .prepare = [](server::Player& role) { role.server.setTime(september(4, 19)); }});
    opens(player, 1, ACTIVITY_ID::ENERGY).waits(1);
    player.tapsPicture("food_dinner.png").waits(1);
    EXPECT_EQ(player.owns(ITEM_ENERGY_ENTRY), 60);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 30);
    player.tapsPicture("food_lunch.png").waits(1);
    player.tapsPicture("ui/btn_yellow").waits(2);
    EXPECT_EQ(player.owns(ITEM_ENERGY_ENTRY), 120);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 0);
    EXPECT_THROW(player.tapsPicture("food_dinner.png"), std::runtime_error);
}

/// The fund wants VIP 3; then every level that the player has reached pays, once.
TEST(Activity, PaysTheFund)
{
    constexpr int64_t PRICE = 980;
    Player player({.has = {{ITEM_DIAMOND_ENTRY, PRICE}}, .level = 12});
    player.changes([](server::Player& role) { role.changeInfo().set_vip(2); });
    opens(player, 1, ACTIVITY_ID::FUND).taps("購買").waits(1);
    EXPECT_TRUE(player.sees("VIP3")) << player.reads();
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), PRICE);
    player.goesBack().waits(1).changes([](server::Player& role) { role.changeInfo().set_vip(3); }).waits(1);
    player.taps("購買").waits(1);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 0);
    tapsFirst(player, "領取");
    player.waits(2);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 300);
}

static void wasAway(server::Player& role)
{
    role.state.change<save::SignIn>().set_seen(role.server.now() - 4 * 86400);
}

/// Three days away: everything comes back for diamonds, half of it for gold, and the page goes when nothing is left.
TEST(Activity, BringsBackWhatWasMissed)
{
    constexpr int64_t MAXIMUM = 300; // of vitality
    Player player(
        {.has = {{ITEM_DIAMOND_ENTRY, 90000}, {ITEM_VITALITY_ENTRY, MAXIMUM - 50}}, .level = 30, .prepare = wasAway});
    opens(player, 1, ACTIVITY_ID::RESOURCE_REGAIN);
    ASSERT_TRUE(player.sees("鑽石全部找回")) << player.reads();
    player.taps("鑽石全部找回").waits(1).taps("用鑽石找回").waits(2);
    EXPECT_LT(player.owns(ITEM_DIAMOND_ENTRY), 90000);
    EXPECT_EQ(player.role().state.get<msg::ResourceRecoveryInfoRes>().item_infos_size(), 0);
    EXPECT_FALSE(player.sees("鑽石全部找回")) << player.reads();
    EXPECT_EQ(player.owns(ITEM_VITALITY_ENTRY), MAXIMUM);
    auto& letter = *player.role().state.get<save::Letters>().unread().rbegin();
    EXPECT_THAT(MailModelNew::getShowText(letter).body, testing::HasSubstr("「資源找回」"));
    EXPECT_EQ(letter.prizes(0).amount(), 3 * 60 - 50) << "what there was no room for";
}

TEST(Activity, LeadsWhoeverLacksGoldToItsPage)
{
    Player player({.has = {{ITEM_GOLD_ENTRY, 9}}, .level = 30, .prepare = wasAway});
    opens(player, 1, ACTIVITY_ID::RESOURCE_REGAIN);
    player.taps("金幣全部找回").waits(1);
    ASSERT_TRUE(player.sees("金幣不足"));
    player.taps("點石成金").waits(1);
    EXPECT_TRUE(player.sees("點十次")) << player.reads();
}

/// Half of what was missed is always something.
TEST(Activity, SellsNothingForNothing)
{
    Player player;
    for (auto& kind : app.configUtils->getResourceRegainInfo()) {
        double most = 0;
        for (double amount : kind.amount())
            most = std::max(most, amount);
        bool isPoints = kind.entry() <= 2; // of which many are missing
        EXPECT_GE(most, isPoints ? 1 : 2) << kind.entry();
    }
}
