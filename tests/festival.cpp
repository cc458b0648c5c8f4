#include "app/manager/screens/festival.h"
#include "app/manager/constants/activities.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/tasks.h"
#include "app/manager/screens/activity.h"
#include "app/manager/screens/comeback.h"
#include "app/manager/screens/home.h"
#include "app/manager/screens/store.h"
#include "labels.h"
#include "letters.h"
#include "save/festival.pb.h"
#include "server/calendar.h"
#include "server/multipliers.h"
#include "server/tasks.h"
#include "time_zone.h"
#include "vz/Button.h"
#include "vz/Clock.h"
#include "vz/Date.h"
#include "vz/Files.h"
#include "vz/Stage.h"
#include "vz/Storage.h"
#include "vz/calendar.h"
#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

constexpr int64_t PAPER = 26005, TICKET = 451, INVITATION = 452, GRADE_STONE = 20, REUNION_COIN = 48;

/// Tests begin on June 21, the last day of the month's third week.
constexpr const char* JUNE = R"(# a comment
1	點燈任務	6.3	tasks	festival	all	糯米	點一盞燈。|再點一盞。	今天的糕！
	STAGE 2	daily	26005白紙×5, 1金幣×100
	ARENA 1	2	3鑽石×7
	LOGIN 1	1	26005×1
2	甜湯兌換	6.1-6.4	exchange	festival	all	千燈婆	湯是甜的。	換不換？
	26005×5	2	451招呼券×3
3	半價小攤	6.3-6.4	stall	festival	all	肥老闆	半價。	便宜！
	3鑽石×10 (20)	3	20進階石×30
4	存錢筒	6.1-6.4	recharge	festival	all	滾桶豬	存五天。	滾！
	RECHARGE_DAILY 3000	day 1	451×5
	RECHARGE_DAILY 3000	day 2	452×1
	all five	1	452×9
5	春天	3.1-3.2	notice	hub	all	-	春天的事。
)";

/// Replaces the game's activities by those of this file.
std::function<void(server::Player&)> withActivities(std::string_view file)
{
    return [file](server::Player& role) {
        server::calendarOf(role.server);
        EXPECT_THAT(server::loadActivities(role.server, file), ElementsAre());
    };
}

void countTask(Player& player, int64_t task, int64_t times = 1)
{
    player.changes([&](server::Player& role) { server::count(role, task, times); }).waits(1);
}

Player& openActivity(Player& player, std::string_view activity)
{
    return player.opens(FESTIVAL_ACTIVITY_VIEW).waits(1).taps(activity).waits(1);
}

/// Lets so many days pass, whether or not the player is online.
void skipDays(Player& player, int64_t days)
{
    for (; days > 0; days--) {
        player.server->setTime(vz::startOfDay(player.server->now()) + vz::DAY + 3600);
        player.waits(2);
    }
}

/// The mails with unclaimed prizes: the activity, and each item with its amount.
auto mails(Player& player)
{
    std::vector<std::string> mails;
    for (auto& mail : player.role().state.get<save::Letters>().unread())
        if (mail.entry() == UNCLAIMED_PRIZES_MAIL || mail.entry() == FESTIVAL_END_MAIL) {
            auto& words = mails.emplace_back(mail.body());
            for (auto& prize : mail.prizes())
                words += fmt::format(" {}x{}", prize.refer(), prize.amount());
        }
    return mails;
}

}

TEST(Festival, RunsInOtherLanguages)
{
    Player player({.level = 40, .prepare = withActivities(JUNE), .signsIn = false});
    vz::Storage::get().setItem("prefLang", "cn");
    player.restartsGame().waits(3).types("nightcat").taps("立即").tapsPicture("ui/close").taps("进入游戏").waits(3);
    player.opens(FESTIVAL_ACTIVITY_VIEW).waits(1);
    EXPECT_TRUE(player.sees("甜汤兑换")) << "the character's name differs in that language\n" << player.reads();
}

TEST(Festival, HasAnActivityEveryWeek)
{
    Player player;
    auto file = vz::readFile(vz::programFolder() + "/data/activities.tsv");
    ASSERT_TRUE(file);
    EXPECT_THAT(server::loadActivities(*player.server, *file), ElementsAre());
    int64_t newYear = vz::startOfDay(1767268800); // 2026
    for (int64_t day = newYear; vz::localDate(day).year == 2026; day = vz::startOfDay(day + 36 * 3600)) {
        auto date = vz::localDate(day);
        EXPECT_TRUE(std::ranges::any_of(server::calendarOf(*player.server),
                                        [day](auto& each) {
                                            bool isForAll = !each->isForReturned && !each->function;
                                            bool isPlay = each->kind == server::Activity::Tasks ||
                                                          each->kind == server::Activity::Flip ||
                                                          each->kind == server::Activity::Double;
                                            return isForAll && isPlay && windowOf(*each, day).isOpen(day);
                                        }))
            << date.month << "." << date.day;
    }
}

/// An open screen shows when the activity appears and disappears. Each time it returns to its first page.
TEST(Festival, MultipliesPrizesAsTheFileSays)
{
    Player player({.level = 45});
    auto& server = *player.server;
    player.opens(ACTIVITY_VIEW, {}).waits(1);
    auto loadFile = [&](std::string_view file) {
        player.changes(
            [&](server::Player& role) { EXPECT_THAT(server::loadActivities(role.server, file), ElementsAre()); });
        player.waits(3);
    };
    loadFile("1\t退潮\t6.3\tdouble\town\tall\t-\t\n\tELILEVEL\t×3\n\tTRANSPORT\t×2\n");
    EXPECT_EQ(server::prizeFactor(server, ACTIVITY_ELILEVEL), 3);
    EXPECT_EQ(server::prizeFactor(server, ACTIVITY_NORLEVEL), 1);
    player.taps("退潮").waits(.5);
    EXPECT_FALSE(player.sees("第1份")) << player.reads();
    loadFile("1\t退潮\t6.3\tdouble\town\tall\t-\t\n\tELILEVEL\t×3\n\tTRANSPORT\t×3\n");
    EXPECT_TRUE(player.sees("第1份")) << player.reads();
    loadFile("1\t退潮\t6.4\tdouble\town\tall\t-\t\n\tELILEVEL\t×3\n\tTRANSPORT\t×2\n");
    EXPECT_EQ(server::prizeFactor(server, ACTIVITY_ELILEVEL), 1);
    EXPECT_FALSE(player.sees("退潮")) << player.reads();
    server.setTime(server.now() + vz::DAY); // in the fourth week
    EXPECT_EQ(server::prizeFactor(server, ACTIVITY_ELILEVEL), 3);
}

TEST(Festival, ReportsInvalidEntriesAndKeepsTheOldOnes)
{
    Player player({.level = 20, .prepare = withActivities(JUNE)});
    auto change = [](std::string file, std::string_view from, std::string_view to) {
        return file.replace(file.find(from), from.size(), to);
    };
    struct
    {
        const char *from, *to, *fault;
    } CASES[] = {
        {"451招呼券×3", "999999×3", "line 7, 2 甜湯兌換: there is no item 999999"},
        {"STAGE 2", "STAIRS 2", "line 3, 1 點燈任務: there is no task \"STAIRS\""},
        {"\tdaily\t26005白紙", "\tsometimes\t26005白紙", "line 3, 1 點燈任務: how often is \"sometimes\"?"},
        {"6.3\ttasks", "6.5\ttasks", "line 2, 1 點燈任務: there is no week 6.5"},
        {"千燈婆", "千燈公", "line 6, 2 甜湯兌換: there is no keeper \"千燈公\""},
        {"(20)", "(5)", "line 9, 3 半價小攤: that is no bargain"},
        {"\tARENA", "  ARENA", "line 4, 1 點燈任務: a row begins with a tab"},
        {"5\t春天", "1\t春天", "line 14, 1 春天: the number 1 stands twice"},
        {"3-6.4\tstall", "3-6.4\tflip", "line 9, 3 半價小攤: it should be free flips, or a pair of one thing"},
        {"1-6.4\texchange", "1-6.4\teggs", "line 7, 2 甜湯兌換: \"2\" should be ×3 20"},
    };
    for (auto& [from, to, fault] : CASES) {
        EXPECT_THAT(server::loadActivities(*player.server, change(JUNE, from, to)), ElementsAre(fault));
        auto& calendar = server::calendarOf(*player.server);
        ASSERT_GE(calendar.size(), 4u) << fault;
        EXPECT_EQ(calendar[0]->rows.size(), 3u);
        EXPECT_EQ(calendar[1]->rows[0].gets[0].item, TICKET);
    }
    openActivity(player, "甜湯兌換");
    EXPECT_TRUE(player.sees("招呼券")) << player.reads();
    player.changes([&](server::Player& role) {
        EXPECT_THAT(server::loadActivities(role.server, change(JUNE, "451招呼券×3", "452邀請函×1")), ElementsAre());
    });
    player.waits(2);
    EXPECT_TRUE(player.sees("邀請函")) << "the open page shows the new prize: " << player.reads();
}

TEST(Festival, PaysTasksExchangesAndSells)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 100}, {PAPER, 0}, {TICKET, 0}, {GRADE_STONE, 0}},
                   .level = 20,
                   .prepare = withActivities(JUNE)});
    countTask(player, TASK_STAGE, 3);
    openActivity(player, "點燈任務").taps("領取").waits(2);
    player.taps("獲得").waits(1).taps("領取").waits(2).taps("獲得").waits(1); // the second one is for signing in
    EXPECT_EQ(player.owns(PAPER), 6);
    EXPECT_THROW(player.taps("領取"), std::runtime_error);

    countTask(player.goesBack(), TASK_ARENA, 5); // pays twice at most
    openActivity(player, "點燈任務");
    for (int64_t diamonds : {107, 114}) {
        player.waits(1).taps("領取").waits(2);
        EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), diamonds);
        player.taps("獲得").waits(1);
    }
    EXPECT_THROW(player.taps("領取"), std::runtime_error);

    tapFirst(player.taps("甜湯兌換").waits(1), "兌換").waits(2);
    EXPECT_EQ(player.owns(TICKET), 3);
    EXPECT_EQ(player.owns(PAPER), 1);
    player.taps("獲得").waits(1);
    EXPECT_TRUE(player.sees("限1次")) << player.reads();

    player.taps("半價小攤")
        .waits(1)
        .taps("購買")
        .waits(1)
        .tapsPicture("row_step_plus")
        .tapsPicture("ui/btn_yellow")
        .waits(2);
    EXPECT_EQ(player.owns(GRADE_STONE), 60);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 94);
}

/// Once an offer is used up, the next one takes its place. The player still taps there.
TEST(Festival, ExchangesNothingElseForWhoTapsOn)
{
    constexpr std::string_view OFFERS = R"(
2	甜湯兌換	6.1-6.4	exchange	festival	all	-	-
	26005×5	2	20進階石×30
	26005×5	2	451招呼券×3
	26005×5	2	452邀請函×1
)";
    Player player({.has = {{PAPER, 50}, {TICKET, 0}}, .level = 20, .prepare = withActivities(OFFERS)});
    openActivity(player, "甜湯兌換");
    auto card = screen::topmost(screen::shows("招呼券"))->parent();
    auto button = card->find([](vz::Node& node) { return dynamic_cast<vz::Button*>(&node); });
    auto at = button->onScreen(button->center());
    auto tapsThere = [&](double pause) {
        vz::Stage::get().tap(at);
        player.waits(pause);
    };
    for (int i = 0; player.owns(TICKET) < 6 || player.sees("點一下"); i++) {
        ASSERT_LT(i, 20) << player.reads();
        tapsThere(.4);
    }
    tapsThere(1);
    EXPECT_EQ(player.owns(PAPER), 40);
    tapsThere(1);
    EXPECT_EQ(player.owns(PAPER), 35) << "a second later he means it";
}

/// The operators change the price while the dialog is open.
TEST(Festival, SellsOnlyForTheShownPrice)
{
    auto withPrice = [](std::string price) {
        return "1\t半價小攤\t6.3\tstall\tfestival\tall\t-\t\n\t3鑽石×" + price + " (99)\t3\t20進階石×30\n";
    };
    auto cheap = withPrice("10");
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 100}}, .level = 20, .prepare = withActivities(cheap)});
    openActivity(player, "半價小攤").taps("購買").waits(1);
    player.changes([&](server::Player& role) { server::loadActivities(role.server, withPrice("90")); }).waits(2);
    player.tapsPicture("ui/btn_yellow").waits(1);
    EXPECT_TRUE(player.sees("貨架剛換過")) << player.reads();
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 100);
}

/// The player does a task elsewhere, and the operators change a price, while another page is shown.
TEST(Festival, ShowsWhatHasChangedOnOtherPages)
{
    Player player({.level = 20, .prepare = withActivities(JUNE)});
    openActivity(player, "半價小攤").taps("點燈任務").waits(1);
    ASSERT_TRUE(player.sees("0/2")) << player.reads();
    player.taps("甜湯兌換").waits(1).opens(STORE_VIEW, 0);
    countTask(player, TASK_STAGE, 2);
    player.goesBack().waits(1).taps("點燈任務").waits(1);
    EXPECT_FALSE(player.sees("0/2")) << player.reads();

    std::string file = JUNE;
    file.replace(file.find("×10 (20)"), std::string_view("×10").size(), "×17");
    player.changes([&](server::Player& role) { server::loadActivities(role.server, file); }).waits(2);
    player.taps("半價小攤").waits(1);
    EXPECT_TRUE(player.sees("17")) << player.reads();
}

/// A player whose level is too low at first reaches the required one on the last day.
TEST(Festival, CountsTheWholeDayAndSkipsImpossibleTasks)
{
    constexpr const char* ENDING =
        R"(1	點燈任務	6.3	tasks	festival	all	糯米	點一盞燈。	今天的糕！
	STAGE 5	daily	3鑽石×7
	LOGIN 2	1	3鑽石×9
)";
    Player player({.level = 3, .prepare = withActivities(ENDING)});
    countTask(player, TASK_STAGE, 4);
    player.changes([](server::Player& role) { role.changeInfo().set_level(12); });
    player.waits(1).opens(FESTIVAL_ACTIVITY_VIEW).waits(1);
    EXPECT_TRUE(player.sees("4/5")) << player.reads();
    EXPECT_FALSE(player.sees("登入2天")) << player.reads();
}

/// The player comes with four days left, of which one has only 23 hours, because clocks are put forward.
TEST(Festival, ShowsTasksThatTakeAllDaysLeft)
{
    constexpr const char* MARCH = R"(1	找咩咩	3.4	tasks	festival	all	糯米	咩咩？	今天的糕！
	LOGIN 4	1	3鑽石×9
)";
    LocalTimeZone zone("Europe/Berlin");
    Player player({.level = 20, .prepare = withActivities(MARCH), .time = vz::midnightOf(2026, 3, 28)});
    openActivity(player, "找咩咩");
    EXPECT_TRUE(player.sees("登入4天")) << player.reads();
}

/// The connection breaks after the server has paid.
TEST(Festival, ShowsClaimedPrizesAfterALostConnection)
{
    Player player({.has = {{PAPER, 0}, {TICKET, 0}}, .level = 20, .prepare = withActivities(JUNE)});
    countTask(player, TASK_STAGE, 2);
    auto tapAndLoseConnection = [&player](std::string_view title) {
        player.server->delay(3);
        tapFirst(player, title).waits(.5);
        player.server->cut();
        player.server->delay(0);
        player.waits(12).taps("點一下畫面繼續").waits(1); // the received prizes are shown
    };
    openActivity(player, "點燈任務");
    tapAndLoseConnection("領取");
    tapAndLoseConnection("領取");
    EXPECT_EQ(player.owns(PAPER), 6);
    EXPECT_FALSE(player.sees("領取")) << player.reads();
    player.taps("甜湯兌換").waits(1);
    tapAndLoseConnection("兌換");
    EXPECT_EQ(player.owns(TICKET), 3);
    EXPECT_TRUE(player.sees("限1次")) << player.reads();
}

/// Unclaimed prizes come by mail, each once, also after a restart.
TEST(Festival, MailsUnclaimedPrizesOnce)
{
    Player player({.level = 20, .prepare = withActivities(JUNE)});
    countTask(player, TASK_STAGE, 2);
    countTask(player, TASK_ARENA, 1);
    skipDays(player, 1); // the activity has ended
    EXPECT_THAT(mails(player), ElementsAre("點燈任務 26005x6 1x100 3x7"));
    skipDays(player, 1);
    player.restartsServer(60);
    player.waits(5);
    EXPECT_EQ(mails(player).size(), 1u);

    // A day ends during the activity; then the activity is removed from the file.
    std::string longer = JUNE;
    longer.replace(longer.find("6.3\ttasks"), 3, "6.1-6.4");
    player.changes([&](server::Player& role) { server::loadActivities(role.server, longer); });
    countTask(player, TASK_STAGE, 2);
    skipDays(player, 1);
    player.changes([](server::Player&) {}); // the player is offline, so his day begins when his state is used
    EXPECT_EQ(mails(player).at(1), "點燈任務 26005x5 1x100");
    countTask(player, TASK_ARENA, 1);
    player.changes(
        [&](server::Player& role) { server::loadActivities(role.server, longer.substr(longer.find("\n2\t"))); });
    player.waits(1);
    EXPECT_EQ(mails(player).at(2), "點燈任務 3x7");
    EXPECT_TRUE(player.role().state.get<save::Festivals>().parts().empty());

    player.changes([&](server::Player& role) { server::loadActivities(role.server, longer); });
    countTask(player, TASK_ARENA, 2);
    player.changes([](server::Player& role) { server::loadActivities(role.server, ""); });
    EXPECT_EQ(mails(player).size(), 3u) << "when it is back in the file, it doesn't pay again";

    // The operators hold it once more, in July.
    longer.replace(longer.find("6.1-6.4\ttasks"), 7, "7.1");
    player.changes([&](server::Player& role) { server::loadActivities(role.server, longer); });
    skipDays(player, 7);
    countTask(player, TASK_ARENA, 2);
    skipDays(player, 7);
    player.changes([](server::Player&) {});
    EXPECT_EQ(mails(player).back(), "點燈任務 3x14");
}

/// While the player is away, an activity ends, and the operators give its number to another one.
TEST(Festival, PaysLatePlayersWhatTheyHaveEarned)
{
    constexpr int64_t JUNE_21 = 1782000000, DECEMBER_31 = 1798711200;
    for (auto [time, week, next] :
         {std::tuple(JUNE_21, "6.3", "7.1"), {DECEMBER_31, "12.4", "12.4"}, {DECEMBER_31, "12.4", "1.1"}}) {
        auto ending = fmt::format("1\t點燈\t{}\ttasks\tfestival\tall\t-\t\n\tSTAGE 2\t1\t3鑽石×7\n", week);
        auto coming = fmt::format("1\t等花\t{}\ttasks\tfestival\tall\t-\t\n\tSTAGE 1\t1\t451×5\n", next);
        Player player({.level = 20, .prepare = withActivities(ending), .time = time});
        auto pass = [&](int64_t days) {
            player.server->setTime(player.server->now() + days * vz::DAY);
            player.waits(1);
        };
        countTask(player, TASK_STAGE, 2);
        player.server->refuseConnections(true);
        player.server->cut();
        player.waits(1);
        pass(2);
        EXPECT_THAT(server::loadActivities(*player.server, coming), ElementsAre());
        pass(8);
        player.changes([](server::Player&) {});
        EXPECT_THAT(mails(player), ElementsAre("點燈 3x7")) << next;
        if (time == DECEMBER_31)
            continue;
        countTask(player, TASK_STAGE);
        pass(7);
        player.changes([](server::Player&) {});
        EXPECT_THAT(mails(player), ElementsAre("點燈 3x7", "等花 451x5")) << "the new one begins anew";
    }
}

/// The activity got its number from one that was planned for the next week, and still runs then.
TEST(Festival, KeepsProgressWhenTheOneThatItReplacedWouldBegin)
{
    auto plan = [](const char* name, const char* weeks) {
        return fmt::format("1\t{}\t{}\ttasks\tfestival\tall\t-\t\n\tSTAGE 2\t1\t3鑽石×7\n", name, weeks);
    };
    Player player({.level = 20, .prepare = withActivities(plan("等花", "6.4"))});
    for (auto [name, days] : {std::pair("點燈", 2), {"點燈任務", 9}}) {
        EXPECT_THAT(server::loadActivities(*player.server, plan(name, "6.3-6.4")), ElementsAre());
        countTask(player, TASK_STAGE);
        skipDays(player, days);
    }
    EXPECT_THAT(mails(player), ElementsAre("點燈任務 3x7"));
}

/// The operators extend an activity on the day after its end.
TEST(Festival, GoesOnWithANewDaysTasks)
{
    std::string file = "1\t點燈任務\t6.3\ttasks\tfestival\tall\t-\t\n\tSTAGE 2\tdaily\t3鑽石×7\n";
    Player player({.level = 20, .prepare = withActivities(file)});
    countTask(player, TASK_STAGE, 2);
    skipDays(player, 1);
    EXPECT_THAT(mails(player), ElementsAre("點燈任務 3x7"));
    file.replace(file.find("6.3"), 3, "6.3-6.4");
    player.changes([&](server::Player& role) { server::loadActivities(role.server, file); });
    countTask(player, TASK_STAGE, 2);
    skipDays(player, 1);
    EXPECT_THAT(mails(player), ElementsAre("點燈任務 3x7", "點燈任務 3x7"));
}

/// For a while the clock is a day ahead, on an activity's last day.
TEST(Festival, PaysADailyTaskOnceDespiteAWrongClock)
{
    Player player({.level = 20,
                   .prepare = withActivities("1\t點燈任務\t6.3\ttasks\tfestival\tall\t-\t\n"
                                             "\tSTAGE 2\tdaily\t3鑽石×7\n")});
    countTask(player, TASK_STAGE, 2);
    int64_t now = player.server->now();
    skipDays(player, 1);
    player.server->setTime(now);
    countTask(player.waits(2), TASK_STAGE, 2);
    skipDays(player, 2);
    EXPECT_THAT(mails(player), ElementsAre("點燈任務 3x7"));
}

TEST(Festival, CountsDaysWithEnoughPayments)
{
    Player player({.has = {{TICKET, 0}, {INVITATION, 0}}, .level = 20, .prepare = withActivities(JUNE)});
    auto pay = [&](int64_t hundredths) { countTask(player, TASK_RECHARGE_DAILY, hundredths); };
    pay(1000);
    openActivity(player, "存錢筒");
    EXPECT_TRUE(player.sees("今天已儲值 20鑽石")) << player.reads();
    EXPECT_TRUE(player.sees("再儲值 40鑽石")) << player.reads();
    pay(2000);
    pay(9000); // on the same day
    player.goesBack().waits(1);
    openActivity(player, "存錢筒").taps("領取獎勵").waits(2);
    EXPECT_EQ(player.owns(TICKET), 5);
    player.taps("獲得").waits(1).goesBack().waits(1);
    skipDays(player, 1);
    player.waits(14).taps("確定").waits(1); // closes the dialog about the new day
    pay(3000);
    openActivity(player, "存錢筒").taps("領取獎勵").waits(2);
    EXPECT_EQ(player.owns(INVITATION), 1);
    player.taps("獲得").waits(1).tapsPicture("item_box_5").waits(3);
    EXPECT_EQ(player.owns(INVITATION), 10);
}

/// The large prize is for paying on two days, until the end of June.
TEST(Festival, PromisesTheLargePrizeOnlyWhileItCanBeEarned)
{
    constexpr int64_t MIDNIGHT_OF_JUNE_21 = 1782000000;
    for (auto [day, isPromised] : {std::pair(29, true), {30, false}}) {
        Player player({.level = 20,
                       .prepare = withActivities(JUNE),
                       .time = MIDNIGHT_OF_JUNE_21 + (day - 21) * vz::DAY + 20 * vz::HOUR});
        openActivity(player, "存錢筒");
        EXPECT_EQ(player.sees("終極大獎"), isPromised) << player.reads();
    }
}

TEST(Festival, MailsWhatAnExchangeBringsBeyondTheLimit)
{
    constexpr const char* FILE =
        "1\t年糕攤\t6.3\texchange\tfestival\tall\t糯米\t白紙換年糕。\t糕！\n\t26005×3\t1\t1×500\n";
    Player player({.has = {{PAPER, 3}, {ITEM_GOLD_ENTRY, 999'999'800}}, .level = 20, .prepare = withActivities(FILE)});
    openActivity(player, "年糕攤").taps("兌換").waits(2);
    EXPECT_EQ(player.owns(PAPER), 0) << player.reads();
    EXPECT_THAT(mails(player), ElementsAre(testing::HasSubstr(" 1x301")));
}

/// A player who returns after a month has a special activity for two weeks, in which he can link an old character.
TEST(Festival, GivesPrizesToReturningPlayers)
{
    Player player({.has = {{REUNION_COIN, 0}, {INVITATION, 0}}, .level = 3});
    EXPECT_FALSE(player.sees("老友重逢")) << player.reads();
    player.server->refuseConnections(true);
    player.server->cut();
    player.waits(1);
    skipDays(player, 31);
    player.server->refuseConnections(false);
    player.restartsGame().signsIn();
    player.taps("老友重逢").waits(2);

    player.taps("綁定").waits(1);
    EXPECT_TRUE(player.sees("先選一個老角色")) << player.reads();
    player.taps("選老角色").waits(2).taps("晴城舊區").waits(2).taps("綁定").waits(2);
    EXPECT_GT(player.owns(INVITATION), 2);
    EXPECT_EQ(player.owns(REUNION_COIN), 50);
    player.taps("獲得").waits(1);
    EXPECT_TRUE(player.sees("已綁定"));

    player.taps("飯還熱著").waits(1).taps("領取").waits(2);
    EXPECT_EQ(player.owns(REUNION_COIN), 60);
    player.taps("獲得").waits(1).taps("重逢兌換").waits(1);
    tapFirst(player, "兌換").waits(2);
    EXPECT_EQ(player.owns(REUNION_COIN), 20);
    player.taps("獲得").waits(1);

    // The last prizes come by mail once the tasks are over: their coins can still be exchanged for a week.
    app.scene->openView(HOME_VIEW);
    skipDays(player, 15);
    player.restartsGame().signsIn().taps("老友重逢").waits(1);
    EXPECT_FALSE(player.sees("等級好禮")) << player.reads();
    player.taps("重逢兌換").waits(1);
    tapFirst(player, "兌換").waits(2);
    EXPECT_LT(player.owns(REUNION_COIN), 20);
    player.taps("獲得").waits(1);
    app.scene->openView(HOME_VIEW);
    skipDays(player, 7);
    player.waits(12);
    EXPECT_FALSE(player.sees("老友重逢")) << player.reads();
}
