#include "server/arena.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/screens/battle.h"
#include "app/manager/screens/home.h"
#include "app/manager/screens/ladder.h"
#include "app/models/RoleModel.h"
#include "app/models/arena/ArenaModel.h"
#include "app/models/home/Door.h"
#include "app/rules/DailyPurchase.h"
#include "app/rules/arena.h"
#include "app/rules/ladder.h"
#include "app/rules/protocol.h"
#include "message/arena.pb.h"
#include "player.h"
#include "save/save.pb.h"
#include "server/calendar.h"
#include "server/lineup.h"
#include <gmock/gmock.h>

/// Wins against anybody who stands where newcomers do.
static Player::Options champion(int64_t diamonds = 0)
{
    return {.has = {{ITEM_DIAMOND_ENTRY, diamonds}}, .level = 40, .prepare = [](server::Player& role) {
                auto& units = *server::lineupOf(role, LINEUP_TYPE_MAIN).mutable_units();
                units.Clear();
                for (int64_t entry : {1031, 2071, 3061, 3011, 2091, 4011}) {
                    auto& hero = role.hero(entry) ? *role.changeHero(entry) : role.addHero(entry);
                    hero.set_level(40);
                    hero.set_grade(4);
                    units.Add(entry);
                }
                *role.changeInfo().mutable_units() = units;
            }};
}

static Player& enters(Player& player)
{
    jumpTo("jumpToArena");
    return player.waits(2);
}

/// Whoever wins takes the other's place; the fight is seen, and the arena comes back with what it has changed.
TEST(Arena, AWinLeadsUpwards)
{
    Player player(champion());
    enters(player);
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

/// What the operators double is paid twice, as the sweep promises.
TEST(Arena, DoubledPointsArePaid)
{
    constexpr const char* PLAN =
        "1\t積分加倍\t1.1-12.4\tdouble\town\tall\t長牙\t積分加倍。\t打吧。\n\tARENAPOINTS\t×2\n";
    auto options = champion();
    options.prepare = [prepare = options.prepare, PLAN](server::Player& role) {
        prepare(role);
        EXPECT_TRUE(server::loadActivities(role.server, PLAN).empty());
    };
    Player player(options);
    enters(player).taps("挑戰").waits(3).tapsPicture("fight_btn_text_pass.png").waits(3).taps("繼續").waits(3);
    EXPECT_EQ(app.arenaModel->getScore(), 4);
}

/// Whoever taps again while the answer is on its way has challenged once.
TEST(Arena, TwoTapsAreOneChallenge)
{
    Player player({.level = 40, .prepare = [](server::Player& role) { // he loses, so nobody moves
                       auto& units = *server::lineupOf(role, LINEUP_TYPE_MAIN).mutable_units();
                       units.Clear();
                       units.Add(role.addHero(2071).entry());
                   }});
    enters(player);
    player.server->delay(2);
    player.taps("挑戰").taps("挑戰").waits(6);
    EXPECT_EQ(player.role().state.get<msg::ArenaEnterRes>().player_stats().rest_fight_times(), 4);
}

/// Nor does he pay for others twice, however slow the line is.
TEST(Arena, TwoTapsBringOthersOnce)
{
    Player player(champion(1000));
    enters(player);
    player.server->delay(3);
    player.taps("換一批").waits(1.5).taps("換一批").waits(8);
    EXPECT_EQ(player.role().state.get<msg::ArenaEnterRes>().player_stats().refresh_times(), 1);
}

/// Of somebody at that rank or behind it, who gets his own.
static void takesPlace(Player& player, int64_t rank)
{
    player.changes([&](server::Player& role) {
        auto place = [](server::Player& who) { return who.state.change<msg::ArenaEnterRes>().mutable_player(); };
        while (!server::idAtRank(role.server, rank))
            rank++;
        auto other = role.server.player(server::idAtRank(role.server, rank));
        server::setIdAtRank(role.server, rank, role.info().id());
        server::setIdAtRank(role.server, place(role)->rank(), other->info().id());
        place(*other)->set_rank(place(role)->rank());
        place(role)->set_rank(rank);
    });
}

/// Also where few stand, so that there is nobody in some of the parts of the ranking from which they are taken.
TEST(Arena, EverybodyFindsFourAheadOfHimAndOneBehind)
{
    Player player(champion(10000));
    enters(player);
    auto& arena = player.role().state.change<msg::ArenaEnterRes>();
    for (int64_t rank : {60, 120, 135, 150, 200, 300, 700, 3000}) {
        takesPlace(player, rank);
        player.taps("換一批").waits(2);
        int64_t own = arena.player().rank();
        auto isAhead = [own](auto& one) { return ARENA_TOP < one.rank() && one.rank() < own; };
        EXPECT_EQ(std::ranges::count_if(arena.fight_players(), isAhead), 4) << own;
        EXPECT_EQ(arena.fight_players_size(), 5) << own;
    }
}

/// Nobody keeps his place for good.
TEST(Arena, OthersTryThePlayerWhileHeIsAway)
{
    Player player(champion());
    enters(player);
    takesPlace(player, 40); // where there are no gaps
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

    // Those whom he was offered when he stood higher don't wait for him.
    ASSERT_TRUE(std::ranges::none_of(arena.fight_players(), isBehind));
    enters(player.restartsGame().signsIn());
    EXPECT_TRUE(std::ranges::any_of(arena.fight_players(), isBehind));
}

/// The fight stands until the arena has answered, and nobody is left in it.
TEST(Arena, WhenItDoesNotAnswerAFightLeadsToTheTown)
{
    for (bool refuses : {true, false}) {
        Player player(champion());
        enters(player).taps("挑戰").waits(3).tapsPicture("fight_btn_text_pass.png").waits(3);
        refuses ? player.server->refuseNext(proto::NOT_YET) : player.server->delay(1000);
        player.taps("繼續").waits(refuses ? 1 : 12);
        EXPECT_EQ(app.scene->getTopViewName(), HOME_VIEW.name);
    }
}

TEST(Arena, MoreChallengesCostMoreAndMore)
{
    Player player(champion(30));
    enters(player);
    for (auto [bought, more, cost] : {std::array{1, 3, 10 + 20 + 20}, {13, 2, 120 + 150}, {1013, 1, 0}, {4, 0, 0}})
        EXPECT_EQ(ARENA_FIGHTS.cost(bought, more), cost) << bought;
    app.arenaModel->requestBuyNum(2);
    player.waits(1);
    EXPECT_EQ(app.arenaModel->getRestFightTimes(), 7);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 10);
    app.arenaModel->requestBuyNum(1); // twenty by now
    app.arenaModel->requestBuyNum(-3);
    player.waits(1);
    EXPECT_EQ(app.arenaModel->getRestFightTimes(), 7);
}

TEST(Arena, ChallengesThatAreLeftLightItsDot)
{
    Player player(champion());
    EXPECT_EQ(app.roleModel->getRedPointState(FUNCTION_ARENA), 1);
    player
        .changes([](server::Player& role) {
            role.state.change<msg::ArenaEnterRes>().mutable_player_stats()->set_rest_fight_times(0);
        })
        .waits(1);
    EXPECT_EQ(app.roleModel->getRedPointState(FUNCTION_ARENA), 0);
}

/// The server knows who stands where, whatever it is told.
TEST(Arena, OnlyThoseOfferedCanBeFought)
{
    Player player(champion());
    enters(player);
    auto standing = [&] { return player.role().state.change<msg::ArenaEnterRes>(); };
    auto rank = standing().player().rank();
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
        EXPECT_EQ(standing().player().rank(), rank);
        EXPECT_EQ(standing().player_stats().rest_fight_times(), 5);
    }
    app.arenaModel->requestWorship(best.ruid());
    player.waits(1);
    EXPECT_EQ(player.role().state.get<save::Worships>().ranks_size(), 1);
}

/// Places change while he looks at them; then he sees who stands there now, and can go on.
TEST(Arena, WhoeverHasMovedIsReplaced)
{
    Player player(champion());
    enters(player);
    player.changes([](server::Player& role) {
        auto& offered = role.state.get<msg::ArenaEnterRes>().fight_players();
        int64_t best = 1; // the best have moved to where he is offered somebody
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

/// Whatever comes of the next challenge.
TEST(Arena, WhoWasHonouredStaysSo)
{
    Player player(champion());
    enters(player);
    auto toHonour = [&] { // those he still can
        std::string words = player.reads();
        int count = 0;
        for (size_t at = 0; (at = words.find("膜拜", at)) != words.npos; at++)
            count++;
        return count;
    };
    int before = toHonour();
    auto best = server::guidOf(server::idAtRank(*player.server, 1), 0);
    app.arenaModel->requestWorship(best);
    player.waits(1);
    EXPECT_EQ(toHonour(), before - 1);
    player.server->refuseNext(proto::NOT_YET);
    app.arenaModel->requestChallenge(player.role().state.get<msg::ArenaEnterRes>().fight_players(0));
    player.waits(3);
    EXPECT_EQ(toHonour(), before - 1);
}

/// Each award is shown and marked, however fast they are claimed.
TEST(Arena, RankAwardsCanBeClaimedOneRightAfterTheOther)
{
    Player player(champion());
    enters(player);
    player.changes(
        [](server::Player& role) { role.state.change<msg::ArenaEnterRes>().mutable_player()->set_snapshot_rank(1); });
    player.waits(1).taps("獎勵").waits(1);
    std::vector<int64_t> claimed;
    vz::Owner ear;
    ear.listen(app.events, ARENA_AWARD_PANEL_AWARD_GET_SUCCES_EVENT,
               [&](const RankAwardClaimed& award) { claimed.push_back(award.data.index); });
    for (int64_t award : {1, 2})
        app.arenaModel->requestGainAward({.index = award});
    player.waits(1);
    EXPECT_THAT(claimed, testing::ElementsAre(1, 2));
}

TEST(Arena, TellsHowLongAgoItWas)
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
        EXPECT_EQ(ArenaModel::getReportTimeTxt(seconds), words);
}

/// From Monday's first fight to Saturday's last.
TEST(Ladder, KnowsItsHours)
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

/// Once a week everybody is paid by letter, for his place and for his last day, and begins anew.
TEST(Ladder, PaysWhenTheSeasonEnds)
{
    constexpr int64_t SEASON = 22, YESTERDAY = 32;
    Player player({.level = 40});
    player.changes([](server::Player& role) {
        role.state.change<save::Ladder>().set_points(900);
        role.state.change<save::Ladder>().set_wins_today(1);
    });
    auto letters = [&](int64_t entry) {
        auto& unread = player.role().state.get<save::Letters>().unread();
        return std::ranges::count(unread, entry, &msg::ClientMail::entry);
    };
    for (int day = 0; day < 7; day++) {
        player.server->setTime(player.server->now() + vz::DAY);
        player.waits(1);
    }
    auto& own = player.role().state.change<save::Ladder>();
    EXPECT_EQ(letters(SEASON), 1);
    EXPECT_EQ(letters(YESTERDAY), 1);
    EXPECT_EQ(own.last_points(), 900);
    EXPECT_LT(own.points(), 900);
}

/// Its dot tells that there is somebody to fight, or a box to open.
TEST(Ladder, CallsWhenSomethingCanBeWon)
{
    Player player({.level = 40});
    int64_t monday = vz::startOfDay(player.server->now() + 8 * vz::DAY);
    while (vz::localDate(monday).week != 1)
        monday -= vz::DAY;
    auto callsAt = [&](int64_t hour, int64_t wins) {
        player.server->setTime(monday + hour * vz::HOUR);
        player.waits(1).changes([&](server::Player& role) { role.state.change<save::Ladder>().set_wins_today(wins); });
        return app.roleModel->getRedPointState(FUNCTION_LADDER_PVP) > 0;
    };
    EXPECT_FALSE(callsAt(10, 0));
    EXPECT_TRUE(callsAt(13, 0));
    EXPECT_FALSE(callsAt(16, 0));
    EXPECT_TRUE(callsAt(17, 1));
}

/// Points alone don't lead into it.
TEST(Ladder, TheHighestGradeIsForTheBest)
{
    constexpr int64_t ENOUGH = 4000;
    Player player({.level = 40});
    player.changes([](server::Player& role) { role.state.change<save::Ladder>().set_points(ENOUGH); });
    EXPECT_TRUE(player.opens(LADDER_PVP_VIEW).waits(1).sees("晨階")) << player.reads();
    for (auto& bot : player.server->bots.all())
        bot->state.change<save::Ladder>().set_points(ENOUGH + 1);
    player.goesBack().waits(1).opens(LADDER_PVP_VIEW).waits(1);
    EXPECT_TRUE(player.sees("星階")) << player.reads();
}
