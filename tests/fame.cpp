#include "app/manager/screens/fame.h"
#include "app/models/RoleModel.h"
#include "app/rules/fame.h"
#include "message/fame.pb.h"
#include "player.h"
#include "screen.h"
#include "server/growth.h"
#include "table/fame.pb.h"
#include "vz/Restorable.h"
#include <gtest/gtest.h>

namespace {

/// The item that raises this hero's fame, and the hero.
constexpr int64_t FAME_ITEM = 2411, RUNNER = 3011;

Player::Options playerWith(int64_t items)
{
    return {.has = {{FAME_ITEM, items}}, .level = 50, .prepare = [](server::Player& role) {
                if (!role.hero(RUNNER))
                    role.addHero(RUNNER);
            }};
}

auto& fames(Player& player)
{
    return player.role().state.get<msg::FameQueryRes>().fames();
}

}

TEST(Fame, MakesAHeroStronger)
{
    Player player(playerWith(6));
    player.opens(FAME_VIEW);
    EXPECT_EQ(app.roleModel->getRedPointState(FUNCTION_FAME), 1);
    double attack = server::attribute(*player.role().hero(RUNNER), 2);
    int64_t power = player.role().hero(RUNNER)->ability();
    player.taps("蒼嵐").waits(1).taps("+10").waits(1);
    EXPECT_EQ(player.owns(FAME_ITEM), 5);
    ASSERT_EQ(fames(player).size(), 1);
    EXPECT_EQ(fames(player)[0].fame_exp(), 10);
    player.taps("+10").waits(1);
    EXPECT_EQ(fames(player)[0].fame_level(), 1);
    EXPECT_EQ(fames(player)[0].fame_exp(), 0);
    EXPECT_GT(server::attribute(*player.role().hero(RUNNER), 2), attack);
    EXPECT_GT(player.role().hero(RUNNER)->ability(), power);
    EXPECT_TRUE(player.sees("0/30")) << player.reads();

    player.goesBack().goesBack().restartsGame().signsIn().opens(FAME_VIEW).taps("蒼嵐").waits(1);
    EXPECT_TRUE(player.sees("0/30")) << player.reads();
}

TEST(Fame, UsesNoMoreItemsThanTheHighestLevelNeeds)
{
    Player player(playerWith(9));
    auto& fame = *player.role().state.change<msg::FameQueryRes>().add_fames();
    fame.set_hero_entry(RUNNER);
    fame.set_fame_level(highestFame() - 1);
    fame.set_fame_exp(fameInfo(highestFame() - 1)->exp() - 15);
    player.opens(FAME_VIEW).taps("蒼嵐").waits(1).taps("+10").taps("+10").taps("+10").waits(1);
    EXPECT_EQ(fames(player)[0].fame_level(), highestFame());
    EXPECT_EQ(player.owns(FAME_ITEM), 7);
    EXPECT_EQ(app.roleModel->getRedPointState(FUNCTION_FAME), 0);
    EXPECT_TRUE(player.sees("名望已經最高了")) << player.reads();
}

TEST(Fame, SaysWhereLettersComeFrom)
{
    Player player(playerWith(0));
    player.opens(FAME_VIEW).taps("蒼嵐").waits(1).tapsPicture(std::to_string(FAME_ITEM)).waits(1);
    EXPECT_TRUE(player.sees("懸賞")) << player.reads();
}

/// On a slow line the taps are faster than the replies, and the last ones offer letters that are given already.
TEST(Fame, CountsEachTap)
{
    Player player(playerWith(5));
    player.opens(FAME_VIEW).taps("蒼嵐").waits(1);
    player.server->delay(3);
    auto& letter = *screen::topmost(screen::shows("+10"));
    for (int i = 0; i < 3; i++)
        player.taps(letter);
    auto at = letter.onScreen(letter.center());
    vz::Stage::get().touch(vz::Touch::Began, at);
    player.waits(.4); // three more
    vz::Stage::get().touch(vz::Touch::Ended, at);
    player.taps(letter).waits(6);
    EXPECT_EQ(player.owns(FAME_ITEM), 0);
    EXPECT_TRUE(player.sees("0/40")) << player.reads();
}

/// Another hero has grown in a fight and comes first now.
TEST(Fame, ComesBackToTheSameHero)
{
    constexpr int64_t ANOTHER = 3021;
    Player player(playerWith(0));
    auto view = [] { return dynamic_cast<vz::Restorable*>(app.scene->getTopView()); };
    player.opens(FAME_VIEW).taps("蒼嵐").waits(1);
    int64_t choice = view()->choice();
    player.goesBack().goesBack();
    player.changes([](server::Player& role) { role.addHero(ANOTHER).set_level(50); });
    player.opens(FAME_VIEW);
    view()->restore(choice);
    EXPECT_TRUE(player.sees("送禮物給蒼嵐")) << player.reads();
}

TEST(Fame, ComputesLevelAndRest)
{
    Player player;
    struct Case
    {
        int64_t level, exp, reached, rest;
    };
    int64_t highest = highestFame();
    for (auto [level, exp, reached, rest] :
         {Case{0, 0, 0, 0}, Case{0, 19, 0, 19}, Case{0, 20, 1, 0}, Case{0, 55, 2, 5}, Case{3, 49, 3, 49},
          Case{highest, 700, highest, 0}, Case{0, 99999999, highest, 0}}) {
        auto fame = fameAfter(level, exp);
        EXPECT_EQ(fame.level, reached) << level << " " << exp;
        EXPECT_EQ(fame.exp, rest) << level << " " << exp;
    }
}
