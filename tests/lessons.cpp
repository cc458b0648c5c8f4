#include "app/manager/events/fight.h"
#include "app/manager/screens/battle.h"
#include "app/manager/screens/campaign.h"
#include "app/manager/screens/heroes.h"
#include "app/manager/screens/home.h"
#include "app/models/RoleModel.h"
#include "app/models/guide/GuideModel.h"
#include "app/views/battle/BattleView.h"
#include "app/views/guide/GuidePanel.h"
#include "duel.h"
#include "server/campaign.h"
#include "server/lineup.h"
#include "table/functions.pb.h"
#include "vz/Sprite.h"
#include "vz/Stage.h"
#include "vz/ranges.h"
#include <gtest/gtest.h>
#include <set>

namespace {

constexpr int64_t SKILL_INTRO = 900041, SKILL = 9901, ENERGY = 9902, ULTIMATE = 9906, SPEED = 9907;
constexpr int64_t FIRST_FIGHT = 9000, FIRST_FIGHT_ENDS = 9060;

/// When a player closes the game, once in each lesson: while it points at something, or as soon as he has followed. Or
/// he only turns to something else for half an hour while it points at something, and the line breaks.
enum class Closing { Never, Before, After, Away };

/// Does what the lessons say, and where they are silent, goes on along the road. Beaten, he takes the step that he is
/// told.
class Pupil
{
public:
    explicit Pupil(Player& player, Closing closing = Closing::Never) : player_(player), closing_(closing) {}

    std::set<int64_t> learnt;
    std::multiset<int64_t> lost; // stages
    bool isPatient = false;      // and sees each fight to its end

    /// Half a second of his time.
    void act()
    {
        player_.waits(.5);
        if (auto step = app.guideModel->activeStep())
            return follow(*step);
        if (player_.sees("跳過") && !isFighting())
            return tap("跳過");
        auto top = app.scene->getTopViewName();
        if (player_.sees("繼續") && top == BATTLE_VIEW.name && isToldHow())
            return static_cast<void>(player_.tapsPicture("ui/arrow_up"));
        if (player_.sees("繼續"))
            return tap("繼續");
        if (top == HERO_VIEW.name)
            grow();
        if (top == BATTLE_VIEW.name)
            return fight();
        if (stage_ && !server::isPassed(player_.role(), stage_))
            lost.insert(stage_);
        stage_ = 0;
        if (top == HOME_VIEW.name)
            return tap("出征");
        if (top == LEVEL_VIEW.name) {
            stage_ = app.roleModel->getRoleStats().last_stage_entry();
            begun_ = 0;
            player_.fights().waits(1);
            return;
        }
        app.scene->popView();
    }

    void until(const std::function<bool()>& moment)
    {
        constexpr int LONGEST = 4000;
        for (int i = 0; !moment(); i++) {
            if (i == LONGEST)
                throw std::runtime_error(
                    fmt::format("he stands about, with step {} due, before:\n{}", due(), player_.reads()));
            act();
        }
    }
    static int64_t due() { return app.guideModel->getLastGuideId(); }

private:
    void tap(std::string_view text) { player_.taps(text); }

    void follow(const GuideModel::Row& step)
    {
        int64_t id = step.id();
        if (closing_ == Closing::Before && closedIn_.insert(id).second)
            return close();
        bool isAtHome = app.scene->getTopViewName() == HOME_VIEW.name;
        if (closing_ == Closing::Away && !isAtHome && !isFighting() && closedIn_.insert(id).second)
            return lookAway();
        auto lesson = dynamic_cast<guide::GuidePanel*>(vz::Stage::get().root->find(
            [](vz::Node& node) { return dynamic_cast<guide::GuidePanel*>(&node) != nullptr; }));
        if (lesson && lesson->window().w > 0)
            vz::Stage::get().tap(lesson->window().center());
        else if (player_.sees("跳過"))
            player_.taps("跳過");
        else
            vz::Stage::get().tap(vz::Stage::get().center());
        player_.waits(.5);
        if (app.guideModel->activeStep() != &step && learnt.insert(id).second && closing_ == Closing::After)
            close();
    }

    static bool isToldHow()
    {
        return vz::Stage::get().root->find([](vz::Node& node) {
            auto picture = dynamic_cast<vz::Sprite*>(&node);
            return picture && picture->isSeen() && picture->path().ends_with("ui/arrow_up");
        }) != nullptr;
    }
    void grow()
    {
        for (auto step : {"一鍵強化", "升品", "進階", "升級"})
            if (player_.sees(step))
                return tap(step);
    }

    void close()
    {
        stage_ = 0;
        player_.restartsGame().signsIn();
    }

    void lookAway()
    {
        constexpr double LONG = 1900;
        player_.game->enterBackground();
        player_.waits(LONG);
        player_.game->enterForeground();
        player_.server->cut();
        player_.waits(6);
    }

    static bool isFighting() { return app.scene->getTopViewName() == BATTLE_VIEW.name; }

    /// Taps the heads. Where nothing is to be learnt, the rest of the fight needn't be seen.
    void fight()
    {
        constexpr int LONG = 120;
        bool isLesson =
            !due() || (due() > FIRST_FIGHT && due() <= FIRST_FIGHT_ENDS) ||
            vz::contains(std::initializer_list<int64_t>{SKILL_INTRO, SKILL, ENERGY, ULTIMATE, SPEED}, due());
        auto view = dynamic_cast<battle::BattleView*>(app.scene->getTopView());
        if (!isPatient && view && view->hasControls() && view->controls().isShowUI() && (!isLesson || ++begun_ > LONG))
            return view->directToEnd();
        for (float x = 196; x < 900; x += 128)
            vz::Stage::get().tap({x, 80});
    }

    Player& player_;
    Closing closing_;
    std::set<int64_t> closedIn_; // steps
    int64_t stage_ = 0;
    int begun_ = 0;
};

constexpr int64_t CHAPTER_4 = 13010;
constexpr int64_t FIRST_CALL = 1001; // a lesson

void reachTheFourthChapter(Closing closing)
{
    Player player({.learns = true});
    Pupil pupil(player, closing);
    pupil.until([&] { return player.role().stats().last_stage_entry() >= CHAPTER_4; });
    for (int64_t stage : pupil.lost)
        EXPECT_LE(pupil.lost.count(stage), 2) << "one step should do for " << stage;
    EXPECT_LE(pupil.lost.size(), 4);
    EXPECT_FALSE(app.guideModel->isOnGuiding()) << Pupil::due();
    for (int64_t step :
         {9010, 9020, 9030, 9050, 9060, 1003, 1006, 10110, 10150, 9901, 10190, 9906, 20100, 10005, 9907, 20001, 20011})
        EXPECT_TRUE(pupil.learnt.contains(step)) << step;
}

}

TEST(Lessons, LeadToTheFourthChapter)
{
    reachTheFourthChapter(Closing::Never);
}

TEST(Lessons, GoOnWhereTheGameWasClosed)
{
    reachTheFourthChapter(Closing::After);
}

TEST(Lessons, AreTakenUpAgainWhenTheGameWasClosedInThem)
{
    reachTheFourthChapter(Closing::Before);
}

TEST(Lessons, GoOnForWhoComesBackAfterHalfAnHour)
{
    reachTheFourthChapter(Closing::Away);
}

TEST(Lessons, WhetherToQuitIsAskedAboveThem)
{
    Player player({.learns = true});
    Pupil pupil(player);
    pupil.until([] { return app.guideModel->activeStep() && app.guideModel->activeStep()->id() == FIRST_CALL; });
    player.goesBack().waits(1);
    ASSERT_TRUE(player.sees("取消")) << player.reads();
    player.taps("取消").waits(1);
    EXPECT_FALSE(player.sees("取消"));
    player.goesBack().waits(1).goesBack().waits(1);
    EXPECT_FALSE(player.sees("取消")) << "asked again, it goes";
    EXPECT_EQ(app.guideModel->activeStep()->id(), FIRST_CALL);
}

TEST(Lessons, DoNothingForAScreenThatHasGone)
{
    Player player({.learns = true});
    Pupil pupil(player);
    auto isOn = [] { return app.guideModel->activeStep() && app.guideModel->activeStep()->id() == FIRST_CALL; };
    pupil.until(isOn);
    bool isClicked = false;
    auto control = app.scene->getTopView()->add<vz::Node>({}, vz::Size{10, 10});
    app.guideModel->setCheckPoint(FIRST_CALL, control, 0, [&] { isClicked = true; });
    control->remove();
    pupil.until([&] { return !isOn(); });
    EXPECT_FALSE(isClicked);
}

namespace {

/// Compares what was seen of the campaign's fights with what the server says.
struct Witness : vz::Owner
{
    Witness()
    {
        listen(app.events, FIGHT_END, [this](const FightEnd& fight) {
            auto view = dynamic_cast<battle::BattleView*>(app.scene->getView(BATTLE_VIEW.name));
            if (!view || fight.fightType != FIGHT_TYPE_LEVEL)
                return;
            SCOPED_TRACE(fight.param->stage_entry);
            auto &seen = view->model().results().back(), &told = fight.fightResults.back();
            EXPECT_EQ(seen.tick(), told.tick());
            EXPECT_EQ(seen.star(), told.star());
            EXPECT_FALSE(told.upload());
            fights[fight.param->stage_entry] = fight;
            count++;
        });
    }
    std::map<int64_t, FightEnd> fights; // by stage
    int count = 0;
};

}

TEST(Lessons, InFightsAreKnownToTheServerAndToWhoeverSeesThemAgain)
{
    constexpr int64_t SKILL_STAGE = 10030, CHAPTER_2 = 11010;
    Witness witness;
    Player player({.learns = true});
    Pupil(player).until([&] { return player.role().stats().last_stage_entry() >= CHAPTER_2; });
    ASSERT_EQ(witness.count, 5);

    auto lesson = witness.fights.at(SKILL_STAGE);
    app.roleModel->replayFight(lesson.fightResults, *lesson.param);
    player.waitsFor([&] { return witness.count > 5; }, 100);
}

TEST(Lessons, InFightsComeInTimeHoweverStrongTheTeamIs)
{
    constexpr int64_t SKILL_STAGE = 10030, ULTIMATE_STAGE = 10040, FIRST = 3011, SECOND = 1031;
    constexpr int NOTHING = -1;
    struct
    {
        int64_t stage, step;
        int slot; // of the spell that is learnt; only his first hero can learn a skill
        std::vector<int64_t> heroes;
        int64_t level;
    } const TEAMS[] = {{SKILL_STAGE, SKILL_INTRO, logic::SPELL_INDEX_SKILL, {FIRST}, 1},
                       {SKILL_STAGE, SKILL_INTRO, logic::SPELL_INDEX_SKILL, {FIRST, SECOND, 2091, 3021, 4011}, 40},
                       {SKILL_STAGE, SKILL_INTRO, NOTHING, {SECOND, 2091}, 2},
                       {ULTIMATE_STAGE, ENERGY, logic::SPELL_INDEX_SUPER, {FIRST}, 1},
                       {ULTIMATE_STAGE, ENERGY, logic::SPELL_INDEX_SUPER, {FIRST, SECOND, 2091, 3021, 4011}, 40},
                       {ULTIMATE_STAGE, ENERGY, logic::SPELL_INDEX_SUPER, {SECOND, 2091}, 20},
                       {ULTIMATE_STAGE, ENERGY, logic::SPELL_INDEX_SUPER, {FIRST, 2091, 3041, SECOND}, 2}};
    for (auto& [stage, step, slot, heroes, level] : TEAMS) {
        SCOPED_TRACE(fmt::format("{} with {} of level {}", stage, heroes.size(), level));
        Player player({.prepare = [&](server::Player& role) {
            server::passAllStages(role);
            for (auto& record : *role.state.change<msg::QueryMyselfStageRes>().mutable_stages())
                if (record.entry() >= stage)
                    record.set_star(0);
            auto& units = *server::lineupOf(role, LINEUP_TYPE_MAIN).mutable_units();
            units.Clear();
            for (int64_t hero : heroes) {
                (role.hero(hero) ? *role.changeHero(hero) : role.addHero(hero)).set_level(level);
                units.Add(hero);
            }
        }});
        app.guideModel->setEnabled(true, false);
        app.guideModel->setLastGuideId(step);
        player.fights(stage);

        Witness witness;
        witness.listen(app.events, FIGHT_END, [&](const FightEnd& end) {
            EXPECT_GT(end.fightResults[0].star(), 0) << "nobody went on fighting";
            auto& commands = end.fightResults[0].commands();
            EXPECT_EQ(slot != NOTHING, std::ranges::any_of(commands, [slot = slot](auto& command) {
                          return command.flag() == logic::OP_FLAG_SPELL && command.spell() == slot;
                      }));
        });
        Pupil pupil(player);
        pupil.isPatient = true;
        for (int i = 0; i < 500 && !witness.count; i++)
            pupil.act();
        EXPECT_EQ(witness.count, 1);
    }
}

/// A fight that is only watched goes on, and so does each one after that.
TEST(Lessons, RemindOnceThatHeroesWaitForAWord)
{
    constexpr int64_t REMINDER = 9908, ROAD_IS_OVER = 9999999;
    Player player(
        {.level = 6, .prepare = [](server::Player& role) { role.changeStats().set_play_guides(R"({"10190":1})"); }});
    app.guideModel->setEnabled(true, false);
    app.guideModel->setLastGuideId(ROAD_IS_OVER);
    Pupil pupil(player);
    struct
    {
        bool isWatched;
        int reminders;
    } const FIGHTS[] = {{true, 0}, {false, 1}, {false, 0}};
    for (auto& [isWatched, expected] : FIGHTS) {
        SCOPED_TRACE(fmt::format("{} {}", isWatched, expected));
        auto fight = duel(player, {THEIRS, THEIRS});
        fight->fight_arg.mutable_options(0)->set_reporter_mode(isWatched);
        app.scene->openView(BATTLE_VIEW, fight);
        auto& view = dynamic_cast<battle::BattleView&>(*app.scene->getTopView());
        player.waitsFor([&] { return view.isFighting(); });
        int reminders = 0;
        while (player.waits(.5), view.isFighting()) {
            auto step = app.guideModel->activeStep();
            if (!step)
                continue;
            EXPECT_EQ(step->id(), REMINDER);
            reminders++;
            int ticks = view.model().battle()->ticks;
            player.waits(3);
            EXPECT_EQ(view.model().battle()->ticks, ticks) << "it waits until he has read it";
            pupil.act();
        }
        EXPECT_EQ(reminders, expected);
        auto hasCast = [](auto& wave) {
            return std::ranges::any_of(wave.commands(), [](auto& one) { return one.flag() == logic::OP_FLAG_SPELL; });
        };
        EXPECT_EQ(std::ranges::any_of(view.model().results(), hasCast), reminders > 0) << "the hero he has tapped";
    }
}

/// After the road's lessons: who is ready to come, and that the team has room for her.
TEST(Lessons, LeadTheNextHeroIntoTheTeam)
{
    constexpr int64_t HEALER = 2011, ROAD_IS_OVER = 9999999;
    Player player({.has = {{HEALER, 30}}, .level = 10, .prepare = [](server::Player& role) {
                       role.changeStats().set_play_guides(R"({"10190":1,"1000":1})");
                   }});
    app.guideModel->setEnabled(true, false);
    app.guideModel->setLastGuideId(ROAD_IS_OVER);
    Pupil pupil(player);
    auto follows = [&](int64_t step) {
        player.waitsFor([] { return app.guideModel->activeStep() != nullptr; });
        EXPECT_EQ(app.guideModel->activeStep()->id(), step);
        pupil.act();
    };
    player.opens(LEVEL_VIEW, {}).tapsPicture("ui/round");
    follows(30000);
    player.taps("可召喚").waits(2).taps("點一下").waits(1).tapsPicture("ui/round");
    follows(30001);
    follows(30005);
    player.waits(1).tapsPicture("ui/round").waits(2);
    EXPECT_TRUE(app.roleModel->isLineHero(HEALER));
}
