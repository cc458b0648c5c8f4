#include "server/arena.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/events/arena.h"
#include "app/manager/screens/battle.h"
#include "app/manager/screens/home.h"
#include "app/manager/screens/ladder.h"
#include "app/manager/screens/store.h"
#include "app/models/RoleModel.h"
#include "app/models/arena/ArenaModel.h"
#include "app/models/home/Door.h"
#include "app/rules/DailyPurchase.h"
#include "app/rules/arena.h"
#include "app/rules/ladder.h"
#include "app/rules/protocol.h"
#include "app/views/common/ReportPanel.h"
#include "arena_ranks.h"
#include "befriend.h"
#include "letters.h"
#include "message/ladder.pb.h"
#include "screen.h"
#include "server/Feature.h"
#include "server/calendar.h"
#include "server/lineup.h"
#include "team_fight.h"
#include <gmock/gmock.h>

/// A player who beats all opponents of beginners.
static Player::Options strongPlayer(int64_t diamonds = 0)
{
    return {.has = {{ITEM_DIAMOND_ENTRY, diamonds}}, .level = 40, .prepare = [](server::Player& role) {
                fillEvenLineup(role, 40, 4);
            }};
}

static Player& openArena(Player& player)
{
    jumpTo("jumpToArena");
    return player.waits(2);
}

/// The winner takes the opponent's rank. After the fight the arena opens again with the new values.
TEST(Arena, WinnerTakesTheOpponentsRank)
{
    Player player(strongPlayer());
    openArena(player);
    auto before = app.arenaModel->getPalyerInfo().rank();
    player.taps("挑戰").waits(3);
    ASSERT_EQ(app.scene->getTopViewName(), BATTLE_VIEW.name);
    player.tapsPicture("fight_btn_text_pass.png").waits(3).taps("繼續").waits(3);
    ASSERT_EQ(app.scene->getTopViewName(), ARENA_VIEW.name);
    EXPECT_LT(app.arenaModel->getPalyerInfo().rank(), before);
    EXPECT_EQ(app.arenaModel->getRestFightTimes(), 4);
    EXPECT_EQ(app.arenaModel->getScore(), 2);
    EXPECT_EQ(player.owns(ITEM_JJC_TOKEN_ENTRY), 20);

    player.taps("積分").taps("全部領取").waits(2);
    EXPECT_GT(player.owns(ITEM_JJC_TOKEN_ENTRY), 20);
    EXPECT_FALSE(app.arenaModel->scoreAwardStats());
    player.goesBack().goesBack().waits(1).goesBack().waits(1);
    EXPECT_EQ(app.scene->getTopViewName(), HOME_VIEW.name);
    EXPECT_FALSE(app.arenaModel);
}

/// The third fight costs more than the first two. On a slow connection the player opens the dialog for it before the
/// first two are paid, and confirms the old price.
TEST(Arena, SellsFightsForTheShownPrice)
{
    Player player(strongPlayer(1000));
    openArena(player).changes([](server::Player& role) { role.changeInfo().set_vip(5); }).waits(1);
    player.server->delay(3);
    auto choose = [&player] {
        app.events.dispatch(ARENA_ENSURE_BUY_CHALLENGE_NUM_DIALOG_OPEN_EVENT, "");
        player.waits(.5);
    };
    choose();
    player.tapsPicture("ui/row_step_plus").taps("確定").waits(.5);
    choose();
    player.taps("確定").waits(.5);
    choose();
    player.waits(3).taps("確定").waits(4);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 1000 - 10 - 10) << "the dialog showed 10 for the third one, too";
    player.taps("確定").waits(4); // it shows the new price now
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 1000 - 10 - 10 - 20);
}

/// An activity that doubles arena points must double them for fights, as it does for sweeps.
TEST(Arena, PaysDoubledPoints)
{
    constexpr const char* PLAN =
        "1\t積分加倍\t1.1-12.4\tdouble\town\tall\t長牙\t積分加倍。\t打吧。\n\tARENAPOINTS\t×2\n";
    auto options = strongPlayer();
    options.prepare = [prepare = options.prepare, PLAN](server::Player& role) {
        prepare(role);
        EXPECT_TRUE(server::loadActivities(role.server, PLAN).empty());
    };
    Player player(options);
    openArena(player).taps("挑戰").waits(3).tapsPicture("fight_btn_text_pass.png").waits(3).taps("繼續").waits(3);
    EXPECT_EQ(app.arenaModel->getScore(), 4);
}

/// Two taps before the reply arrives are one challenge.
TEST(Arena, CountsTwoTapsAsOneChallenge)
{
    Player player({.level = 40, .prepare = [](server::Player& role) { // weak, so he loses and the ranks stay
                       auto& units = *server::lineupOf(role, LINEUP_TYPE_MAIN).mutable_units();
                       units.Clear();
                       units.Add(role.addHero(2071).entry());
                   }});
    openArena(player);
    player.server->delay(2);
    player.taps("挑戰").taps("挑戰").waits(6);
    EXPECT_EQ(player.role().state.get<msg::ArenaEnterRes>().player_stats().rest_fight_times(), 4);
}

/// On a slow connection, the player taps the arena twice and has gone on to its store when the second reply is due.
TEST(Arena, OpensOnceAfterTwoTaps)
{
    Player player(strongPlayer());
    player.server->delay(2);
    jumpTo("jumpToArena");
    player.waits(1.5);
    jumpTo("jumpToArena");
    player.waits(1).opens(STORE_VIEW, STORE_SOUL_ENTRY).waits(3);
    EXPECT_EQ(app.scene->getTopViewName(), STORE_VIEW.name);
}

/// On a slow line the player waits for all that the screen needs at once.
TEST(Arena, TakesTapsAsSoonAsItOpens)
{
    Player player(strongPlayer());
    player.server->delay(2);
    openArena(player).waits(.5);
    EXPECT_EQ(app.scene->getTopViewName(), ARENA_VIEW.name);
    EXPECT_TRUE(vz::Stage::get().takesTouches);
}

/// Two taps on a slow connection pay only once for other opponents.
TEST(Arena, ChargesTwoTapsForNewOpponentsOnce)
{
    Player player(strongPlayer(1000));
    openArena(player);
    player.server->delay(3);
    player.taps("換一批").waits(1.5).taps("換一批").waits(8);
    EXPECT_EQ(player.role().state.get<msg::ArenaEnterRes>().player_stats().refresh_times(), 1);
}

/// The defending team was set on another device.
TEST(Arena, ShowsARedDotWhileItsTeamHasRoom)
{
    auto options = strongPlayer();
    options.prepare = [prepare = options.prepare](server::Player& role) {
        prepare(role);
        server::lineupOf(role, LINEUP_TYPE_ARENA).set_units(0, 1031);
    };
    Player player(options);
    openArena(player);
    auto& button = *screen::topmost(screen::shows("防守隊伍"))->parent()->parent();
    EXPECT_TRUE(screen::topmost(button, screen::showsPicture("ui/dot")));
}

/// Swaps ranks with the player at this rank, or the next one behind it.
static void moveToRank(Player& player, int64_t rank)
{
    player.changes([&](server::Player& role) {
        while (!server::idAtRank(role.server, rank))
            rank++;
        swapRanks(role, rank);
    });
}

/// The list is also complete where many ranks are empty.
TEST(Arena, OffersFourOpponentsAheadAndOneBehind)
{
    Player player(strongPlayer(10000));
    openArena(player);
    auto& arena = player.role().state.change<msg::ArenaEnterRes>();
    for (int64_t rank : {60, 120, 135, 150, 200, 300, 700, 3000}) {
        moveToRank(player, rank);
        player.taps("換一批").waits(2);
        int64_t own = arena.player().rank();
        auto isAhead = [own](auto& one) { return ARENA_TOP < one.rank() && one.rank() < own; };
        EXPECT_EQ(std::ranges::count_if(arena.fight_players(), isAhead), 4) << own;
        EXPECT_EQ(arena.fight_players_size(), 5) << own;
    }
}

/// Bots attack the player while he is away.
TEST(Arena, BotsAttackThePlayerWhileHeIsAway)
{
    Player player(strongPlayer());
    openArena(player);
    moveToRank(player, 40); // where all ranks are taken
    player.taps("換一批").waits(1);
    auto& arena = player.role().state.change<msg::ArenaEnterRes>();
    auto isBehind = [&](auto& one) { return one.rank() > arena.player().rank(); };
    ASSERT_TRUE(std::ranges::any_of(arena.fight_players(), isBehind));
    auto reports = [&] { return player.role().state.get<msg::ArenaReportRes>().reports_size(); };
    ASSERT_EQ(reports(), 0);
    for (int day = 0; day < 10; day++) {
        player.server->setTime(player.server->now() + vz::DAY);
        player.waits(1);
    }
    EXPECT_GT(reports(), 0);
    EXPECT_GT(arena.player_stats().rank_down(), 0);

    // Opponents who were chosen at his old rank are replaced.
    ASSERT_TRUE(std::ranges::none_of(arena.fight_players(), isBehind));
    openArena(player.restartsGame().signsIn());
    EXPECT_TRUE(std::ranges::any_of(arena.fight_players(), isBehind));
}

/// If the arena can't be loaded after a fight, the player returns to the home screen.
TEST(Arena, ReturnsToTheHomeScreenWhenItCannotBeLoaded)
{
    for (bool refuses : {true, false}) {
        Player player(strongPlayer());
        openArena(player).taps("挑戰").waits(3).tapsPicture("fight_btn_text_pass.png").waits(3);
        refuses ? player.server->refuseNext(proto::NOT_YET) : player.server->delay(1000);
        player.taps("繼續").waits(refuses ? 1 : 12);
        EXPECT_EQ(app.scene->getTopViewName(), HOME_VIEW.name);
    }
}

TEST(Arena, RaisesThePriceOfFurtherChallenges)
{
    Player player(strongPlayer(30));
    openArena(player);
    constexpr int TOO_MANY = 1013; // has no price, because nobody can buy so many
    for (auto [bought, more, cost] : {std::array{1, 3, 10 + 20 + 20}, {13, 2, 120 + 150}, {TOO_MANY, 1, 0}, {4, 0, 0}})
        EXPECT_EQ(ARENA_FIGHTS.cost(bought, more), cost) << bought;
    app.arenaModel->requestBuyNum(2);
    player.waits(1);
    EXPECT_EQ(app.arenaModel->getRestFightTimes(), 7);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 10);
    for (int64_t more : {1, -3}) { // one costs 20 by now, which the player doesn't have
        app.arenaModel->requestBuyNum(more);
        player.waits(1);
    }
    EXPECT_EQ(app.arenaModel->getRestFightTimes(), 7);
}

TEST(Arena, SellsChallengesOnlyForTheShownPrice)
{
    Player player(strongPlayer(1000));
    player.changes([](server::Player& role) { role.changeInfo().set_vip(15); });
    openArena(player).server->delay(3);
    for (const char* more : {"ui/row_step_minus", "ui/row_step_plus"}) {
        app.arenaModel->addChallengeNumBtnCall();
        player.waits(4).tapsPicture(more).taps("確定").waits(4);
    }
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 1000 - 10 - (10 + 20)) << "first one, then two more";
}

/// The dot also shows prizes for points.
TEST(Arena, ShowsARedDotWhileChallengesAreLeft)
{
    Player player(strongPlayer());
    auto expectDot = [&](bool isOn, int64_t challenges, int64_t score) {
        player.changes([=](server::Player& role) {
            auto& own = *role.state.change<msg::ArenaEnterRes>().mutable_player_stats();
            own.set_rest_fight_times(challenges);
            own.set_score(score);
        });
        EXPECT_EQ(app.roleModel->getRedPointState(FUNCTION_ARENA), isOn) << challenges << " " << score;
    };
    openArena(player);
    expectDot(true, 1, 0);
    expectDot(false, 0, 1);
    expectDot(true, 0, 10);
    app.arenaModel->requestAllScorePrizes();
    player.waits(1);
    expectDot(false, 0, 10);
}

TEST(Arena, MailsUnclaimedPrizesForPointsOnceAtMidnight)
{
    Player player(strongPlayer());
    player.changes(
        [](server::Player& role) { role.state.change<msg::ArenaEnterRes>().mutable_player_stats()->set_score(4); });
    for (int day = 0; day < 2; day++)
        player.changes([](server::Player& role) { server::notifyFeatures(server::Moment::NewDay, role); });
    EXPECT_EQ(countMails(player, UNCLAIMED_PRIZES_MAIL), 1);
}

/// The server checks ranks and opponents in the request.
TEST(Arena, RefusesOpponentsThatWerentOffered)
{
    Player player(strongPlayer());
    openArena(player);
    auto arena = [&] { return player.role().state.change<msg::ArenaEnterRes>(); };
    auto rank = arena().player().rank();
    msg::ArenaOpponent best;
    best.set_rank(1);
    best.set_ruid(server::guidOf(server::idAtRank(*player.server, 1), 0));
    for (auto wrong : {best, [&] {
                           auto stranger = best;
                           stranger.set_rank(rank - 1);
                           return stranger;
                       }()}) {
        app.arenaModel->requestChallenge(wrong);
        player.waits(1);
        EXPECT_EQ(arena().player().rank(), rank);
        EXPECT_EQ(arena().player_stats().rest_fight_times(), 5);
    }
    app.arenaModel->requestWorship(best.ruid());
    player.waits(1);
    EXPECT_EQ(player.role().state.get<save::Worships>().ranks_size(), 1);
    app.arenaModel->requestWorship(arena().player().ruid());
    player.waits(.5);
    EXPECT_TRUE(player.sees("剛剛有變動")) << "somebody who isn't among the first any more";
    // From here the player may challenge the first ranks, so he can't worship them any more.
    player.role().state.change<msg::ArenaEnterRes>().mutable_player()->set_rank(20);
    app.arenaModel->requestWorship(server::guidOf(server::idAtRank(*player.server, 2), 0));
    player.waits(1);
    EXPECT_EQ(player.role().state.get<save::Worships>().ranks_size(), 1);
}

/// No screen leads there before the arena is unlocked, but a changed client could ask.
TEST(Arena, GivesNoRankBeforeItIsUnlocked)
{
    Player player({.level = 1});
    ArenaModel::enter();
    player.waits(1);
    EXPECT_EQ(player.role().state.get<msg::ArenaEnterRes>().player().rank(), 0);
}

/// Ranks change while the list is open. Then the player sees the new opponents and can challenge them.
TEST(Arena, ReplacesOpponentsWhoseRankHasChanged)
{
    Player player(strongPlayer());
    openArena(player);
    player.changes([](server::Player& role) {
        auto& offered = role.state.get<msg::ArenaEnterRes>().fight_players();
        int64_t best = 1; // swaps the top players with the offered ones
        for (auto& one : offered) {
            int64_t other = server::idAtRank(role.server, one.rank()), first = server::idAtRank(role.server, best);
            auto place = [&](int64_t id) {
                return role.server.player(id)->state.change<msg::ArenaEnterRes>().mutable_player();
            };
            place(other)->set_rank(best);
            place(first)->set_rank(one.rank());
            server::setIdAtRank(role.server, one.rank(), first);
            server::setIdAtRank(role.server, best++, other);
        }
    });
    player.taps("挑戰").waits(.5);
    EXPECT_TRUE(player.sees("名次剛剛變了"));
    EXPECT_EQ(app.arenaModel->getRestFightTimes(), 5);
    player.waits(3).taps("挑戰").waits(3);
    EXPECT_EQ(app.scene->getTopViewName(), BATTLE_VIEW.name);
}

/// The mark stays when the next challenge is refused, and when older opponents are sent again after a lost connection.
TEST(Arena, KeepsWorshippedPlayersMarked)
{
    Player player(strongPlayer());
    openArena(player).taps("換一批").waits(1);
    auto worshippable = [&] { // players who can still be worshipped
        std::string words = player.reads();
        int count = 0;
        for (size_t at = 0; (at = words.find("膜拜", at)) != words.npos; at++)
            count++;
        return count;
    };
    int before = worshippable();
    auto best = server::guidOf(server::idAtRank(*player.server, 1), 0);
    app.arenaModel->requestWorship(best);
    player.waits(1);
    EXPECT_EQ(worshippable(), before - 1);
    player.server->refuseNext(proto::NOT_YET);
    app.arenaModel->requestChallenge(player.role().state.get<msg::ArenaEnterRes>().fight_players(0));
    player.waits(3);
    EXPECT_EQ(worshippable(), before - 1);
    player.server->cut();
    player.waits(15);
    EXPECT_EQ(worshippable(), before - 1);
}

/// Each prize is shown and marked, even if they are claimed in quick succession.
TEST(Arena, AllowsClaimingSeveralPrizesAtOnce)
{
    Player player(strongPlayer());
    openArena(player);
    player.changes(
        [](server::Player& role) { role.state.change<msg::ArenaEnterRes>().mutable_player()->set_snapshot_rank(1); });
    player.waits(1).taps("獎勵").waits(1);
    std::vector<int64_t> claimed;
    vz::Owner listener;
    listener.listen(app.events, ARENA_AWARD_PANEL_AWARD_GET_SUCCES_EVENT,
                    [&](const RankPrizeClaimed& prize) { claimed.push_back(prize.data.index); });
    for (int64_t prize : {1, 2})
        app.arenaModel->requestGainAward({.index = prize});
    player.waits(1);
    EXPECT_THAT(claimed, testing::ElementsAre(1, 2));
}

TEST(Arena, NamesAFriendWhoHasReachedAPrize)
{
    std::string name;
    Player player({.level = 40, .prepare = [&](server::Player& role) {
                       auto bot = role.server.bots.all().front();
                       befriend(role, *bot);
                       bot->state.change<msg::ArenaEnterRes>().mutable_player()->set_snapshot_rank(1);
                       name = bot->info().nickname();
                   }});
    openArena(player).taps("獎勵").waits(1);
    EXPECT_TRUE(player.sees(name));
}

/// Others couldn't watch a fight whose recording has been deleted.
TEST(Arena, SharesOnlyRecordedFights)
{
    Player player(strongPlayer());
    openArena(player);
    player.role().state.change<msg::ArenaReportRes>().add_reports()->set_report_id("999999"); // is deleted by now
    player.taps("戰況").waits(1).tapsPicture("ui/func_chat").waits(.5);
    EXPECT_TRUE(player.sees("沒有錄下來")) << player.reads();
}

TEST(Arena, FormatsTheAgeOfReports)
{
    Player player;
    struct Case
    {
        int64_t seconds;
        const char* words;
    };
    for (auto [seconds, words] : {Case{-5, "剛剛"},
                                  {59, "剛剛"},
                                  {60, "1分鐘前"},
                                  {3599, "59分鐘前"},
                                  {3600, "1小時前"},
                                  {86399, "23小時前"},
                                  {86400, "1天前"}})
        EXPECT_EQ(getReportTimeTxt(seconds), words);
}

/// A season lasts from Monday's first fight to Saturday's last.
TEST(Ladder, ComputesItsOpeningHours)
{
    const std::vector<ladder::Window> windows{{12 * vz::HOUR, 14 * vz::HOUR}, {20 * vz::HOUR, 22 * vz::HOUR}};
    struct Case
    {
        int weekday;
        int64_t second;
        bool isOver, isOpen;
        int64_t left;
    };
    for (auto& [weekday, second, isOver, isOpen, left] :
         {Case{1, 13 * vz::HOUR, false, true, 5 * vz::DAY + 9 * vz::HOUR},
          {1, 12 * vz::HOUR, false, false, 5 * vz::DAY + 10 * vz::HOUR},
          {6, 21 * vz::HOUR, false, true, vz::HOUR},
          {6, 23 * vz::HOUR, true, false, vz::DAY + 13 * vz::HOUR},
          {7, 13 * vz::HOUR, true, false, 23 * vz::HOUR}}) {
        auto season = ladder::seasonAt(windows, weekday, second);
        EXPECT_EQ(season.isOver, isOver) << weekday;
        EXPECT_EQ(season.isOpen, isOpen) << weekday;
        EXPECT_EQ(season.left, left) << weekday;
    }
    EXPECT_EQ(ladder::seasonAt(windows, 2, 15 * vz::HOUR).next, 20 * vz::HOUR);
    EXPECT_EQ(ladder::seasonAt(windows, 2, 23 * vz::HOUR).next, 12 * vz::HOUR);
}

/// On a slow line, the player looks at another list and comes back before the first one has arrived.
TEST(Ladder, ShowsTheBattlesOfTheChosenList)
{
    Player player({.level = 40});
    player.role().state.change<msg::RealtimeProgressRes>().add_progs()->add_fighters()->set_name("小華");
    player.opens(LADDER_PVP_VIEW).waits(1).server->delay(2);
    player.taps("全部").taps("高手對決").taps("我的對戰").waits(6);
    EXPECT_TRUE(player.sees("小華")) << player.reads();
}

/// At the end of the season each player gets mails with the prizes for his rank and for the last day, and starts again
/// with fewer points.
TEST(Ladder, PaysPrizesAtTheEndOfTheSeason)
{
    Player player({.level = 40});
    player.changes([](server::Player& role) {
        role.state.change<save::Ladder>().set_points(900);
        role.state.change<save::Ladder>().set_wins_today(1);
    });
    auto passAWeek = [&] {
        for (int day = 0; day < 7; day++) {
            player.server->setTime(player.server->now() + vz::DAY);
            player.waits(1);
        }
    };
    passAWeek();
    auto& own = player.role().state.change<save::Ladder>();
    EXPECT_EQ(countMails(player, LADDER_SEASON_MAIL), 1);
    EXPECT_EQ(countMails(player, LADDER_DAY_MAIL), 1);
    EXPECT_EQ(own.last_points(), 900);
    EXPECT_LT(own.points(), 900);
    passAWeek();
    EXPECT_EQ(countMails(player, LADDER_SEASON_MAIL), 1) << "a season without a fight has no prize";
}

/// The player has won three times, and opened the first box.
TEST(Ladder, MailsTheDaysUnopenedBoxesOnceAtMidnight)
{
    Player player({.level = 40});
    player.changes([](server::Player& role) {
        role.state.change<save::Ladder>().set_wins_today(3);
        role.state.change<save::Ladder>().set_boxes(1);
    });
    for (int day = 0; day < 2; day++)
        player.changes([](server::Player& role) { server::notifyFeatures(server::Moment::NewDay, role); });
    ASSERT_EQ(countMails(player, UNCLAIMED_PRIZES_MAIL), 1);
    auto& mails = player.role().state.get<save::Letters>().unread();
    auto& prizes = std::ranges::find(mails, UNCLAIMED_PRIZES_MAIL, &msg::ClientMail::entry)->prizes();
    EXPECT_EQ(std::ranges::count(prizes, ITEM_GOLD_ENTRY, &msg::ClientPrizeEntry::refer), 2);
}

/// The red dot shows that the ladder is open or a box can be claimed.
TEST(Ladder, ShowsARedDotWhenSomethingCanBeWon)
{
    Player player({.level = 40});
    int64_t monday = vz::startOfDay(player.server->now() + 8 * vz::DAY);
    while (vz::localDate(monday).week != 1)
        monday -= vz::DAY;
    auto hasRedDotAt = [&](int64_t hour, int64_t wins) {
        player.server->setTime(monday + hour * vz::HOUR);
        player.waits(1).changes([&](server::Player& role) { role.state.change<save::Ladder>().set_wins_today(wins); });
        return app.roleModel->getRedPointState(FUNCTION_LADDER_PVP) > 0;
    };
    EXPECT_FALSE(hasRedDotAt(10, 0));
    EXPECT_TRUE(hasRedDotAt(13, 0));
    EXPECT_FALSE(hasRedDotAt(16, 0));
    EXPECT_TRUE(hasRedDotAt(17, 1));
}

/// The points alone aren't enough for the highest grade: the player must also be among the first.
TEST(Ladder, ReservesTheHighestGradeForTheTopRanks)
{
    constexpr int64_t ENOUGH = 4000;
    Player player({.level = 40});
    player.changes([](server::Player& role) { role.state.change<save::Ladder>().set_points(ENOUGH); });
    EXPECT_TRUE(player.opens(LADDER_PVP_VIEW).waits(1).sees("晨階")) << "the highest one: " << player.reads();
    for (auto& bot : player.server->bots.all())
        bot->state.change<save::Ladder>().set_points(ENOUGH + 1);
    player.goesBack().waits(1).opens(LADDER_PVP_VIEW).waits(1);
    EXPECT_TRUE(player.sees("星階")) << player.reads();
}
