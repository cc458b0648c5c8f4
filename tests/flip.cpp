/*
 * Plays two activities, flipping cards and smashing golden eggs, the way a player would: the tests
 * tap words, pictures and cards, wait for the answers, then compare what the player sees and owns
 * with what the server keeps. Each test builds its Player from playerOptions, which loads the same
 * calendar, so prices and free flips are known and the expected sums can be worked out by hand.
 * Steps within a test build on each other, because balances, cards and the server's clock carry
 * over from one to the next.
 */
#include "advance_time.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/notices.h"
#include "app/manager/constants/tasks.h"
#include "app/models/home/Door.h"
#include "card_flip.h"
#include "message/activity.pb.h"
#include "save/save.pb.h"
#include "server/calendar.h"
#include "server/chat.h"
#include "server/tasks.h"
#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

constexpr int64_t HAMMER = 210, PRIZE = 451; // of the golden eggs
// The prizes of the four pairs in JUNE. prizesOwned adds up just these items, so a pair with
// another prize has to be listed here too.
constexpr int64_t CARD_PRIZES[] = {451, 452, 20, 104};

/// Tests begin on June 21, the last day of the month's third week.
constexpr const char* JUNE = R"(1	翻翻樂	6.3-6.4	flip	own	all	九璃	牌。	選左邊那張。
	free flips	daily	6
	pair	1	451招呼券×1
	pair	1	452邀請函×1
	pair	1	20進階石×1
	pair	1	104大藥水×1
2	砸金蛋	6.3-6.4	eggs	own	all	呆頭鵝	蛋。	嘎！
	210鐵槌×1	×3 100	451招呼券×2
	RECHARGE 600	5 daily	210鐵槌×1
)";

Player::Options playerOptions(std::vector<server::Price> has, int64_t level = 20)
{
    return {.has = std::move(has), .level = level, .prepare = [](server::Player& role) {
                server::calendarOf(role.server);
                // Loading has to return an empty list. Otherwise the test fails here, not only
                // later at an activity that can't be opened.
                EXPECT_THAT(server::loadActivities(role.server, JUNE), IsEmpty());
            }};
}

Player& openFunction(Player& player, int64_t function)
{
    EXPECT_TRUE(Door::open(function)) << player.reads();
    return player.waits(2);
}

// The tests don't fix which pair is won first, so they count the prizes of all four kinds
// together.
int64_t prizesOwned(Player& player)
{
    int64_t sum = 0;
    for (int64_t item : CARD_PRIZES)
        sum += player.owns(item);
    return sum;
}

/// Flips two cards that don't match.
Player& flipsDifferent(Player& player)
{
    // Both places are looked up before the first flip. Afterwards that card is no longer hidden,
    // and firstHiddenCard would give another one.
    int first = firstHiddenCard(player), second = findHiddenCard(player, first, false);
    flips(player, first);
    return flips(player, second);
}

}

/// Each pair in a row doubles the next prize, until two cards don't match.
TEST(Flip, DoublesThePrizeOfConsecutivePairs)
{
    Player player(playerOptions({{FLIP_TICKET, 9}, {451, 0}, {452, 0}, {20, 0}, {104, 0}}));
    player.taps("翻翻樂").waits(2);
    EXPECT_TRUE(player.sees("未啟動"));
    // The first pair brings 1 and the second in a row 2, which makes 3. Two different cards add
    // nothing and end the row, so the next pair brings 1 again and the sum is 4.
    struct
    {
        bool isSamePrize;
        int64_t owned;
    } STEPS[] = {{true, 1}, {true, 3}, {false, 3}, {true, 4}};
    for (auto& [isSamePrize, owned] : STEPS) {
        isSamePrize ? flipsPair(player) : flipsDifferent(player);
        EXPECT_EQ(prizesOwned(player), owned);
        EXPECT_EQ(player.sees("已啟動"), isSamePrize);
    }
    // The four steps flip eight cards. Six are free, so two of the nine tickets are spent.
    EXPECT_EQ(player.owns(FLIP_TICKET), 7) << "six flips were free";
    // This pair is again the second in a row, so it brings 2 and the sum is 6. It is also the last
    // of the four pairs, and new cards then come without the question that has to be confirmed
    // when they cost something.
    int first = firstHiddenCard(player), last = findHiddenCard(player, first, true);
    flips(player, first).taps(cardNodeAt(last)).waits(1).taps("重置").waits(3);
    EXPECT_FALSE(player.sees("確定")) << "nobody pays for them: " << player.reads();
    EXPECT_EQ(prizesOwned(player), 6);
    EXPECT_TRUE(std::ranges::all_of(cardGame(player).cards(), [](auto& card) { return card.state() == CARD_DOWN; }))
        << "new cards are dealt";
    flips(player, 1);
    EXPECT_EQ(cardGame(player).cards(0).state(), CARD_TURNED) << "the player can go on";
}

TEST(Flip, DoesNotSendHiddenCardsToTheClient)
{
    Player player(playerOptions({}));
    std::vector<int64_t> cards;
    vz::Owner listener;
    // Each board that arrives replaces the list, so the one compared below is the latest, sent
    // after the card was flipped.
    listener.listen(app.sockets->events, EVENT_DATA, [&cards](const Reply& reply) {
        if (auto board = dynamic_cast<const msg::ActivityTarotQueryRes*>(&reply.body))
            cards.assign(board->card_info().begin(), board->card_info().end());
    });
    flips(openFunction(player, FUNCTION_FLIP_CARDS), 3).goesBack().waits(1);
    openFunction(player, FUNCTION_FLIP_CARDS);
    // Places count from 1 when flipping and from 0 in the saved game, so the card flipped as 3 is
    // cards(2). The client gets its prize and a 0 for each hidden card.
    EXPECT_THAT(cards, ElementsAre(0, 0, cardGame(player).cards(2).prize(), 0, 0, 0, 0, 0));
}

TEST(Flip, SellsTicketsAndNewCards)
{
    Player player(playerOptions({{ITEM_DIAMOND_ENTRY, 450}, {FLIP_TICKET, 0}}));
    openFunction(player, FUNCTION_FLIP_CARDS);
    // Three times two different cards use up the six free flips and leave pairs on the table.
    for (int i = 0; i < 3; i++)
        flipsDifferent(player);
    // With neither a free flip nor a ticket this tap leads to an offer and flips nothing, so
    // free_used stays at 6.
    flips(player, firstHiddenCard(player));
    EXPECT_EQ(cardGame(player).free_used(), 6);
    // A ticket costs 50: 450 - 50 = 400.
    player.taps("購買").waits(1).tapsPicture("ui/btn_yellow").waits(2);
    EXPECT_EQ(player.owns(FLIP_TICKET), 1);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 400);
    flips(player, firstHiddenCard(player));
    EXPECT_EQ(player.owns(FLIP_TICKET), 0);

    // Pairs are still hidden here, so new cards cost 100 each time and the player has to confirm.
    for (int64_t left : {300, 200, 100}) {
        player.taps("重置").waits(1).taps("確定").waits(2);
        EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), left);
    }
    // The 100 left would pay for a fourth deal, so it is the daily limit of three that refuses it.
    player.taps("重置").waits(1);
    EXPECT_TRUE(player.sees("今天換牌次數用完了")) << player.reads();
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 100);
}

/// The cards stay the same until the activity ends. Each day brings new free flips.
TEST(Flip, RenewsFreeFlipsUntilTheEnd)
{
    Player player(playerOptions({{FLIP_TICKET, 0}}));
    flips(openFunction(player, FUNCTION_FLIP_CARDS), 3);
    advanceTo(player, vz::startOfDay(player.server->now() + vz::DAY));
    openFunction(player, FUNCTION_FLIP_CARDS);
    EXPECT_EQ(cardGame(player).cards(2).state(), CARD_TURNED);
    ASSERT_TRUE(player.sees("免費翻牌：\n6")) << player.reads();

    // The clock stands at June 22, so nine days later is July 1, after the weeks in which the
    // activity runs.
    int64_t july = vz::startOfDay(player.server->now() + 9 * vz::DAY);
    // Only the clock moves while the cards stay on the screen, so the tap comes from a page that
    // is out of date. It is refused and uses no free flip.
    player.server->setTime(july);
    player.taps(cardNodeAt(5));
    EXPECT_TRUE(player.sees("活動已經結束了")) << player.reads();
    EXPECT_EQ(cardGame(player).free_used(), 0);
    advanceTo(player, july + vz::DAY);
    EXPECT_FALSE(player.sees("翻翻樂")) << player.reads();
}

/// A second tap on a slow connection doesn't pay twice.
TEST(Flip, ChargesASecondTapForNewCardsOnce)
{
    Player player(playerOptions({{ITEM_DIAMOND_ENTRY, 1000}}));
    openFunction(player, FUNCTION_FLIP_CARDS);
    // This also turns off the question for today. From then on a tap on 重置 alone orders new cards,
    // which the double tap below relies on.
    player.taps("重置").waits(1).taps("今天不再提醒").taps("確定").waits(2);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 900);
    // The second tap follows after .5, while the answer to the first is still delayed by 2. One
    // deal leaves 900 - 100 = 800; two would leave 700.
    player.server->delay(2);
    player.taps("重置").waits(.5).taps("重置").waits(8);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 800);
}

/// A card that was flipped before the connection broke is shown after reconnecting.
TEST(Flip, CanGoOnAfterALostConnection)
{
    Player player(playerOptions({}));
    openFunction(player, FUNCTION_FLIP_CARDS);
    player.server->delay(1);
    flips(player, 2);
    player.server->cut();
    player.server->delay(0);
    player.waits(12);
    int other = findHiddenCard(player, 2, true);
    // The cut may come before or after the server has handled the flip, so the card is flipped
    // again only if it still lies down. Both ways end with two free flips used.
    if (cardGame(player).cards(1).state() == CARD_DOWN)
        flips(player, 2);
    flips(player, other);
    EXPECT_EQ(cardGame(player).cards(1).state(), CARD_WON);
    EXPECT_EQ(cardGame(player).free_used(), 2);
}

// --- golden eggs

namespace {

// Recharges are counted in hundredths: the 600 in JUNE is reached by paying 6, as 6 × 100 = 600.
void pay(Player& player, int64_t money)
{
    player.changes([money](server::Player& role) { server::count(role, TASK_RECHARGE, money * 100); });
}

// Letters stay unread in these tests, so the sum grows from day to day and a letter sent twice
// would show.
int64_t mailedHammers(Player& player)
{
    int64_t sum = 0;
    for (auto& mail : player.role().state.get<save::Letters>().unread())
        for (auto& prize : mail.prizes())
            sum += prize.refer() == HAMMER ? prize.amount() : 0;
    return sum;
}

}

TEST(Eggs, PayTheShownPrize)
{
    Player player(playerOptions({{HAMMER, 4}, {PRIZE, 0}}));
    player.taps("砸金蛋").waits(2);
    int64_t owned = 0;
    // JUNE lists a single multiplier, so each egg brings 3 × 2 = 6 whatever its colour, and the
    // sums are 6, 12, 18 and 24.
    for (auto egg : {"egg_egg_red", "egg_egg_purple", "egg_egg_golden", "egg_egg_red"}) {
        player.tapsPicture(egg).waits(3);
        EXPECT_EQ(player.owns(PRIZE), owned += 6) << egg;
        player.taps("獲得").waits(2);
        EXPECT_TRUE(player.sees("\n" + std::to_string(owned) + "\n")) << player.reads();
    }
    EXPECT_EQ(player.owns(HAMMER), 0);
    player.tapsPicture("egg_egg_golden").waits(1);
    EXPECT_TRUE(player.sees("手上沒有鐵槌")) << player.reads();
    EXPECT_EQ(player.owns(PRIZE), owned);
}

/// One hammer for each 6 paid in sum, up to five a day.
TEST(Eggs, GiveHammersForPayments)
{
    Player player(playerOptions({{HAMMER, 0}}));
    // Payments add up: 5 is too little, 5 + 1 = 6 earns one hammer, and 36 would earn six but
    // stops at five.
    struct
    {
        int64_t money;
        const char *left, *unclaimed;
    } STEPS[] = {{5, "×5", "×0"}, {1, "×4", "×1"}, {30, "×0", "×5"}};
    for (auto& [money, left, unclaimed] : STEPS) {
        pay(player, money);
        openFunction(player, FUNCTION_Egg);
        EXPECT_TRUE(player.sees(fmt::format("今天還能得\n{}\n還沒領的\n{}\n手上的\n×0", left, unclaimed)))
            << player.reads();
        player.goesBack().waits(1);
    }
    openFunction(player, FUNCTION_Egg).taps("領取").waits(2);
    EXPECT_EQ(player.owns(HAMMER), 5);
    EXPECT_TRUE(player.sees("今天的都領完了")) << player.reads();
}

/// Unclaimed hammers of a day come by mail, once.
TEST(Eggs, MailUnclaimedHammers)
{
    Player player(playerOptions({{HAMMER, 0}}));
    // 30 earns the day's five hammers. They are claimed at once, so no letter comes at midnight.
    pay(player, 30);
    openFunction(player, FUNCTION_Egg).taps("領取").waits(2);
    advanceTo(player, vz::startOfDay(player.server->now() + vz::DAY));
    EXPECT_EQ(mailedHammers(player), 0);
    pay(player, 12);
    advanceTo(player, vz::startOfDay(player.server->now() + vz::DAY));
    EXPECT_EQ(mailedHammers(player), 2);
    // 12 left two hammers unclaimed the day before, and 18 leaves three more, so 2 + 3 = 5 are in
    // the mail after the end. The restart must not send them again.
    pay(player, 18);
    advanceTo(player, vz::startOfDay(player.server->now() + 9 * vz::DAY)); // the activity has ended
    EXPECT_EQ(mailedHammers(player), 5);
    player.restartsServer(60).waits(5);
    EXPECT_EQ(mailedHammers(player), 5);
}

TEST(Eggs, AnnounceBigPrizes)
{
    Player player(playerOptions({}));
    openFunction(player, FUNCTION_Egg);
    server::announce(*player.server, NOTICE_EGG, {"月下霜", "10", "20:3:6"});
    player.waits(1);
    EXPECT_TRUE(player.sees("月下霜\n敲出")) << player.reads();
    EXPECT_FALSE(player.sees("敲開金蛋")) << "the news line doesn't repeat it";
    EXPECT_TRUE(player.sees("60")) << player.reads();
    player.waits(4);
    EXPECT_FALSE(player.sees("月下霜\n敲出"));
    // goesBack runs before the announcement, so the same news now finds the egg page closed and
    // appears in the news line, in other words.
    server::announce(*player.goesBack().server, NOTICE_EGG, {"月下霜", "10", "20:3:6"});
    player.waits(1);
    EXPECT_TRUE(player.sees("月下霜敲開金蛋，翻了10倍！")) << player.reads();
}
