#include "advance_time.h"
#include "app/manager/constants/activities.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/models/home/Door.h"
#include "app/rules/displayInfo.h"
#include "letters.h"
#include "save/happybuy.pb.h"
#include "server/guild.h"
#include "server/season.h"
#include <gtest/gtest.h>

namespace {

/// Opens the guild's sale on its first day.
Player& openSale(Player& player)
{
    auto sale = server::seasonOf(*player.server, activity_type::AC_HAPPYBUY);
    advanceTo(player, sale.from + 10 * vz::HOUR);
    Door::open(FUNCTION_GUILD_HAPPYBUY);
    return player.waits(2);
}

Player::Options guildMember(int64_t diamonds)
{
    return {.has = {{ITEM_DIAMOND_ENTRY, diamonds}}, .level = 30, .prepare = [](server::Player& role) {
                server::addMember(role, *server::guildById(role.server, 1), MEMBER);
                server::updateMembership(role);
            }};
}

int64_t boxes(Player& player)
{
    return countMails(player, GUILD_SALE_MAIL);
}

}

TEST(HappyBuy, LimitsPurchasesByOfferAndDiamonds)
{
    Player player(guildMember(450)); // enough for three of the first offer, but only two are allowed
    openSale(player).taps("無名燈芯").waits(1);
    ASSERT_TRUE(player.sees("（最多2）")) << player.reads();
    player.tapsPicture("ui/row_step_plus").taps("確定").waits(2);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 150);
    EXPECT_EQ(player.owns(OMNIPOTENT_SOUL_STONE_ENTRY), 10);
    EXPECT_EQ(player.role().state.get<save::HappyBuyer>().points(), 30);
    player.taps("無名燈芯").waits(1);
    EXPECT_TRUE(player.sees("賣完了")) << player.reads();
    player.waits(3).taps("邀請函").waits(1);
    ASSERT_TRUE(player.sees("（最多0）")) << player.reads();
    player.taps("確定").waits(1);
    EXPECT_TRUE(player.sees("鑽石不夠了")) << player.reads();
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 150);
}

TEST(HappyBuy, MailsGoldForWhichThePlayerHasNoRoom)
{
    constexpr int64_t MAXIMUM = 999'999'999, GOLD = 200'000;
    Player player(guildMember(1000));
    player.changes([](server::Player& role) { role.add(ITEM_GOLD_ENTRY, MAXIMUM); });
    openSale(player).tapsPicture(displayInfo(ITEM_GOLD_ENTRY).picture).waits(1).taps("確定").waits(2);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 950) << player.reads();
    auto& mail = *player.role().state.get<save::Letters>().unread().rbegin();
    ASSERT_EQ(mail.entry(), UNCLAIMED_PRIZES_MAIL);
    EXPECT_EQ(mail.prizes(0).amount(), GOLD);
}

/// All members get the box when their purchases reach 1000 points, once.
TEST(HappyBuy, PaysABoxToAllMembersOnce)
{
    Player player(guildMember(1000));
    openSale(player);
    auto& all = player.server->state.change<save::HappyBuys>();
    (*all.mutable_points())[1] = 990;
    player.taps("招呼券").waits(1).tapsPicture("ui/row_step_plus").taps("確定").waits(2);
    EXPECT_GE(all.points().at(1), 1002);
    EXPECT_EQ(boxes(player), 1);
    player.taps("招呼券").waits(1).taps("確定").waits(2);
    EXPECT_EQ(boxes(player), 1);
}

TEST(HappyBuy, BotsBuyInTheMeantime)
{
    Player player(guildMember(1000));
    openSale(player).goesBack().waits(1);
    player.server->bots.catchUp(player.server->now() + 60 * vz::HOUR);
    int64_t points = player.server->state.get<save::HappyBuys>().points().at(1);
    EXPECT_GT(points, 1000);
    EXPECT_LT(points, 5000);
    EXPECT_EQ(boxes(player), std::min<int64_t>(3, points / 1000));
}
