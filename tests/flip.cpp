#include "flip.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/notices.h"
#include "app/manager/constants/tasks.h"
#include "app/models/home/Door.h"
#include "field.h"
#include "message/activity.pb.h"
#include "save/save.pb.h"
#include "server/calendar.h"
#include "server/chat.h"
#include "server/tasks.h"
#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

constexpr int64_t HAMMER = 210, PRIZE = 451;

/// Players begin on the 21st of June, the last day of its third week.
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

Player::Options guest(std::vector<server::Price> has, int64_t level = 20)
{
    return {.has = std::move(has), .level = level, .prepare = [](server::Player& role) {
                server::calendarOf(role.server);
                EXPECT_THAT(server::loadActivities(role.server, JUNE), IsEmpty());
            }};
}

Player& visits(Player& player, int64_t function)
{
    EXPECT_TRUE(Door::open(function)) << player.reads();
    return player.waits(2);
}

int64_t prizesOwned(Player& player)
{
    int64_t sum = 0;
    for (int64_t item : {451, 452, 20, 104})
        sum += player.owns(item);
    return sum;
}

Player& turnsMiss(Player& player)
{
    int first = firstDown(player), second = otherThan(player, first, false);
    turns(player, first);
    return turns(player, second);
}

}

/// A pair is won and doubles the next one, until two don't match.
TEST(Flip, PairsAreWonAndDoubleTheNext)
{
    Player player(guest({{FLIP_TICKET, 9}, {451, 0}, {452, 0}, {20, 0}, {104, 0}}));
    player.taps("翻翻樂").waits(2);
    EXPECT_TRUE(player.sees("未啟動"));
    struct
    {
        bool isPair;
        int64_t owned;
    } STEPS[] = {{true, 1}, {true, 3}, {false, 3}, {true, 4}};
    for (auto& [isPair, owned] : STEPS) {
        isPair ? turnsPair(player) : turnsMiss(player);
        EXPECT_EQ(prizesOwned(player), owned);
        EXPECT_EQ(player.sees("已啟動"), isPair);
    }
    EXPECT_EQ(player.owns(FLIP_TICKET), 7) << "six were free";
    turnsPair(player).waits(3);
    EXPECT_EQ(prizesOwned(player), 6);
    EXPECT_TRUE(std::ranges::all_of(gameOf(player).cards(), [](auto& card) { return card.state() == CARD_DOWN; }))
        << "she has dealt anew";
    turns(player, 1);
    EXPECT_EQ(gameOf(player).cards(0).state(), CARD_TURNED) << "and the player sees it";
}

TEST(Flip, TellsNobodyWhatLiesFaceDown)
{
    Player player(guest({}));
    std::vector<int64_t> told;
    vz::Owner ear;
    ear.listen(app.sockets->events, EVENT_DATA, [&told](const Reply& reply) {
        if (auto board = dynamic_cast<const msg::ActivityTarotQueryRes*>(&reply.body))
            told.assign(board->card_info().begin(), board->card_info().end());
    });
    turns(visits(player, FUNCTION_FLIP_CARDS), 3).goesBack().waits(1);
    visits(player, FUNCTION_FLIP_CARDS);
    EXPECT_THAT(told, ElementsAre(0, 0, gameOf(player).cards(2).prize(), 0, 0, 0, 0, 0));
}

TEST(Flip, SellsTicketsAndOtherCards)
{
    Player player(guest({{ITEM_DIAMOND_ENTRY, 450}, {FLIP_TICKET, 0}}));
    visits(player, FUNCTION_FLIP_CARDS);
    for (int i = 0; i < 3; i++)
        turnsMiss(player);
    turns(player, firstDown(player));
    EXPECT_EQ(gameOf(player).free_used(), 6);
    player.taps("購買").waits(1).tapsPicture("ui/btn_yellow").waits(2);
    EXPECT_EQ(player.owns(FLIP_TICKET), 1);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 400);
    turns(player, firstDown(player));
    EXPECT_EQ(player.owns(FLIP_TICKET), 0);

    for (int64_t left : {300, 200, 100}) {
        player.taps("重置").waits(1).taps("確定").waits(2);
        EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), left);
    }
    player.taps("重置").waits(1);
    EXPECT_TRUE(player.sees("今天換牌次數用完了")) << player.reads();
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 100);
}

/// Another day brings other free flips for the same cards, until the game is over.
TEST(Flip, GoesOnEveryDayUntilItEnds)
{
    Player player(guest({{FLIP_TICKET, 0}}));
    turns(visits(player, FUNCTION_FLIP_CARDS), 3);
    comesTo(player, vz::startOfDay(player.server->now() + vz::DAY));
    visits(player, FUNCTION_FLIP_CARDS);
    EXPECT_EQ(gameOf(player).cards(2).state(), CARD_TURNED);
    ASSERT_TRUE(player.sees("免費翻牌：\n6")) << player.reads();

    int64_t july = vz::startOfDay(player.server->now() + 9 * vz::DAY);
    player.server->setTime(july);
    player.taps(cardAt(5));
    EXPECT_TRUE(player.sees("活動已經結束了")) << player.reads();
    EXPECT_EQ(gameOf(player).free_used(), 0);
    comesTo(player, july + vz::DAY);
    EXPECT_FALSE(player.sees("翻翻樂")) << player.reads();
}

/// Whoever taps again because the line is slow doesn't pay twice.
TEST(Flip, DealsAnewOnce)
{
    Player player(guest({{ITEM_DIAMOND_ENTRY, 1000}}));
    visits(player, FUNCTION_FLIP_CARDS);
    player.taps("重置").waits(1).taps("今天不再提醒").taps("確定").waits(2);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 900);
    player.server->delay(2);
    player.taps("重置").waits(.5).taps("重置").waits(8);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 800);
}

/// What the server has turned while the line broke is turned when it is back.
TEST(Flip, SurvivesALostLine)
{
    Player player(guest({}));
    visits(player, FUNCTION_FLIP_CARDS);
    player.server->delay(1);
    turns(player, 2);
    player.server->cut();
    player.server->delay(0);
    player.waits(12);
    int other = otherThan(player, 2, true);
    if (gameOf(player).cards(1).state() == CARD_DOWN)
        turns(player, 2);
    turns(player, other);
    EXPECT_EQ(gameOf(player).cards(1).state(), CARD_WON);
    EXPECT_EQ(gameOf(player).free_used(), 2);
}

// --- the eggs

namespace {

void pays(Player& player, int64_t money)
{
    player.changes([money](server::Player& role) { server::count(role, TASK_RECHARGE, money * 100); });
}

int64_t hammersByLetter(Player& player)
{
    int64_t sum = 0;
    for (auto& letter : player.role().state.get<save::Letters>().unread())
        for (auto& prize : letter.prizes())
            sum += prize.refer() == HAMMER ? prize.amount() : 0;
    return sum;
}

}

TEST(Eggs, HoldWhatTheyPromise)
{
    Player player(guest({{HAMMER, 4}, {PRIZE, 0}}));
    player.taps("砸金蛋").waits(2);
    int64_t owned = 0;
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

/// One for each six, however they were paid, and five a day.
TEST(Eggs, HammersComeWithPayments)
{
    Player player(guest({{HAMMER, 0}}));
    struct
    {
        int64_t money;
        const char *left, *unclaimed;
    } STEPS[] = {{5, "×5", "×0"}, {1, "×4", "×1"}, {30, "×0", "×5"}};
    for (auto& [money, left, unclaimed] : STEPS) {
        pays(player, money);
        visits(player, FUNCTION_Egg);
        EXPECT_TRUE(player.sees(fmt::format("今天還能得\n{}\n還沒領的\n{}\n手上的\n×0", left, unclaimed)))
            << player.reads();
        player.goesBack().waits(1);
    }
    visits(player, FUNCTION_Egg).taps("領取").waits(2);
    EXPECT_EQ(player.owns(HAMMER), 5);
    EXPECT_TRUE(player.sees("今天的都領完了")) << player.reads();
}

/// The next day begins anew; what he didn't take comes by letter, once.
TEST(Eggs, SendWhatWasNotClaimed)
{
    Player player(guest({{HAMMER, 0}}));
    pays(player, 30);
    visits(player, FUNCTION_Egg).taps("領取").waits(2);
    comesTo(player, vz::startOfDay(player.server->now() + vz::DAY));
    EXPECT_EQ(hammersByLetter(player), 0);
    pays(player, 12);
    comesTo(player, vz::startOfDay(player.server->now() + vz::DAY));
    EXPECT_EQ(hammersByLetter(player), 2);
    pays(player, 18);
    comesTo(player, vz::startOfDay(player.server->now() + 9 * vz::DAY)); // it is over
    EXPECT_EQ(hammersByLetter(player), 5);
    player.restartsServer(60).waits(5);
    EXPECT_EQ(hammersByLetter(player), 5);
}

TEST(Eggs, PraiseWhoFindsMuch)
{
    Player player(guest({}));
    visits(player, FUNCTION_Egg);
    server::announce(*player.server, NOTICE_EGG, {"月下霜", "10", "20:3:6"});
    player.waits(1);
    EXPECT_TRUE(player.sees("月下霜\n敲出")) << player.reads();
    EXPECT_FALSE(player.sees("敲開金蛋")) << "once is enough";
    EXPECT_TRUE(player.sees("60")) << player.reads();
    player.waits(4);
    EXPECT_FALSE(player.sees("月下霜\n敲出"));
    server::announce(*player.goesBack().server, NOTICE_EGG, {"月下霜", "10", "20:3:6"});
    player.waits(1);
    EXPECT_TRUE(player.sees("月下霜敲開金蛋，翻了10倍！")) << player.reads();
}
