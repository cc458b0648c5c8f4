#include "app/manager/screens/lineup.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/fights.h"
#include "app/manager/constants/functions.h"
#include "app/manager/screens/heroes.h"
#include "app/manager/screens/tournament.h"
#include "app/models/UserModel.h"
#include "app/models/home/Door.h"
#include "app/models/lineup/LineModel.h"
#include "app/rules/protocol.h"
#include "app/views/common/Role.h"
#include "app/views/lineup/AoyiDamageDialog.h"
#include "app/views/lineup/LineHeroIcon.h"
#include "copyBotHeroes.h"
#include "player.h"
#include "screen.h"
#include "server/growth.h"
#include "server/lineup.h"
#include "table/heroes.pb.h"
#include "table/spells.pb.h"
#include "vz/ScrollView.h"
#include "vz/Stage.h"
#include <gmock/gmock.h>

using testing::Contains;
using testing::ElementsAre;
using testing::ElementsAreArray;
using testing::IsSupersetOf;
using testing::Not;

static constexpr int64_t SPELL = 900100;    // the first of the team's
static constexpr int64_t DEFENDER = 1031;   // 磐岳, who isn't in the line-up yet
static constexpr int64_t FIRST_HERO = 3011; // 蒼嵐, who is

static Player::Options playerOptions()
{
    return {.level = 40, .prepare = [](server::Player& role) { role.addHero(DEFENDER); }};
}

static std::vector<int64_t> units(Player& player, int64_t lineup = LINEUP_TYPE_MAIN)
{
    auto& lineupUnits = server::lineupOf(player.role(), lineup).units();
    return {lineupUnits.begin(), lineupUnits.end()};
}

/// The line-up's power as the editor shows it.
static std::string power()
{
    return dynamic_cast<vz::Label&>(*screen::topmost(screen::shows("戰力  "))).text();
}

/// The middle of the hero's card in the list, above his name.
static vz::Vec2 cardPosition(const std::string& hero)
{
    auto name = vz::Stage::get().root->find([&](vz::Node& node) {
        auto label = dynamic_cast<vz::Label*>(&node);
        return label && label->text() == hero;
    });
    return name ? name->onScreen(name->center()) + vz::Vec2{0, 60} : vz::Vec2{};
}

/// A tap puts a hero into the line-up or takes him out; the line-up is sent when the screen closes.
TEST(LineView, SavesTheLineup)
{
    Player player(playerOptions());
    auto before = std::ranges::count(units(player), 0);
    player.opens(LINE_VIEW, {}).waits(2).taps("磐岳").waits(1);
    EXPECT_EQ(std::ranges::count(units(player), 0), before);
    player.goesBack().waits(1);
    EXPECT_EQ(std::ranges::count(units(player), 0), before - 1);
    EXPECT_THAT(units(player), Contains(DEFENDER));
    EXPECT_TRUE(app.roleModel->getLineUpReq());

    player.opens(LINE_VIEW, {}).waits(2);
    for (auto& hero : app.roleModel->getLineInfo())
        if (hero)
            player.taps(text(app.configUtils->getHeroInfoByEntry(hero)->name())).waits(.5);
    player.goesBack().waits(1);
    EXPECT_TRUE(player.sees("至少要有一位")); // an empty line-up is refused
    EXPECT_THAT(units(player), Contains(DEFENDER));
}

/// News leads the player away; a fight that follows closes the editor.
TEST(LineView, SavesTheLineupAlsoWhenAnotherScreenOpens)
{
    Player player(playerOptions());
    player.opens(LINE_VIEW, {}).waits(2).taps("磐岳").waits(1).opens(HERO_VIEW, {}).waits(1);
    EXPECT_THAT(units(player), Contains(DEFENDER));
}

/// On a slow connection the player taps a hero before the line-up has come.
TEST(LineView, LosesNobodyWhoWasPlacedTooEarly)
{
    std::vector<int64_t> heroes;
    Player player({.level = 60, .prepare = [&](server::Player& role) {
                       for (auto& row : app.configUtils->getTable<table::HeroInfo>())
                           if (row.is_active() == 1 && heroes.size() < LineModel::PLACES) {
                               if (!role.hero(row.entry()))
                                   role.addHero(row.entry());
                               heroes.push_back(row.entry());
                           }
                       server::lineupOf(role, LINEUP_TYPE_MAIN).mutable_units()->Assign(heroes.begin(), heroes.end());
                   }});
    player.server->delay(2);
    auto first = text(app.configUtils->getHeroInfoByEntry(heroes[0])->name());
    player.opens(LINE_VIEW, {}).taps(first).waits(4).goesBack().waits(3);
    EXPECT_EQ(units(player), heroes);

    // Leaves before it has come.
    player.opens(LINE_VIEW, {}).taps(first).goesBack().waits(4);
    EXPECT_EQ(units(player), heroes);
    player.opens(LINE_VIEW, {}).goesBack().waits(.2);
    EXPECT_FALSE(player.sees("至少要有一位"));
    player.waits(4);
    Door::open(FUNCTION_TEAM_SPELLS);
    player.waits(1).goesBack().waits(4);
    EXPECT_EQ(app.roleModel->getLineInfo(), heroes);

    // Opens the team spells or the order of ultimates before it has come.
    player.opens(LINE_VIEW, {}).tapsPicture("ui/func_spell").waits(.2);
    EXPECT_FALSE(player.sees("至少要有一位")) << player.reads();
    player.waits(4).goesBack().waits(1).goesBack().waits(4).server->delay(4);
    player.opens(LINE_VIEW, {}).taps(first).taps("奧義").waits(5).goesBack().waits(1).goesBack().waits(5);
    EXPECT_EQ(server::lineupOf(player.role(), LINEUP_TYPE_MAIN).super_prioritys_size(), std::ssize(heroes));
}

/// Taps before the line-up has come count for nothing, and the player stays.
TEST(LineView, WaitsForTheSavedLineup)
{
    Player player(playerOptions());
    player.server->delay(3);
    player.opens(LINE_VIEW, {}).taps("磐岳").goesBack().waits(4);
    EXPECT_EQ(app.scene->getTopViewName(), LINE_VIEW.name);
    player.taps("磐岳").goesBack().waits(6);
    EXPECT_THAT(units(player), Contains(DEFENDER));
}

/// The player goes on before the tournament's teams have come.
TEST(LineView, FindsNoFaultWithTeamsThatAreLoading)
{
    Player player({.level = 60});
    player.server->delay(4);
    player.opens(MELEE_LINE_VIEW, {}).taps("奧義").waits(.2);
    EXPECT_FALSE(player.sees("甲隊要有三位")) << player.reads();
    player.tapsPicture("ui/func_spell").waits(4);
    EXPECT_FALSE(player.sees(text(proto::NOT_YET))) << player.reads();
}

/// The team spells of another line-up may still be open below.
TEST(LineView, OpensTheLineupThatIsAskedFor)
{
    Player player(playerOptions());
    player.opens(LINE_VIEW, {.lineType = LINEUP_TYPE_ARENA}).waits(2).tapsPicture("ui/func_spell").waits(1);
    player.opens(NEW_HERO_LIST_VIEW).opens(LINE_VIEW, {}).waits(2).taps("磐岳").goesBack().waits(1);
    EXPECT_THAT(units(player), Contains(DEFENDER));
    player.opens(LINE_VIEW, {}).goesBack().waits(1).goesBack().waits(1).goesBack().waits(1);
    EXPECT_THAT(units(player, LINEUP_TYPE_ARENA), Not(Contains(DEFENDER)));
}

/// The team spells of the same line-up were open before. They save it when they close.
TEST(LineView, KeepsTheLineupWhenTheTeamSpellsClose)
{
    Player player(playerOptions());
    Door::open(FUNCTION_TEAM_SPELLS);
    player.waits(1).opens(NEW_HERO_LIST_VIEW).opens(LINE_VIEW, {}).waits(2).taps("磐岳").goesBack().waits(1);
    player.goesBack().waits(1).goesBack().waits(1);
    EXPECT_THAT(units(player), Contains(DEFENDER));
}

/// The editor of the line-up was open before the team spells. It saves the line-up when it closes.
TEST(LineView, KeepsTheTeamSpellWhenTheEditorCloses)
{
    Player player({.level = 40, .prepare = [](server::Player& role) {
                       auto& spell = *server::lineupOf(role, LINEUP_TYPE_MAIN).add_team_spells();
                       spell.set_entry(SPELL);
                       spell.set_level(1);
                   }});
    player.opens(LINE_VIEW, {}).waits(1).opens(NEW_HERO_LIST_VIEW);
    Door::open(FUNCTION_TEAM_SPELLS);
    player.waits(1).taps("使用").waits(.5).goesBack().waits(1).goesBack().waits(1).goesBack().waits(1);
    EXPECT_EQ(server::lineupOf(player.role(), LINEUP_TYPE_MAIN).team_spell(), SPELL);
}

/// Without the saved line-up nothing could be changed.
TEST(LineView, LoadsAlthoughTheConnectionBreaksTwice)
{
    for (bool isTournament : {false, true}) {
        Player player({.level = 60});
        player.server->delay(3);
        isTournament ? player.opens(MELEE_LINE_VIEW, {}) : player.opens(LINE_VIEW, {});
        for (bool isLogin : {false, true, false, true}) {
            if (!isLogin)
                player.server->cut();
            player.waitsFor([&] { return app.userModel->isLogin() == isLogin; });
        }
        EXPECT_FALSE(player.waits(5).sees("戰力  0"));
    }
}

/// The main line-up changes while the player edits the arena's.
TEST(LineView, ShowsThePowerOfTheEditedLineup)
{
    Player player(playerOptions());
    player.opens(LINE_VIEW, {.lineType = LINEUP_TYPE_ARENA}).waits(2).taps("磐岳").waits(2);
    auto before = power();
    player.changes([&](server::Player& role) {
        for (int64_t hero : units(player))
            if (hero && hero != DEFENDER)
                role.changeHero(hero)->set_level(40);
    });
    player.waits(1);
    EXPECT_EQ(power(), before);

    // The arena's screen is told the new one, also if the player leaves at once.
    int64_t told = 0;
    vz::Owner arena;
    arena.listen(app.events, LINEUP_ABILITY_RES, [&](const LineupAbility& lineup) { told = lineup.ability; });
    player.server->delay(1);
    player.taps("磐岳").goesBack().waits(2);
    EXPECT_EQ(told, server::powerOf(player.role(), server::fightingLineup(player.role(), LINEUP_TYPE_ARENA).units()));
}

/// A mode follows the main line-up until the player changes something there.
TEST(LineView, ChangesNothingForAPlayerWhoOnlyLooks)
{
    Player player({.level = 40, .prepare = copyBotHeroes});
    auto whole = units(player), smaller = whole;
    smaller[1] = 0;
    auto setMain = [&](const std::vector<int64_t>& heroes) {
        player.changes([&](server::Player& role) {
            server::lineupOf(role, LINEUP_TYPE_MAIN).mutable_units()->Assign(heroes.begin(), heroes.end());
            role.changeInfo().mutable_units()->Assign(heroes.begin(), heroes.end());
        });
    };
    auto defence = [&] { return server::fightingLineup(player.role(), LINEUP_TYPE_ARENA).units(); };
    EXPECT_FALSE(app.roleModel->canHeroLineUp(LINEUP_TYPE_ARENA)) << "all places are taken";
    setMain(smaller);
    player.opens(LINE_VIEW, {.lineType = LINEUP_TYPE_ARENA}).waits(2).goesBack().waits(1);
    setMain(whole);
    player.waits(1);
    EXPECT_THAT(defence(), ElementsAreArray(whole));
    EXPECT_FALSE(app.roleModel->canHeroLineUp(LINEUP_TYPE_ARENA));

    LineModel editor({.lineType = LINEUP_TYPE_ARENA});
    editor.build();
    player.waits(1);
    auto ultimates = editor.getRightSupers();
    std::ranges::reverse(ultimates);
    editor.setRightSupers(ultimates);
    editor.saveLineInfo();
    player.waits(1);
    setMain(smaller);
    EXPECT_THAT(defence(), ElementsAreArray(whole)) << "another order is a change";
}

/// Drags a hero onto another one, who is replaced, also in the order of ultimates.
TEST(LineView, ReplacesAHeroByDragging)
{
    constexpr int64_t STAYS = 2021;
    Player player(playerOptions());
    player.changes([](server::Player& role) {
        role.addHero(STAYS);
        auto& units = *server::lineupOf(role, LINEUP_TYPE_MAIN).mutable_units();
        *std::ranges::find(units, 0) = STAYS;
    });
    player.opens(LINE_VIEW, {}).waits(2);
    auto old = app.roleModel->getLineInfo();
    auto place = static_cast<int>(std::ranges::find_if(old, [](auto hero) { return hero != 0; }) - old.begin());
    auto middle = vz::Stage::get().center();
    const vz::Vec2 SLOTS[] = {{303, 112}, {210, 40}, {116, -32}, {74, 112}, {-20, 40}, {-113, -32}};
    auto drag = [&](vz::Vec2 from, vz::Vec2 to) {
        auto& stage = vz::Stage::get();
        stage.touch(vz::Touch::Began, from);
        for (float part : {.3f, .7f, 1.f}) {
            stage.touch(vz::Touch::Moved, from + (to - from) * part);
            player.waits(.05);
        }
        stage.touch(vz::Touch::Ended, to);
        player.waits(1);
    };
    drag(cardPosition("磐岳"), middle + SLOTS[place]);
    player.waits(2);
    auto shownPower = power();
    player.goesBack().waits(1);
    EXPECT_EQ(shownPower, fmt::format("戰力  {}", player.role().info().ability()));
    EXPECT_EQ(units(player)[static_cast<size_t>(place)], DEFENDER);
    EXPECT_THAT(units(player), Not(Contains(old[static_cast<size_t>(place)])));
    EXPECT_THAT(server::lineupOf(player.role(), LINEUP_TYPE_MAIN).super_prioritys(),
                Not(Contains(old[static_cast<size_t>(place)])));
}

/// The reply with the line-up arrives while a card is dragged: the list is built again, and must still scroll.
TEST(LineView, ScrollsAfterAnInterruptedDrag)
{
    Player player(playerOptions());
    app.scene->pushView(LINE_VIEW, {});
    for (int frame = 0; frame < 60; frame++) // the reply hasn't arrived yet
        player.game->step(1 / 30.);
    auto& stage = vz::Stage::get();
    stage.touch(vz::Touch::Began, cardPosition("磐岳"));
    stage.touch(vz::Touch::Moved, stage.center());
    player.waits(2);
    stage.touch(vz::Touch::Ended, stage.center());
    EXPECT_FALSE(stage.root->find([](vz::Node& node) {
        auto list = dynamic_cast<vz::ScrollView*>(&node);
        return list && !list->scrolls;
    }));
}

/// Two fingers touch a hero: one lifts, which takes him out, while the other still drags him.
TEST(LineView, LetsAHeroGoWhomAnotherFingerDrags)
{
    Player player(playerOptions());
    player.opens(LINE_VIEW, {}).waits(2).taps("磐岳").waits(2);
    auto figure = screen::topmost([](vz::Node& node) {
        auto role = dynamic_cast<Role*>(&node);
        return role && role->hero_entry == DEFENDER;
    });
    auto at = figure->onScreen(figure->center()), aside = at + vz::Vec2{20, 0};
    auto& stage = vz::Stage::get();
    for (int finger : {0, 1})
        stage.touch(vz::Touch::Began, at, finger);
    stage.touch(vz::Touch::Ended, at, 0);
    stage.touch(vz::Touch::Moved, aside, 1);
    stage.touch(vz::Touch::Ended, aside, 1);
    auto before = units(player);
    player.waits(2).goesBack().waits(1);
    EXPECT_EQ(units(player), before);
}

/// While a finger drags a hero, a thumb comes to rest on another hero's card.
TEST(LineView, PlacesAHeroWhomOneOfTwoFingersDrags)
{
    Player player(playerOptions());
    player.opens(LINE_VIEW, {}).waits(2);
    auto cardOf = [](bool isPlaced) {
        auto card = screen::topmost([isPlaced](vz::Node& node) {
            auto icon = dynamic_cast<lineup::LineHeroIcon*>(&node);
            return icon && (icon->hero().entry != DEFENDER) == isPlaced;
        });
        return card->onScreen(card->center());
    };
    auto& stage = vz::Stage::get();
    vz::Vec2 field{500, 400};
    stage.touch(vz::Touch::Began, cardOf(false), 0);
    stage.touch(vz::Touch::Moved, field, 0);
    stage.touch(vz::Touch::Began, cardOf(true), 1);
    for (float moved = 0; moved < 20; moved++) {
        stage.touch(vz::Touch::Moved, field + vz::Vec2{moved, 0}, 0);
        player.step(.05);
    }
    stage.touch(vz::Touch::Ended, field, 0);
    stage.touch(vz::Touch::Ended, cardOf(true), 1);
    player.waits(1).goesBack().waits(1).goesBack().waits(1); // the other hero's details are open
    EXPECT_THAT(units(player), IsSupersetOf({DEFENDER, FIRST_HERO}));
}

TEST(LineModel, FindsFreePlacesAndOrdersUltimates)
{
    constexpr int64_t ATTACKER = FIRST_HERO;
    Player player({.level = 40, .prepare = [](server::Player& role) {
                       for (int64_t hero : {DEFENDER, ATTACKER})
                           if (!role.hero(hero))
                               role.addHero(hero);
                   }});
    auto model = vz::make<LineModel>(LineViewParam{.lineType = LINEUP_TYPE_TOWER});
    player.waits(1);
    EXPECT_GT(model->getLineupNum(), 0); // copied from the main line-up until one is saved
    for (int place = 1; place <= 6; place++)
        model->lineupHero(place, 0);
    EXPECT_EQ(model->getFirstEmptyPos(DEFENDER), 2);
    EXPECT_EQ(model->getFirstEmptyPos(ATTACKER), 5);
    model->lineupHero(2, DEFENDER);
    model->lineupHero(5, ATTACKER);
    EXPECT_EQ(model->getFirstEmptyPos(ATTACKER), 5); // the hero's own place
    EXPECT_EQ(model->canUpHero(*model->getLeftHeroInfoByEntry(ATTACKER)), LineModel::IsPlaced);
    EXPECT_THAT(model->getRightSupers(), ElementsAre(DEFENDER, ATTACKER));
    model->lineupHero(2, 0);
    model->lineupHero(3, DEFENDER);
    EXPECT_THAT(model->getRightSupers(), ElementsAre(ATTACKER, DEFENDER));
    model->saveLineInfo();
    player.waits(1);
    EXPECT_THAT(units(player, LINEUP_TYPE_TOWER), ElementsAre(0, 0, DEFENDER, 0, ATTACKER, 0));

    auto again = vz::make<LineModel>(LineViewParam{.lineType = LINEUP_TYPE_TOWER});
    player.waits(1);
    EXPECT_EQ(again->getHeroRightPos(ATTACKER), 5);
    EXPECT_THAT(again->getRightSupers(), ElementsAre(ATTACKER, DEFENDER, 0, 0, 0, 0));
}

/// Each level has a price; some change the spell's effect.
TEST(TeamSpell, CanBeUpgradedAndSelected)
{
    constexpr int64_t NOTES = 31;
    Player player({.has = {{NOTES, 30}}, .level = 40});
    player.opens(LINE_VIEW, {}).waits(2).tapsPicture("ui/func_spell").waits(1);
    EXPECT_TRUE(player.sees("還沒學會")) << player.reads();
    player.taps("免費升級").waits(3);
    EXPECT_FALSE(player.sees("還沒學會")) << player.reads();
    EXPECT_EQ(player.owns(NOTES), 30);
    int64_t power = player.role().info().ability();
    player.taps("升級").waits(3);
    EXPECT_EQ(player.owns(NOTES), 0);
    EXPECT_GT(player.role().info().ability(), power);
    player.taps("使用").waits(.5).goesBack().waits(1);
    EXPECT_EQ(server::lineupOf(player.role(), LINEUP_TYPE_MAIN).team_spell(), SPELL);
    auto model = vz::make<LineModel>();
    player.waits(1);
    EXPECT_EQ(model->getTeamSpellLevel(SPELL), 2);
    EXPECT_EQ(model->getNextTeamSpellInfo(SPELL).nextLevel, 5);

    Door::open(FUNCTION_TEAM_SPELLS); // not from the line-up's screen
    player.waits(1);
    EXPECT_TRUE(player.sees("Lv.2")) << player.reads();
    EXPECT_FALSE(player.sees("免費升級"));

    // On a slow connection the levels come late.
    player.goesBack().changes([](server::Player& role) { role.add(NOTES, 900); }).server->delay(2);
    Door::open(FUNCTION_TEAM_SPELLS);
    player.taps("免費升級").waits(5);
    EXPECT_EQ(player.owns(NOTES), 900);
}

/// An arrow right after another request comes too early. It must not skip a spell.
TEST(BestLineView, ShowsOneSpellAfterTheOther)
{
    Player player(playerOptions());
    player.opensPanel(BEST_LINE_VIEW).waits(2);
    auto others = screen::topmost(screen::shows("換一批")), next = screen::topmost(screen::showsPicture("ui/arrow"));
    ASSERT_TRUE(others && next);
    screen::tap(*others);
    player.waits(.1);
    screen::tap(*next);
    player.waits(1).taps(*next);
    EXPECT_TRUE(player.sees(text(getTeamSpells()[1].spell->name()))) << player.reads();
}

TEST(AoyiDamageDialog, RoundsSharesToTheFullSum)
{
    using lineup::AoyiDamageDialog;
    EXPECT_THAT(AoyiDamageDialog::shares({100, 100, 100}), ElementsAre(334, 333, 333));
    EXPECT_THAT(AoyiDamageDialog::shares({7}), ElementsAre(1000));
    EXPECT_THAT(AoyiDamageDialog::shares({0, 0}), ElementsAre(0, 0)); // no damage: must not divide by 0
}
