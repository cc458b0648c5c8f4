#include "app/manager/screens/pagoda.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/rankings.h"
#include "app/manager/screens/battle.h"
#include "app/manager/screens/rankings.h"
#include "app/manager/screens/store.h"
#include "app/models/home/Door.h"
#include "app/models/pagoda/ParadiseModel.h"
#include "app/rules/pagoda.h"
#include "app/rules/prize.h"
#include "app/rules/protocol.h"
#include "app/views/pagoda/older.h"
#include "message/pagoda.pb.h"
#include "player.h"
#include "save/pagoda.pb.h"
#include "screen.h"
#include "server/Feature.h"
#include "server/lineup.h"
#include "tap_twice.h"
#include "team_fight.h"
#include "vz/Clock.h"
#include "vz/Date.h"
#include "vz/Stage.h"
#include <gtest/gtest.h>

namespace {

using namespace paradise;

constexpr int64_t FLOORS = 13, BOX_COUNT = 3, BUFF_OFFERS = 3, ALL_STARS = 21; // of the first chapter

auto& tower(Player& player)
{
    return player.role().state.change<msg::PagodaEnterRes>();
}

/// A player who wins every fight of the first chapter.
Player::Options strongPlayer(std::vector<server::Price> has = {})
{
    return {.has = std::move(has), .level = 60, .prepare = [](server::Player& role) { fillEvenLineup(role, 100, 10); }};
}

Player& openTower(Player& player)
{
    Door::open(FUNCTION_PAGODA);
    return player.waits(3);
}

/// Calls the request's handler directly, which is faster than using the screens.
template<class Reply, class Request>
Reply call(Player& player, const Request& request)
{
    Reply reply;
    player.changes([&](server::Player& role) {
        EXPECT_EQ(server::handlerOf(request)->call(role, request, &reply), 0) << Request::descriptor()->name();
    });
    return reply;
}

void winFight(Player& player, int64_t stars)
{
    msg::PagodaFightReq fight;
    fight.set_diff(stars);
    call<msg::PagodaFightRes>(player, fight);
    call<msg::PagodaFightEndRes>(player, msg::PagodaFightEndReq());
}

void chooseFirstChapter(Player& player)
{
    msg::PagodaChooseChapterReq choice;
    choice.set_chapter_entry(1);
    call<msg::PagodaChooseChapterRes>(player, choice);
}

/// Climbs the first chapter to the top. Opens one box on each such floor and buys no buffs.
void climbFirstChapter(Player& player)
{
    chooseFirstChapter(player);
    for (int step = 0; step < FLOORS && tower(player).status() == INSIDE; step++) {
        auto kind = app.configUtils->getPagodaFloorInfo(tower(player).floor_entry())->catalog();
        if (isFight(kind)) {
            winFight(player, MAX_STARS);
            continue;
        }
        if (kind == BOX) {
            msg::PagodaBoxReq once;
            once.set_amount(1);
            EXPECT_EQ(call<msg::PagodaBoxRes>(player, once).prize_size(), 1);
        }
        call<msg::PagodaQuitEventRes>(player, msg::PagodaQuitEventReq());
    }
}

}

TEST(Paradise, CanBeClimbed)
{
    Player player(strongPlayer());
    openTower(player).taps("進 塔").waits(2);
    EXPECT_EQ(tower(player).rest_cnt(), 1);
    EXPECT_EQ(tower(player).floor_entry(), 1);
    int64_t coins = player.owns(ITEM_PAGODA_COIN_ENTRY);
    player.taps("挑戰").waits(2).taps("挑戰").waits(2);
    player.waitsFor([&] { return tower(player).floor_entry() == 2; }, 300).waits(4).taps("繼續").waits(3);
    EXPECT_EQ(app.scene->getTopViewName(), PARADISE_VIEW.name);
    EXPECT_GT(player.owns(ITEM_PAGODA_COIN_ENTRY), coins);
    EXPECT_GT(tower(player).arg().star_rest(), 0);

    // The next floors: a box, a fight, and buffs for stars.
    player.taps("開 箱").waits(2).taps("往上走").waits(3);
    EXPECT_EQ(tower(player).floor_entry(), 3) << player.reads();
    winFight(player, MAX_STARS);
    player.goesBack().waits(1);
    int64_t stars = tower(player).arg().star_rest();
    openTower(player).taps("選增益").waits(2).tapsPicture("ui/star_small_on").waits(1);
    ASSERT_EQ(tower(player).arg().buffs_size(), 1) << player.reads();
    EXPECT_LT(tower(player).arg().star_rest(), stars);
    player.taps("往上走").waits(3);
    EXPECT_EQ(tower(player).floor_entry(), 5);
}

/// Otherwise the fight on the screen could differ from the one that counts.
TEST(Paradise, StartsOnlyOneFightForTwoTaps)
{
    Player player(strongPlayer());
    openTower(player);
    app.paradiseModel->challengeCall(2); // refused outside of the tower
    player.waits(1);
    app.paradiseModel->challengeCall(2);
    player.server->cut(); // the reply is lost
    player.waits(15).taps("進 塔").waits(2);
    app.paradiseModel->challengeCall(1);
    app.paradiseModel->challengeCall(MAX_STARS);
    player.waits(2);
    EXPECT_EQ(app.scene->getTopViewName(), BATTLE_VIEW.name) << player.reads();
    EXPECT_EQ(player.role().state.get<msg::PagodaFightReq>().diff(), 1);
}

/// Leaving a fight loses it. Only a fight whose reply was lost can be started again, for some seconds.
TEST(Paradise, CountsAnAbandonedFightAsLost)
{
    Player player(strongPlayer());
    chooseFirstChapter(player);
    msg::PagodaFightReq fight;
    fight.set_diff(1);
    auto reply = call<msg::PagodaFightRes>(player, fight);
    call<msg::PagodaEnterRes>(player, msg::PagodaEnterReq());
    EXPECT_EQ(tower(player).status(), INSIDE);
    EXPECT_EQ(call<msg::PagodaFightRes>(player, fight).SerializeAsString(), reply.SerializeAsString());
    player.server->setTime(player.server->now() + 30); // too late to go on with the fight
    call<msg::PagodaEnterRes>(player, msg::PagodaEnterReq());
    EXPECT_EQ(tower(player).status(), DEFEATED);
}

/// The player is called away, and his phone closes the game: the heroes end the fight by themselves.
TEST(Paradise, GoesOnWithoutThePlayerWhenTheGameIsClosed)
{
    Player player(strongPlayer());
    openTower(player).taps("進 塔").waits(2).taps("挑戰").waits(2).taps("挑戰").waits(10);
    int64_t floor = tower(player).floor_entry();
    player.restartsGame().waits(30).signsIn().waits(1);
    openTower(player);
    EXPECT_EQ(tower(player).status(), INSIDE);
    EXPECT_GT(tower(player).floor_entry(), floor);
}

/// Who leaves a fight at once hasn't lost it. He then fights whom he chooses, but with no better luck, and only once.
TEST(Paradise, LetsThePlayerChooseAgainAfterLeavingAtOnce)
{
    Player player(strongPlayer());
    chooseFirstChapter(player);
    msg::PagodaFightReq hard, easy;
    hard.set_diff(MAX_STARS);
    easy.set_diff(1);
    auto first = call<msg::PagodaFightRes>(player, hard).fight_arg();
    call<msg::PagodaEnterRes>(player, msg::PagodaEnterReq());
    player.server->setTime(player.server->now() + 30);
    call<msg::PagodaEnterRes>(player, msg::PagodaEnterReq()); // from the town
    EXPECT_EQ(tower(player).status(), INSIDE);
    auto second = call<msg::PagodaFightRes>(player, easy).fight_arg();
    EXPECT_NE(second.defenders(0).SerializeAsString(), first.defenders(0).SerializeAsString());
    EXPECT_EQ(second.options(0).SerializeAsString(), first.options(0).SerializeAsString());
    EXPECT_EQ(player.role().state.get<msg::PagodaFightReq>().diff(), 1);
    call<msg::PagodaEnterRes>(player, msg::PagodaEnterReq()); // he leaves this one, too
    EXPECT_EQ(tower(player).status(), DEFEATED);
}

/// He taps on where he has left the fight. There the dialog about his defeat has the button that ends the climb.
TEST(Paradise, GoesOnForWhoTapsOnAfterLeavingAFight)
{
    Player player(strongPlayer());
    openTower(player).taps("進 塔").waits(2).taps("挑戰").waits(2).taps("挑戰").waits(10);
    player.goesBack().waits(1);
    auto leave = screen::topmost(screen::shows("離開"));
    auto at = leave->onScreen(leave->center());
    for (int tap = 0; tap < 6; tap++) {
        vz::Stage::get().tap(at);
        player.waits(.25);
    }
    EXPECT_EQ(tower(player).status(), DEFEATED);
    player.waits(1).taps("到此為止").waits(1);
    EXPECT_EQ(tower(player).status(), GIVEN_UP);
}

/// As when it is updated, which takes longer than clients try to come back.
TEST(Paradise, LosesNoFightWhenTheServerStops)
{
    Player player(strongPlayer());
    chooseFirstChapter(player);
    msg::PagodaFightReq fight;
    fight.set_diff(1);
    call<msg::PagodaFightRes>(player, fight);
    player.waits(2).restartsServer(300).waits(5);
    call<msg::PagodaEnterRes>(player, msg::PagodaEnterReq());
    EXPECT_EQ(tower(player).status(), INSIDE);
}

/// The server began while the machine's clock was ahead.
TEST(Paradise, KnowsInterruptedFightsAfterAWrongClock)
{
    Player player(strongPlayer());
    auto& clock = vz::Clock::get();
    clock.setDeviceTime(clock.deviceTime() + 5 * vz::DAY);
    player.restartsServer(2).waits(20);
    clock.setDeviceTime(clock.deviceTime() - 5 * vz::DAY);
    player.waits(130); // every minute the server notes that it runs, now with the right time
    chooseFirstChapter(player);
    msg::PagodaFightReq fight;
    fight.set_diff(1);
    call<msg::PagodaFightRes>(player, fight);
    player.waits(30);
    call<msg::PagodaEnterRes>(player, msg::PagodaEnterReq());
    EXPECT_EQ(tower(player).status(), DEFEATED);

    tower(player).set_status(INSIDE);
    call<msg::PagodaFightRes>(player, fight);
    player.waits(2).restartsServer(100).waits(20);
    call<msg::PagodaEnterRes>(player, msg::PagodaEnterReq());
    EXPECT_EQ(tower(player).status(), INSIDE);
}

TEST(Paradise, CannotBeLeftWhileAFightBegins)
{
    Player player(strongPlayer());
    openTower(player).taps("進 塔").waits(2).taps("挑戰").waits(2);
    player.server->delay(3);
    player.taps("挑戰").waits(.5).goesBack().waits(.5).goesBack().waits(5);
    EXPECT_EQ(app.scene->getTopViewName(), BATTLE_VIEW.name) << player.reads();
}

TEST(Paradise, CanBeEnteredWhileItLiesBeneathAnotherScreen)
{
    Player player(strongPlayer());
    openTower(player).opens(STORE_VIEW, 0).waits(1);
    Door::open(FUNCTION_PAGODA);
    player.waits(1);
    EXPECT_EQ(app.scene->getTopViewName(), PARADISE_VIEW.name);
}

TEST(Paradise, ShowsTheServersStateAfterReconnecting)
{
    Player player(strongPlayer());
    openTower(player).taps("進 塔").waits(2);
    player.server->delay(5);
    player.taps("挑戰").waits(1);
    player.server->cut(); // the reply is lost
    player.server->delay(0);
    player.waits(15);
    EXPECT_TRUE(player.sees("第1層")) << player.reads();
}

/// Reconnecting reloads the screen below the dialog.
TEST(Paradise, SellsAttemptsAfterReconnecting)
{
    Player player(strongPlayer({{ITEM_DIAMOND_ENTRY, 5000}}));
    openTower(player).tapsPicture("ui/plus").waits(1);
    player.server->cut();
    player.waits(15).taps("確定").waits(2);
    EXPECT_EQ(tower(player).buy_times_cnt(), 1) << player.reads();
}

TEST(Paradise, IgnoresTapsDuringTheAnimation)
{
    Player player(strongPlayer());
    openTower(player);
    chooseFirstChapter(player);
    winFight(player, 1);
    player.goesBack().waits(1);
    openTower(player).taps("開 箱").waits(2).tapsPicture("ui/close");
    vz::Stage::get().tap({1000, 36}); // the button, during the animation
    player.waits(5);
    EXPECT_TRUE(player.sees("第4層")) << player.reads();
}

TEST(Paradise, ShowsThePrizesOfABoxAfterASecondTap)
{
    Player player(strongPlayer());
    chooseFirstChapter(player);
    winFight(player, 1);
    openTower(player);
    tapTwice(player, "開 箱", .3, .8); // the second tap comes on the way to the box
    EXPECT_TRUE(player.sees("往上走")) << player.reads();
    EXPECT_FALSE(player.sees("已經空了")) << player.reads();
}

TEST(Paradise, ClosesTheListOfOpponentsWhenLeaving)
{
    Player player(strongPlayer());
    openTower(player).taps("進 塔").waits(2).taps("挑戰").waits(2);
    EXPECT_TRUE(player.sees("第1層")) << player.reads();
    app.paradiseModel->requestGiveUp(); // the reply arrives while the list of opponents is open
    player.waits(2);
    EXPECT_FALSE(player.sees("第1層")) << player.reads();
    player.tapsPicture("ui/round").waits(1);
    EXPECT_NE(app.scene->getTopViewName(), PARADISE_VIEW.name) << "the back button must work again";
}

TEST(Paradise, PaysTheSameForSweptFloors)
{
    Player player(strongPlayer());
    int64_t before = player.owns(ITEM_PAGODA_COIN_ENTRY);
    climbFirstChapter(player);
    ASSERT_EQ(tower(player).status(), FIRST_TOP) << tower(player).ShortDebugString();
    int64_t coins = player.owns(ITEM_PAGODA_COIN_ENTRY) - before;
    EXPECT_EQ(tower(player).arg().star_rest(), ALL_STARS);
    EXPECT_EQ(tower(player).chapters(0).stars(), ALL_STARS);
    EXPECT_EQ(tower(player).chapters(0).can_get(), READY);

    // Reaching the top for the first time unlocks the next chapter.
    openTower(player).taps("確定").waits(2).tapsPicture("ui/close").waits(2);
    ASSERT_EQ(tower(player).status(), OUTSIDE) << player.reads();
    EXPECT_EQ(tower(player).chapters_size(), 2);

    before = player.owns(ITEM_PAGODA_COIN_ENTRY);
    chooseFirstChapter(player);
    player.goesBack().waits(1);
    tower(player).mutable_arg()->add_wounds()->set_life(10);
    openTower(player).taps("快速爬塔").waits(1).taps("出 發").waits(2);
    EXPECT_EQ(player.owns(ITEM_PAGODA_COIN_ENTRY) - before, coins);
    EXPECT_TRUE(tower(player).arg().wounds().empty()) << "heroes rest between skipped floors, too";
    EXPECT_EQ(tower(player).arg().star_rest(), ALL_STARS);
    EXPECT_EQ(tower(player).arg().boxes(), BOX_COUNT);
    player.taps("開 箱").waits(1);
    EXPECT_EQ(tower(player).arg().openings(), BOX_COUNT);
    tapTwice(player, "去選增益", .3, .5);
    EXPECT_EQ(tower(player).arg().offers(), BUFF_OFFERS) << "the second tap skips no offer";
    player.taps("自動選").waits(2);
    EXPECT_EQ(tower(player).status(), TOP);
    EXPECT_EQ(tower(player).arg().star_rest(), ALL_STARS - BUFF_OFFERS * 6);
}

/// Otherwise a box could be opened for nothing, without end, once all prices have been paid.
TEST(Paradise, OpensNoBoxBeyondThePriceList)
{
    Player player(strongPlayer({{ITEM_DIAMOND_ENTRY, 80}}));
    chooseFirstChapter(player);
    winFight(player, 1);
    msg::PagodaBoxReq once;
    once.set_amount(1);
    msg::PagodaBoxRes reply;
    constexpr int64_t PRICES = 1001; // the player can pay the last one
    tower(player).mutable_arg()->set_openings(PRICES);
    for (int error : {0, int{proto::LIMIT_REACHED}})
        EXPECT_EQ(server::handlerOf(once)->call(player.role(), once, &reply), error);
    EXPECT_EQ(player.role().amount(ITEM_DIAMOND_ENTRY), 0);
}

/// There is no box on the way, so that the sweep ends at once.
TEST(Paradise, ShowsThePrizesOfASweptFloor)
{
    Player player({.level = 30, .prepare = [](server::Player& role) {
                       (*role.state.change<save::Pagoda>().mutable_stars())[1] = MAX_STARS;
                   }});
    openTower(player).taps("進 塔").waits(2);
    tapTwice(player, "快速爬塔", 0, .2); // the second tap doesn't close the window again
    player.taps("出 發").waits(2);
    EXPECT_EQ(tower(player).floor_entry(), 2);
    EXPECT_TRUE(player.sees("點一下")) << player.reads();
}

/// Strong players can sweep a chapter that they have never climbed.
TEST(Paradise, AllowsStrongPlayersToSweep)
{
    auto sweepableFloors = [](Player::Options options) {
        Player player(std::move(options));
        chooseFirstChapter(player);
        return tower(player).arg().can_clean_floor();
    };
    EXPECT_EQ(sweepableFloors(strongPlayer()), FLOORS);
    EXPECT_EQ(sweepableFloors({.level = 30}), 0);
}

TEST(Paradise, OffersThePrizeForANewLampRightAfterTheSweep)
{
    Player player(strongPlayer());
    openTower(player).taps("進 塔").waits(2).taps("快速爬塔").waits(1).taps("出 發").waits(2).taps("開 箱").waits(1);
    player.taps("去選增益").waits(1).taps("自動選").waits(2).taps("確定").waits(2).tapsPicture("ui/close").waits(2);
    ASSERT_EQ(tower(player).status(), OUTSIDE) << player.reads();
    EXPECT_TRUE(player.sees("1 / 14 盞")) << player.reads();
}

/// What costs diamonds appears where the player has just tapped: opening boxes again, and the special offers.
TEST(Paradise, SellsNothingToASecondTap)
{
    constexpr int64_t DIAMONDS = 5000, AGAIN = 60;
    Player player(strongPlayer({{ITEM_DIAMOND_ENTRY, DIAMONDS}}));
    openTower(player).taps("進 塔").waits(2).taps("快速爬塔").waits(1).taps("出 發").waits(2);
    tapTwice(player, "開 箱", 0, .5);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), DIAMONDS);
    tapTwice(player, "再開一次", 0, .5);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), DIAMONDS - AGAIN) << "the next one costs more";
    player.taps("去選增益").waits(1).taps("自動選").waits(2);
    ASSERT_TRUE(player.sees("燈亮了")) << player.reads();
    for (int tap = 0; tap < 2; tap++) {
        vz::Stage::get().tap({510, 190}); // the left end of its button
        player.waits(.5);
    }
    player.waits(2).tapsPicture("ui/close").waits(2);

    chooseFirstChapter(player);
    tower(player).set_status(DEFEATED);
    player.goesBack().waits(1);
    openTower(player);
    tapTwice(player, "到此為止", .3, .7);
    EXPECT_TRUE(player.sees("塔頂寶箱")) << player.reads();
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), DIAMONDS - AGAIN);
}

TEST(Paradise, SellsRevivalsForGoldThenForDiamonds)
{
    Player player({.has = {{ITEM_GOLD_ENTRY, 150'000}, {ITEM_DIAMOND_ENTRY, 50}}, .level = 60});
    chooseFirstChapter(player);
    auto beDefeated = [&] {
        player.changes([](server::Player& role) { role.state.change<msg::PagodaEnterRes>().set_status(DEFEATED); });
        openTower(player);
    };
    beDefeated();
    player.taps("花金幣喝湯").waits(1);
    EXPECT_EQ(player.owns(ITEM_GOLD_ENTRY), 100'000);
    EXPECT_EQ(tower(player).status(), INSIDE);
    beDefeated();
    player.taps("花金幣喝湯").waits(1);
    EXPECT_EQ(player.owns(ITEM_GOLD_ENTRY), 0);
    beDefeated();
    player.taps("花鑽石喝湯").waits(1);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 0);
    beDefeated();
    player.taps("花鑽石喝湯").waits(1);
    EXPECT_EQ(tower(player).status(), DEFEATED);
    player.taps("到此為止").waits(2);
    EXPECT_TRUE(player.sees("塔頂寶箱")) << player.reads();
    player.tapsPicture("ui/close").waits(2);
    EXPECT_EQ(tower(player).status(), OUTSIDE);
}

/// The button for the offers at the top has a red dot as long as the player can pay for one of them.
TEST(Paradise, MarksOnlyOffersThatThePlayerCanPay)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 99}}, .level = 60});
    tower(player).add_boxes()->set_price(100);
    openTower(player);
    EXPECT_TRUE(player.sees("塔頂寶箱"));
    EXPECT_FALSE(screen::topmost(screen::showsPicture("ui/dot")));
    player.goesBack().changes([](server::Player& role) { role.add(ITEM_DIAMOND_ENTRY, 1); });
    openTower(player);
    EXPECT_TRUE(screen::topmost(screen::showsPicture("ui/dot")));
}

/// They cost hundreds of diamonds, and there is no further question.
TEST(Paradise, SaysFromWhichLevelItsOffersAreOfUse)
{
    Player player({.level = 60});
    *tower(player).add_boxes()->mutable_award() = makePrize(115000, 2);
    openTower(player).taps("塔頂寶箱").waits(1);
    EXPECT_TRUE(player.sees("風車座 74級可用")) << player.reads();
}

/// Progress is kept after a restart during a fight, a repeated request and a new day.
TEST(Paradise, KeepsTheProgress)
{
    Player player(strongPlayer());
    openTower(player).taps("進 塔").waits(2).taps("挑戰").waits(2).taps("挑戰").waits(3);
    ASSERT_EQ(app.scene->getTopViewName(), BATTLE_VIEW.name);
    player.restartsServer(5).waitsFor([&] { return tower(player).floor_entry() == 2; }, 300).waits(5);
    player.taps("繼續").waits(3);
    EXPECT_TRUE(player.sees("第2層")) << player.reads();
    int64_t stars = tower(player).arg().star_rest();
    EXPECT_GT(stars, 0);

    call<msg::PagodaQuitEventRes>(player, msg::PagodaQuitEventReq());
    winFight(player, 2);
    int64_t coins = player.owns(ITEM_PAGODA_COIN_ENTRY);
    auto again = call<msg::PagodaFightEndRes>(player, msg::PagodaFightEndReq());
    EXPECT_EQ(again.star_total(), 2);
    EXPECT_EQ(player.owns(ITEM_PAGODA_COIN_ENTRY), coins);

    player.waits(24 * 3600.);
    EXPECT_EQ(tower(player).floor_entry(), 4);
    EXPECT_EQ(tower(player).arg().star_rest(), stars + 2);
    EXPECT_EQ(tower(player).rest_cnt(), 2);
    openTower(player);
    EXPECT_TRUE(player.sees("第4層")) << player.reads();
}

/// It was added after the player had climbed all others.
TEST(Paradise, OpensANewChapter)
{
    Player player(strongPlayer());
    auto& climbed = *tower(player).add_chapters();
    climbed.set_entry(1);
    climbed.set_can_get(CLAIMED);
    EXPECT_EQ(call<msg::PagodaEnterRes>(player, msg::PagodaEnterReq()).chapters_size(), 2);
}

TEST(Paradise, ShowsTheProgressInRankingAndStore)
{
    Player player(strongPlayer());
    climbFirstChapter(player);
    player.opens(RANKING_VIEW, RANKING_PARADISE).waits(2);
    msg::PagodaLadderReq request;
    auto own = call<msg::PagodaLadderRes>(player, request).ladder().my_record();
    ASSERT_GE(own.items_size(), 3);
    EXPECT_EQ(own.items(1), std::to_string(FLOORS));
    EXPECT_EQ(own.items(2), std::to_string(ALL_STARS));
    EXPECT_TRUE(player.sees(std::to_string(FLOORS))) << player.reads();
    player.goesBack().opens(STORE_VIEW, STORE_QUENMARO_REWARD_ENTRY).waits(2);
    EXPECT_TRUE(player.sees("千燈塔最高層數：13")) << player.reads();
}

/// The older tower without chapters. A red dot shows that the prize for many boxes can be claimed.
TEST(Paradise, OlderModelKeepsTheServersState)
{
    Player player({.level = 40});
    auto model = std::make_shared<PagodaModel>();
    bool hasDot = false;
    vz::Owner owner;
    owner.listen(model->events, PagodaModel::PAGODA_REWARDS_RED_POINT_CHANGE, [&](bool now) { hasDot = now; });
    msg::PagodaEnterRes state;
    state.set_floor(7);
    state.set_total_box(4);
    for (int64_t place : {2, 1}) {
        auto& prize = *state.add_box_reward_stats();
        prize.set_idx(place);
        prize.set_is_got(false);
    }
    player.role().send(state);
    player.waits(1);
    EXPECT_EQ(model->getCurFloor(), 7);
    EXPECT_FALSE(hasDot);
    msg::PagodaQuitBoxRes next;
    next.set_floor(8);
    next.set_total_box(5); // enough for the first prize
    player.role().send(next);
    player.waits(1);
    EXPECT_EQ(model->getCurFloor(), 8);
    EXPECT_TRUE(hasDot);

    // The first two boxes cost 20 diamonds each, the next three 50, and all others 100.
    EXPECT_EQ(pagoda::ExtraRewardsOpenDialog::getCostNum(0, 3), 90);
    EXPECT_EQ(pagoda::ExtraRewardsOpenDialog::getCostNum(1, 2), 70);
    EXPECT_EQ(pagoda::ExtraRewardsOpenDialog::getCostNum(4, 3), 250);
    vz::make<pagoda::ExtraRewardsOpenDialog>(model, 0)->open();
    player.waits(1).taps("+10").waits(1);
    EXPECT_TRUE(player.sees("790")) << player.reads();
}
