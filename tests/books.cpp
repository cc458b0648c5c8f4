/*
 * Tests the talent screen, the progress of the hero collection and the view of another player's
 * heroes. Each test creates a Player, which gives it a server and a running client in the same
 * process. It changes something by taps, by a request or directly in the server's role, waits for
 * the other side to follow, and then compares what the client's models and screens show.
 */
#include "app/manager/constants/items.h"
#include "app/manager/screens/heroes.h"
#include "app/manager/screens/talent.h"
#include "app/models/RoleModel.h"
#include "app/models/heroes/FetterModel.h"
#include "app/models/heroes/HeroModel.h"
#include "app/models/heroes/NewTalentModel.h"
#include "app/models/heroes/OtherHeroesModel.h"
#include "message/login.pb.h"
#include "player.h"
#include "table/bonds.pb.h"
#include <gtest/gtest.h>

// The tests that use this hero expect a new Player to have it from the start.
constexpr int64_t HERO = 3011;

/// The fifth talent completes the first book, so the screen shows the second one. Talents make all heroes stronger.
TEST(Talents, UnlockInOrderAndStrengthenHeroes)
{
    // Four talents are unlocked, so the next is the fifth. It takes 2 of the 3 points and leaves 1
    // for the sixth.
    Player player({.has = {{ITEM_TALENT_ENTRY, 3}}, .level = 45, .prepare = [](server::Player& role) {
                       role.changeStats().set_last_talent_entry(4);
                   }});
    constexpr int LIFE = 1, LIFE_BONUS = 1001; // an attribute, and the class of its fixed bonuses
    // Asks the model for the hero again at each call, so that the value after the talents can be
    // compared with the one before.
    auto life = [] { return app.roleModel->getHeroByHeroEntry(HERO)->getAttrValueByAttrId(LIFE); };
    double before = life();
    player.opens(NEW_TALENT_VIEW);
    EXPECT_TRUE(player.sees("晨之卷"));
    player.taps("啟動").waits(1);
    EXPECT_EQ(app.roleModel->getLastTalentEntry(), 5);
    EXPECT_EQ(player.owns(ITEM_TALENT_ENTRY), 1);
    EXPECT_FALSE(player.sees("晨之卷"));
    // Checks the bonus of the talents themselves; the next line checks that it also reaches a
    // hero.
    EXPECT_DOUBLE_EQ(NewTalentModel::getAttrValues()[LIFE_BONUS], 500);
    EXPECT_GT(life(), before);

    // One point is left. Without points the server refuses further talents.
    player.taps("啟動").waits(1).taps("啟動").waits(1);
    // Client and server are compared separately. A client that counted the refused tap by itself
    // would be at 7 here.
    EXPECT_EQ(app.roleModel->getLastTalentEntry(), 6);
    EXPECT_EQ(player.role().stats().last_talent_entry(), 6);
}

// The player still has points, so the button is missing because no talent is left and not because
// he can't pay.
TEST(Talents, EndAfterTheLastBook)
{
    constexpr int64_t LAST_TALENT = 15;
    constexpr int BOOKS = 3;
    Player player({.has = {{ITEM_TALENT_ENTRY, 3}}, .level = 45, .prepare = [](server::Player& role) {
                       role.changeStats().set_last_talent_entry(LAST_TALENT);
                   }});
    EXPECT_TRUE(NewTalentModel::isFinished());
    EXPECT_EQ(NewTalentModel::getSelectedIndex(), BOOKS);
    player.opens(NEW_TALENT_VIEW);
    EXPECT_FALSE(player.sees("啟動"));
}

TEST(Collection, ShowsTheNumberOfHeroesInTheProgressBar)
{
    Player player({.level = 45});
    FetterModel book;
    // Adds heroes whom the player doesn't have yet until he has this many, including those he
    // started with. The size is read again for each row, so it stops at the exact count. The
    // result is the client's count, which shows that the new heroes have arrived there.
    auto addHeroesUpTo = [&](int64_t count) {
        player.changes([&](server::Player& role) {
            for (auto row : book.getPokedexHero())
                if (role.state.get<msg::QueryMyselfHeroRes>().heroes_size() < count && !role.hero(row->hero_entry()))
                    role.addHero(row->hero_entry());
        });
        player.waits(.5);
        return app.roleModel->getHeroCount();
    };
    // For example, 5 of 40 heroes are 12.5 percent. With exactly 10 the goal of 10 is reached, so
    // the next one is 15.
    struct
    {
        int64_t heroes;
        float percent; // of all 40
        int64_t next;  // goal
    } cases[] = {{5, 12.5f, 10}, {7, 17.5f, 10}, {10, 25, 15}};
    for (auto& expected : cases) {
        // Stops the test if the count is wrong, because the expected values below hold only for
        // that count.
        ASSERT_EQ(addHeroesUpTo(expected.heroes), expected.heroes);
        EXPECT_FLOAT_EQ(book.getPokedxShowPrecent(), expected.percent);
        EXPECT_EQ(book.getPokedxTotalData()->num(), expected.next);
    }
}

/// Shows another player's heroes. The player's own hero of the same name doesn't change.
TEST(OtherPlayers, ShowTheirHeroes)
{
    Player player({.level = 45});
    auto& other = player.server->bots.all()[5]->info();
    // Kept as a number before the request, so that the other player's data can't change it.
    int64_t own = app.roleModel->getHeroByHeroEntry(HERO)->ability();
    OtherHeroesModel model;
    model.requestPlayerDetailInfo(other.id(), other.district(), 0);
    player.waits(1);
    // The test opens no view itself: the panel must come up from the answer to the request.
    EXPECT_EQ(app.scene->getTopViewName(), PLAYER_PANEL.name);
    // The other player's heroes can be looked at, but there must be no button to upgrade them.
    EXPECT_FALSE(player.sees("升級"));
    EXPECT_EQ(app.roleModel->getHeroByHeroEntry(HERO)->ability(), own);
    player.goesBack().waits(1);
    EXPECT_NE(app.scene->getTopViewName(), PLAYER_PANEL.name);
}
