/*
 * Drives the astrology screen with taps and waits, then checks the texts shown, the player's stock
 * and the saved state on the server's side. Each test builds its own Player from richPlayer, so no
 * stock or count carries over. The helpers stars and state return references to the saved state
 * itself, which lets a test put a star out or reset the count in the middle of play. After such a
 * change the tests open the view again before the next tap.
 */
#include "app/manager/screens/astrology.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/stores.h"
#include "message/login.pb.h"
#include "player.h"
#include "save/astrology.pb.h"
#include <gtest/gtest.h>

namespace {

constexpr int64_t EMBERS = 200131, DUST = 39;
constexpr int FOURTH = 3, LAST = 4; // stars, counted from 0

/// Which stars are lit.
auto& stars(Player& player)
{
    return *player.role().state.change<save::Astrology>().mutable_awake();
}

auto& state(Player& player)
{
    return player.role().state.change<save::Astrology>();
}

// The lambda takes vip by value because it runs only after this function has returned. Gold stands
// first in the list, and LastStarBringsSpirits relies on that index.
Player::Options richPlayer(int64_t vip = 5)
{
    return {.has = {{ITEM_GOLD_ENTRY, 5'000'000}, {ITEM_DIAMOND_ENTRY, 1000}},
            .level = 62,
            .prepare = [vip](server::Player& role) { role.changeInfo().set_vip(vip); }};
}

}

TEST(Astrology, ALookCostsGoldAndBringsItems)
{
    Player player(richPlayer(0));
    player.opens(ASTROLOGY_VIEW).taps("茶壺座");
    EXPECT_TRUE(player.sees("這顆星星還沒出來")) << player.reads();
    int64_t embers = player.owns(EMBERS), dust = player.owns(DUST);
    player.taps("草鞋座").waits(3);
    EXPECT_EQ(player.owns(ITEM_GOLD_ENTRY), 4'990'000);
    // An ember counts as 5 dust, so 2 * 5 + 0 and 0 * 5 + 10 both give 10.
    EXPECT_EQ((player.owns(EMBERS) - embers) * 5 + player.owns(DUST) - dust, 10) << "either 2 embers or 10 of dust";
    EXPECT_TRUE(player.sees("(1/20)")) << player.reads();
    EXPECT_EQ(state(player).looks(), 1);
    player.changes([](server::Player& role) { role.changeInfo().set_vip(6); }).waits(1);
    EXPECT_TRUE(player.sees("(1/60)")) << "a higher VIP level may look more often";
}

TEST(Astrology, FourthStarCanBeBoughtOnceADay)
{
    Player player(richPlayer(0));
    player.opens(ASTROLOGY_VIEW).taps("60").waits(3);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 940);
    EXPECT_TRUE(stars(player)[FOURTH]);
    player.taps("60");
    EXPECT_TRUE(player.sees("帆船座已經亮起來了")) << player.reads();

    // The unlit star rules out the "already lit" refusal, so the next one can only come from the
    // daily limit.
    stars(player)[FOURTH] = false; // using the star has put it out
    player.waits(2).goesBack().opens(ASTROLOGY_VIEW).taps("60");
    EXPECT_TRUE(player.sees("今天不能再買了")) << player.reads();
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 940);
}

TEST(Astrology, AutomaticRunStopsAtTheLastStarOrTheDailyLimit)
{
    Player player(richPlayer());
    player.opens(ASTROLOGY_VIEW).taps("自動觀星").waits(60);
    EXPECT_TRUE(player.sees("自動觀星")) << player.reads();
    auto limit = player.role().privilege(VIP_ASTROLOGY_LOOKS);
    // Chance decides which end comes first, so either is accepted. The limit is read from the role
    // because it depends on the VIP level.
    EXPECT_TRUE(stars(player)[LAST] || state(player).looks() == limit) << state(player).ShortDebugString();
    EXPECT_GT(state(player).looks(), 1);

    // A tap anywhere stops the run. The request that was already sent still counts.
    stars(player)[LAST] = false;
    state(player).set_looks(0);
    player.goesBack().opens(ASTROLOGY_VIEW).taps("自動觀星").taps("斗翁說").waits(3);
    int64_t looks = state(player).looks();
    EXPECT_LT(looks, 8);
    player.waits(5).taps("草鞋座").waits(3);
    // Exactly one more look also proves that the run made none during the five seconds before this
    // tap.
    EXPECT_EQ(state(player).looks(), looks + 1);

    player.waits(24 * 3600.); // on the next day the count begins anew
    player.goesBack().opens(ASTROLOGY_VIEW);
    EXPECT_EQ(state(player).looks(), 0);
}

TEST(Astrology, StopsAnAutomaticRunOnASlowConnection)
{
    Player player(richPlayer());
    // With this delay the tap after half a second comes before the first answer, so only the one
    // request already sent may count.
    player.opens(ASTROLOGY_VIEW).server->delay(1.2);
    player.taps("自動觀星").waits(.5).taps("斗翁說").waits(10);
    EXPECT_EQ(state(player).looks(), 1);
}

TEST(Astrology, LastStarBringsSpirits)
{
    auto options = richPlayer(16);
    options.has[0].amount = 50'000'000;
    Player player(options);
    auto& spirits = player.role().state.get<msg::QueryMyselfHeroRes>().element_sprite();
    // A spirit comes by chance, hence up to 60 tries, each with the last star lit anew. Stopping
    // at the first one makes the expected size exactly 1.
    for (int i = 0; i < 60 && spirits.empty(); i++) {
        stars(player)[LAST] = true;
        player.opens(ASTROLOGY_VIEW).taps("晨燈座").waits(2).goesBack();
    }
    ASSERT_EQ(spirits.size(), 1);
    EXPECT_EQ(player.logged().find("error"), std::string::npos) << player.logged();
}

TEST(Astrology, CanGoOnAfterALostConnection)
{
    Player player(richPlayer());
    player.opens(ASTROLOGY_VIEW).taps("自動觀星").restartsServer(5).waits(30);
    int64_t looks = state(player).looks();
    player.taps("草鞋座").waits(3);
    EXPECT_EQ(state(player).looks(), looks + 1) << player.reads();
}
