/*
 * Plays the tutorial through the real screens and checks that its lessons come, survive
 * interruptions and never block the player. TutorialPlayer looks at the screen in each call of act
 * and chooses one thing to do, and playUntil repeats that until a condition holds. FightChecker
 * listens for the end of campaign fights and compares what was shown with the server's result. The
 * later tests don't play that far: they prepare a player on the server, switch the lessons on, set
 * the last step and expect a certain lesson next. The state of the lessons is in the global
 * app.guideModel, so it has to be set after the Player is made and before the screen is opened.
 */
#include "app/manager/constants/items.h"
#include "app/manager/events/fight.h"
#include "app/manager/screens/battle.h"
#include "app/manager/screens/campaign.h"
#include "app/manager/screens/heroes.h"
#include "app/manager/screens/home.h"
#include "app/manager/screens/lineup.h"
#include "app/manager/screens/recruit.h"
#include "app/models/RoleModel.h"
#include "app/models/guide/GuideModel.h"
#include "app/views/battle/BattleView.h"
#include "app/views/guide/GuidePanel.h"
#include "battle_view.h"
#include "server/campaign.h"
#include "server/lineup.h"
#include "table/functions.pb.h"
#include "team_fight.h"
#include "vz/Sprite.h"
#include "vz/Stage.h"
#include "vz/ranges.h"
#include <gtest/gtest.h>
#include <set>

namespace {

// Steps of the lessons in fights. TutorialPlayer::fight looks for them in the last step, to tell
// whether a fight may be skipped.
constexpr int64_t SKILL_INTRO = 900041, SKILL = 9901, ENERGY = 9902, ULTIMATE = 9906, SPEED = 9907;
constexpr int64_t FIRST_FIGHT = 9000, FIRST_FIGHT_ENDS = 9060;
constexpr int64_t AFTER_LAST_STEP = 9999999; // no lesson of the tutorial is left
constexpr vz::Vec2 TEAM_SPELLS{1080, 263};   // the button in the line-up

/// Whether and when the game is interrupted once in each lesson: it is closed while the lesson points at something
/// (Before) or as soon as the player has followed (After), or it is in the background for half an hour and loses its
/// connection (Away).
enum class Interruption { Never, Before, After, Away };

/// Plays through the tutorial: follows the lessons, and between them passes the campaign's stages. After a defeat it
/// strengthens a hero as the game proposes.
class TutorialPlayer
{
public:
    explicit TutorialPlayer(Player& player, Interruption interruption = Interruption::Never)
        : player_(player), interruption_(interruption)
    {}

    // Steps that were gone half a second after this player had tapped them.
    std::set<int64_t> completed;
    // A multiset, since a stage that is lost twice has to count twice.
    std::multiset<int64_t> lost; // ids of stages
    // If set, fights are never cut short, so that the heroes really get their taps.
    bool watchesFights = false;

    /// Does the next step, after half a second.
    void act()
    {
        player_.waits(.5);
        // A lesson goes before everything else. The branches below are tried in order, and their
        // order matters.
        if (auto step = app.guideModel->activeStep())
            return follow(*step);
        if (player_.sees("跳過") && !isFighting())
            return tap("跳過");
        auto top = app.scene->getTopViewName();
        // Has to be tried before the plain "繼續" below, which would close the result without
        // following the advice to strengthen a hero.
        if (player_.sees("繼續") && top == BATTLE_VIEW.name && hasAdvice())
            return static_cast<void>(player_.tapsPicture("ui/arrow_up"));
        if (player_.sees("繼續"))
            return tap("繼續");
        // Doesn't return: after one improvement it goes on to the end, where the hero screen is
        // closed, since top still has its name.
        if (top == HERO_VIEW.name)
            strengthen();
        if (top == BATTLE_VIEW.name)
            return fight();
        // The fight is over when this is reached. A stage that the server doesn't count as passed
        // was lost, and the 0 below keeps it from being counted again.
        if (stage_ && !server::isPassed(player_.role(), stage_))
            lost.insert(stage_);
        stage_ = 0;
        if (top == HOME_VIEW.name)
            return tap("出征");
        if (top == LEVEL_VIEW.name) {
            // Remembered before the fight, because the entry moves on after a victory.
            stage_ = app.roleModel->getRoleStats().last_stage_entry();
            turns_ = 0;
            player_.fights().waits(1);
            return;
        }
        // Any other screen is closed, which leads back to one that is known here.
        app.scene->popView();
    }

    void playUntil(const std::function<bool()>& isReached)
    {
        // Each call of act waits at least half a second, so this is more than 2000 seconds of game
        // time. Then it throws, with the step and the visible text, instead of hanging.
        constexpr int LONGEST = 4000;
        for (int i = 0; !isReached(); i++) {
            if (i == LONGEST)
                throw std::runtime_error(fmt::format("stuck at step {} before:\n{}", lastStep(), player_.reads()));
            act();
        }
    }
    static int64_t lastStep() { return app.guideModel->getLastGuideId(); }

    /// Taps what the lesson points at.
    void tapLesson()
    {
        // Searches the whole stage for the panel, since a lesson can lie over any screen. A window
        // of width 0 points at nothing; then "跳過" or the middle of the screen is tapped to go on.
        auto lesson = dynamic_cast<guide::GuidePanel*>(vz::Stage::get().root->find(
            [](vz::Node& node) { return dynamic_cast<guide::GuidePanel*>(&node) != nullptr; }));
        if (lesson && lesson->window().w > 0)
            vz::Stage::get().tap(lesson->window().center());
        else if (player_.sees("跳過"))
            player_.taps("跳過");
        else
            vz::Stage::get().tap(vz::Stage::get().center());
    }

private:
    void tap(std::string_view text) { player_.taps(text); }

    void follow(const GuideModel::Row& step)
    {
        int64_t id = step.id();
        // insert succeeds only the first time. After the restart the same step comes again and is
        // followed, otherwise the game would be closed forever.
        if (interruption_ == Interruption::Before && interruptedIn_.insert(id).second)
            return close();
        bool isAtHome = app.scene->getTopViewName() == HOME_VIEW.name;
        // insert comes last, so a step is marked only if the game really goes to the background.
        // One that is met at home or in a fight can still be interrupted elsewhere.
        if (interruption_ == Interruption::Away && !isAtHome && !isFighting() && interruptedIn_.insert(id).second)
            return waitInBackground();
        tapLesson();
        player_.waits(.5);
        // The step is recorded in every mode, because the interruption is tested last. A step that
        // comes again after the restart doesn't close the game a second time.
        if (app.guideModel->activeStep() != &step && completed.insert(id).second &&
            interruption_ == Interruption::After)
            close();
    }

    static bool hasAdvice()
    {
        return vz::Stage::get().root->find([](vz::Node& node) {
            auto picture = dynamic_cast<vz::Sprite*>(&node);
            // Hidden pictures don't count, as the arrow may be on the stage without being shown.
            return picture && picture->isSeen() && picture->path().ends_with("ui/arrow_up");
        }) != nullptr;
    }
    void strengthen()
    {
        // One tap for each visit, on the first of these buttons that is there.
        for (auto step : {"一鍵強化", "升品", "進階", "升級"})
            if (player_.sees(step))
                return tap(step);
    }

    void close()
    {
        // A fight that ends because the game is closed is not a defeat and must not get into lost.
        stage_ = 0;
        player_.restartsGame().signsIn();
    }

    void waitInBackground()
    {
        // In seconds: a little more than the 1800 of half an hour.
        constexpr double LONG = 1900;
        player_.game->enterBackground();
        player_.waits(LONG);
        player_.game->enterForeground();
        // The connection breaks only after the return, and the game gets 6 seconds to notice and
        // to sign in again.
        player_.server->cut();
        player_.waits(6);
    }

    static bool isFighting() { return app.scene->getTopViewName() == BATTLE_VIEW.name; }

    /// Taps the heroes' portraits. Skips the rest of a fight without a lesson.
    void fight()
    {
        constexpr int LONG = 120;
        // Judged by the last step and not by the active one, since a fight with lessons also has
        // moments without any. 0 is the very first fight, before any step.
        bool isLesson =
            !lastStep() || (lastStep() > FIRST_FIGHT && lastStep() <= FIRST_FIGHT_ENDS) ||
            vz::contains(std::initializer_list<int64_t>{SKILL_INTRO, SKILL, ENERGY, ULTIMATE, SPEED}, lastStep());
        auto view = dynamic_cast<battle::BattleView*>(app.scene->getTopView());
        // A fight without a lesson is cut short as soon as its controls are shown. One with a
        // lesson gets 120 calls, and the next one ends it, so that a missing lesson can't hold up
        // the test.
        if (!watchesFights && view && view->hasControls() && view->controls().isShowUI() &&
            (!isLesson || ++turns_ > LONG))
            return view->directToEnd();
        // Six places, from 196 in steps of 128 up to 836. Taps on places without a hero are
        // accepted.
        for (float x = 196; x < 900; x += 128)
            vz::Stage::get().tap({x, 80});
    }

    Player& player_;
    Interruption interruption_;
    std::set<int64_t> interruptedIn_; // ids of steps
    int64_t stage_ = 0;               // the one that is being fought
    // Set to 0 when act starts a stage.
    int turns_ = 0;                   // calls of `fight` while there is a lesson
};

constexpr int64_t CHAPTER_4 = 13010;
constexpr int64_t FIRST_RECRUITMENT = 1001; // a lesson

void playToChapter4(Interruption interruption)
{
    Player player({.hasTutorial = true});
    TutorialPlayer learner(player, interruption);
    // Reads the server's record of the player, so a stage counts only when the server knows of it.
    learner.playUntil([&] { return player.role().stats().last_stage_entry() >= CHAPTER_4; });
    // Two defeats at one stage are accepted, three are not, and in the whole run there may be
    // four.
    for (int64_t stage : learner.lost)
        EXPECT_LE(learner.lost.count(stage), 2) << "one improvement should be enough for stage " << stage;
    EXPECT_LE(learner.lost.size(), 4);
    EXPECT_FALSE(app.guideModel->isOnGuiding()) << TutorialPlayer::lastStep();
    // The lessons that everybody gets until then. data/lists/guide.txt has their texts.
    for (int64_t step :
         {9010, 9020, 9030, 9050, 9060, 1003, 1006, 10110, 10150, 9901, 10190, 9906, 20100, 10005, 9907, 20001, 20011})
        EXPECT_TRUE(learner.completed.contains(step)) << step;
}

}

TEST(Lessons, LeadToChapter4)
{
    playToChapter4(Interruption::Never);
}

TEST(Lessons, ContinueAfterTheGameWasClosed)
{
    playToChapter4(Interruption::After);
}

TEST(Lessons, RepeatWhenTheGameWasClosedInThem)
{
    playToChapter4(Interruption::Before);
}

TEST(Lessons, ContinueAfterHalfAnHourInTheBackground)
{
    playToChapter4(Interruption::Away);
}

TEST(Lessons, LeaveTheQuitDialogUsable)
{
    Player player({.hasTutorial = true});
    TutorialPlayer learner(player);
    // Stops while the lesson is on the screen, without following it.
    learner.playUntil(
        [] { return app.guideModel->activeStep() && app.guideModel->activeStep()->id() == FIRST_RECRUITMENT; });
    // The back key must reach the game although a lesson is shown, and its dialog must take taps.
    player.goesBack().waits(1);
    ASSERT_TRUE(player.sees("取消")) << player.reads();
    player.taps("取消").waits(1);
    EXPECT_FALSE(player.sees("取消"));
    // The first time opens the dialog again, the second time closes it.
    player.goesBack().waits(1).goesBack().waits(1);
    EXPECT_FALSE(player.sees("取消")) << "going back closes the dialog";
    EXPECT_EQ(app.guideModel->activeStep()->id(), FIRST_RECRUITMENT);
}

TEST(Lessons, LeaveTheMessageAboutALostConnectionUsable)
{
    Player player({.hasTutorial = true});
    TutorialPlayer learner(player);
    learner.playUntil(
        [] { return app.guideModel->activeStep() && app.guideModel->activeStep()->id() == FIRST_RECRUITMENT; });
    // Refusing before the cut keeps the game from reconnecting; after 40 seconds it must have
    // given up and said so.
    player.server->refuseConnections(true);
    player.server->cut();
    player.waits(40);
    ASSERT_TRUE(player.sees("怎麼樣都連不上")) << player.reads();
    player.taps("確定").waits(2);
    EXPECT_FALSE(player.sees("怎麼樣都連不上"));
}

/// This device had no connection meanwhile, so nobody told it.
TEST(Lessons, AreNotRepeatedAfterAnotherDevice)
{
    constexpr int64_t SAVED_AT_THE_END = 100000;
    Player player({.hasTutorial = true});
    TutorialPlayer learner(player);
    learner.playUntil(
        [] { return app.guideModel->activeStep() && app.guideModel->activeStep()->id() == FIRST_RECRUITMENT; });
    // Cut first, so that the change on the server can't be sent to this device.
    player.server->cut();
    player.changes([](server::Player& role) { role.changeStats().set_last_guide_id(SAVED_AT_THE_END); });
    // The game asks for a new sign-in, and must then take the last step from the server instead of
    // its own.
    player.waits(6).taps("確定").signsIn();
    EXPECT_FALSE(app.guideModel->isOnGuiding());
}

TEST(Lessons, IgnoreRemovedControls)
{
    Player player({.hasTutorial = true});
    TutorialPlayer learner(player);
    auto isOn = [] { return app.guideModel->activeStep() && app.guideModel->activeStep()->id() == FIRST_RECRUITMENT; };
    learner.playUntil(isOn);
    bool isClicked = false;
    // A stand-alone control, registered as the target of the lesson and removed before the lesson
    // can use it.
    auto control = app.scene->getTopView()->add<vz::Node>({}, vz::Size{10, 10});
    app.guideModel->setCheckPoint(FIRST_RECRUITMENT, control, 0, [&] { isClicked = true; });
    control->remove();
    // The lesson must still be passable with its usual control, and the callback of the removed
    // one must stay silent.
    learner.playUntil([&] { return !isOn(); });
    EXPECT_FALSE(isClicked);
}

namespace {

/// Compares each fight of the campaign as the game has shown it with the server's result.
struct FightChecker : vz::Owner
{
    FightChecker()
    {
        listen(app.events, FIGHT_END, [this](const FightEnd& fight) {
            // Fights that aren't on the screen, or aren't part of the campaign, are neither
            // compared nor counted.
            auto view = battleView();
            if (!view || fight.fightType != FIGHT_TYPE_LEVEL)
                return;
            SCOPED_TRACE(fight.param->stage_entry);
            // Both lists have one result for each wave, and the last ones are compared.
            auto &seen = view->model().results().back(), &result = fight.fightResults.back();
            EXPECT_EQ(seen.tick(), result.tick());
            EXPECT_EQ(seen.star(), result.star());
            EXPECT_FALSE(result.upload());
            // A second fight at the same stage replaces the first here, while count includes both.
            fights[fight.param->stage_entry] = fight;
            count++;
        });
    }
    std::map<int64_t, FightEnd> fights; // by stage
    int count = 0;
};

}

TEST(Lessons, InFightsMatchTheServersResult)
{
    constexpr int64_t SKILL_STAGE = 10030, CHAPTER_2 = 11010;
    // Made before the player, so that it hears of the first fight too.
    FightChecker checker;
    Player player({.hasTutorial = true});
    TutorialPlayer(player).playUntil([&] { return player.role().stats().last_stage_entry() >= CHAPTER_2; });
    // One fight for each stage before chapter 2; a defeat on the way would make it more.
    ASSERT_EQ(checker.count, 5);

    // A copy, because the end of the replay writes to the same entry of the map.
    auto lesson = checker.fights.at(SKILL_STAGE);
    app.roleModel->replayFight(lesson.fightResults, *lesson.param);
    // The replay is checked by the listener above, which compares it with the server's result
    // again.
    player.waitsFor([&] { return checker.count > 5; }, 100);
}

TEST(Lessons, InFightsWorkForWeakAndStrongTeams)
{
    constexpr int64_t SKILL_STAGE = 10030, ULTIMATE_STAGE = 10040, FIRST = 3011, SECOND = 1031;
    constexpr int NOTHING = -1;
    struct
    {
        int64_t stage, step;
        // NOTHING for a team without that hero: then the spell must not be among the commands.
        int slot; // of the spell that the lesson explains; only the first hero has a lesson for his skill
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
            // Takes the stars from this stage and the later ones. With 10030 the stages before it
            // stay passed, and 10030 is the next to fight.
            for (auto& record : *role.state.change<msg::QueryMyselfStageRes>().mutable_stages())
                if (record.entry() >= stage)
                    record.set_star(0);
            // Leaves exactly the listed heroes in the line-up, in this order; those whom the
            // player lacks are added.
            auto& units = *server::lineupOf(role, LINEUP_TYPE_MAIN).mutable_units();
            units.Clear();
            for (int64_t hero : heroes) {
                (role.hero(hero) ? *role.changeHero(hero) : role.addHero(hero)).set_level(level);
                units.Add(hero);
            }
        }});
        app.guideModel->setEnabled(true, false);
        // The lessons go on from here, and TutorialPlayer::fight sees from this step that the
        // fight has one.
        app.guideModel->setLastGuideId(step);
        player.fights(stage);

        FightChecker checker;
        checker.listen(app.events, FIGHT_END, [&](const FightEnd& end) {
            EXPECT_GT(end.fightResults[0].star(), 0) << "the fight was given up";
            auto& commands = end.fightResults[0].commands();
            // Both must be true or both false: the spell was cast by the player exactly when a
            // lesson for it is expected.
            EXPECT_EQ(slot != NOTHING, std::ranges::any_of(commands, [slot = slot](auto& command) {
                          return command.flag() == logic::OP_FLAG_SPELL && command.spell() == slot;
                      }));
        });
        TutorialPlayer learner(player);
        learner.watchesFights = true;
        // Ends at the first fight that is over, or after 500 calls, in which case the count below
        // fails.
        for (int i = 0; i < 500 && !checker.count; i++)
            learner.act();
        EXPECT_EQ(checker.count, 1);
    }
}

/// Replays show no reminder, and live fights only the first time.
TEST(Lessons, RemindOnceToCastUltimates)
{
    constexpr int64_t REMINDER = 9908;
    Player player(
        {.level = 6, .prepare = [](server::Player& role) { role.changeStats().set_play_guides(R"({"10190":1})"); }});
    app.guideModel->setEnabled(true, false);
    app.guideModel->setLastGuideId(AFTER_LAST_STEP);
    TutorialPlayer learner(player);
    struct
    {
        bool isReplay;
        int reminders;
    } const FIGHTS[] = {{true, 0}, {false, 1}, {false, 0}};
    // The order is part of the test: the replay comes first and must not use up the reminder, the
    // first live fight shows it, and the second doesn't.
    for (auto& [isReplay, expected] : FIGHTS) {
        SCOPED_TRACE(fmt::format("{} {}", isReplay, expected));
        auto fight = testFight(player, {ENEMY_HEROES, ENEMY_HEROES});
        fight->fight_arg.mutable_options(0)->set_reporter_mode(isReplay);
        app.scene->openView(BATTLE_VIEW, fight);
        auto& view = dynamic_cast<battle::BattleView&>(*app.scene->getTopView());
        player.waitsFor([&] { return view.isFighting(); });
        int reminders = 0;
        // The comma waits first and then looks, so each pass takes half a second and the loop ends
        // with the fight.
        while (player.waits(.5), view.isFighting()) {
            auto step = app.guideModel->activeStep();
            if (!step)
                continue;
            EXPECT_EQ(step->id(), REMINDER);
            reminders++;
            // The same tick after 3 seconds shows that the battle stands still.
            int ticks = view.model().battle()->ticks;
            player.waits(3);
            EXPECT_EQ(view.model().battle()->ticks, ticks) << "the fight pauses during the reminder";
            learner.act();
        }
        EXPECT_EQ(reminders, expected);
        auto hasCast = [](auto& wave) {
            return std::ranges::any_of(wave.commands(),
                                       [](auto& command) { return command.flag() == logic::OP_FLAG_SPELL; });
        };
        // act is called only during a reminder, so without one nobody taps a portrait, and no
        // spell may be among the commands.
        EXPECT_EQ(std::ranges::any_of(view.model().results(), hasCast), reminders > 0) << "the tapped hero casts";
    }
}

/// The lessons after the tutorial: a hero can be recruited, and the team has room for her.
TEST(Lessons, AddTheNextHeroToTheTeam)
{
    constexpr int64_t HEALER = 2011;
    Player player({.has = {{HEALER, 30}}, .level = 10, .prepare = [](server::Player& role) {
                       role.changeStats().set_play_guides(R"({"1000":1})");
                   }});
    app.guideModel->setEnabled(true, false);
    constexpr int64_t DRINK = 10190; // skipped when the player's hero needs no potion any more
    app.guideModel->setLastGuideId(DRINK);
    // Skipping the step and waiting before the tutorial is set to its end gives the game time to
    // record that this lesson was left out.
    app.guideModel->skipStep(DRINK);
    player.waits(3);
    app.guideModel->setLastGuideId(AFTER_LAST_STEP);
    TutorialPlayer learner(player);
    // Waits for a lesson, checks that it is the right one, and follows it, so the calls below have
    // to be in the order of the lessons.
    auto expectStep = [&](int64_t step) {
        player.waitsFor([] { return app.guideModel->activeStep() != nullptr; });
        EXPECT_EQ(app.guideModel->activeStep()->id(), step);
        learner.act();
    };
    player.opens(LEVEL_VIEW, {}).tapsPicture("ui/round");
    constexpr int64_t CALL_HER = 30000, PLACE_IS_FREE = 30001, COME_IN = 30005; // lessons
    expectStep(CALL_HER);
    player.taps("當歸").waits(2).taps("點一下").waits(1).tapsPicture("ui/round");
    expectStep(PLACE_IS_FREE);
    expectStep(COME_IN);
    player.waits(1).tapsPicture("ui/round").waits(2);
    // The line-up as the game knows it must contain her now.
    EXPECT_TRUE(app.roleModel->isLineHero(HEALER));
}

/// Even if the lesson that they follow was left out, like that on potions by a player who has fought on.
TEST(Lessons, ComeAfterTheTutorialWhateverWasLeftOutOfIt)
{
    constexpr int64_t COLLECTION = 1000, SAVED_AT_THE_END = 100000;
    Player player(
        {.level = 10, .prepare = [](server::Player& role) { role.changeStats().set_last_guide_id(SAVED_AT_THE_END); }});
    // play_guides stays unset here, unlike in the tests above, so no earlier lesson is marked as
    // done. The collection lesson has to come all the same.
    app.guideModel->setEnabled(true, false);
    player.opens(LEVEL_VIEW, {}).tapsPicture("ui/round").waits(2);
    ASSERT_TRUE(app.guideModel->activeStep());
    EXPECT_EQ(app.guideModel->activeStep()->id(), COLLECTION);
}

/// The player taps again and again while the line-up is loading. A hasty one taps a card before the lesson comes.
TEST(Lessons, AddHeroesOnASlowConnection)
{
    constexpr int64_t COME_IN = 10150, GO_OUT = 10004;
    constexpr vz::Vec2 SECOND_CARD{257, 100};
    for (bool isHasty : {false, true}) {
        SCOPED_TRACE(isHasty);
        Player player({.level = 10, .prepare = [](server::Player& role) {
                           for (int64_t hero : {1031, 2021})
                               role.addHero(hero);
                       }});
        app.guideModel->setEnabled(true, false);
        app.guideModel->setLastGuideId(COME_IN);
        TutorialPlayer learner(player);
        // Replies are late by .6 seconds, so the first taps find a line-up that is still loading:
        // about 8 of them with a pause of .07, and 3 with .2.
        player.server->delay(.6);
        app.scene->pushView(LINE_VIEW, {});
        double pause = isHasty ? .07 : .2;
        for (double time = 0; time < 8 && TutorialPlayer::lastStep() != GO_OUT; time += pause) {
            player.waits(pause);
            // While no lesson is shown the patient player does nothing, and the hasty one taps a
            // card.
            if (app.guideModel->activeStep())
                learner.tapLesson();
            else if (isHasty)
                vz::Stage::get().tap(SECOND_CARD);
        }
        // Time for the last change of the line-up to reach the server, whose record is checked
        // next.
        player.waits(2);
        for (int64_t hero : {1031, 2021})
            EXPECT_TRUE(vz::contains(player.role().info().units(), hero)) << hero;
    }
}

/// The back key closes the screen at which the lesson points.
TEST(Lessons, ComeAgainWhenThePlayerGoesBack)
{
    constexpr int64_t OPEN_TEAM_SPELLS = 30002;
    Player player(
        {.level = 12, .prepare = [](server::Player& role) { role.changeStats().set_play_guides(R"({"10190":1})"); }});
    app.guideModel->setEnabled(true, false);
    app.guideModel->setLastGuideId(AFTER_LAST_STEP);
    // The second visit shows that leaving the screen didn't mark the lesson as done.
    for (int visit = 0; visit < 2; visit++) {
        player.opens(LINE_VIEW, {}).waits(1);
        ASSERT_TRUE(app.guideModel->activeStep());
        EXPECT_EQ(app.guideModel->activeStep()->id(), OPEN_TEAM_SPELLS);
        player.goesBack().waits(1);
        TutorialPlayer(player).tapLesson();
    }
}

/// The line-up comes late, and he goes back before his heroes are there.
TEST(Lessons, LeadBackToTheLineUpThatThePlayerLeftBeforeThem)
{
    constexpr int64_t SMITH = 2021;
    constexpr vz::Vec2 BACK{1103, 609};
    // The step of the lesson that was interrupted, and the earlier step that has to lead him back
    // to the line-up.
    for (auto [comeIn, lineUp] : {std::pair(10150, 10130), {20011, 20000}}) {
        SCOPED_TRACE(comeIn);
        Player player({.level = 10, .prepare = [](server::Player& role) { role.addHero(SMITH); }});
        app.guideModel->setEnabled(true, false);
        app.guideModel->setLastGuideId(comeIn);
        player.server->delay(1);
        app.scene->pushView(LINE_VIEW, {});
        // Belongs to the delay of 1 second above: the screen must be open and the heroes not yet
        // there. Change both together.
        player.waits(1.35);
        vz::Stage::get().tap(BACK);
        player.waitsFor([] { return app.guideModel->activeStep() != nullptr; });
        EXPECT_EQ(app.guideModel->activeStep()->id(), lineUp);
    }
}

/// Also after the game was closed there.
TEST(Lessons, GoOnWhenTheTeamSpellsOpen)
{
    constexpr int64_t UPGRADE = 30003;
    // The lesson that points at the button is marked as done, so opening the team spells must be
    // enough to bring the next one.
    Player player(
        {.level = 12, .prepare = [](server::Player& role) { role.changeStats().set_play_guides(R"({"30002":1})"); }});
    app.guideModel->setEnabled(true, false);
    app.guideModel->setLastGuideId(AFTER_LAST_STEP);
    player.opens(LINE_VIEW, {});
    vz::Stage::get().tap(TEAM_SPELLS);
    player.waits(1);
    ASSERT_TRUE(app.guideModel->activeStep());
    EXPECT_EQ(app.guideModel->activeStep()->id(), UPGRADE);
}

/// A hasty player opens the team spells, or the order of the ultimates, before the cards have come to which the lesson
/// points.
TEST(Lessons, WaitUntilTheLineUpIsShownAgain)
{
    constexpr int64_t COME_IN = 20011, GO_BACK = 20050;
    constexpr vz::Vec2 ULTIMATES{984, 263}, BACK{1103, 609}, BESIDE_THE_PANEL{568, 450};
    auto isShown = [](int64_t step) {
        return app.guideModel->activeStep() && app.guideModel->activeStep()->id() == step;
    };
    // A button that covers the line-up, and the place to tap to get back from what it opens.
    for (auto [button, wayBack] : {std::pair(TEAM_SPELLS, BACK), std::pair(ULTIMATES, BESIDE_THE_PANEL)}) {
        SCOPED_TRACE(button.x);
        Player player({.level = 12, .prepare = [](server::Player& role) { role.addHero(1031); }});
        app.guideModel->setEnabled(true, false);
        app.guideModel->setLastGuideId(COME_IN);
        app.scene->pushView(LINE_VIEW, {});
        // Long enough for the screen to open, but too short for the cards that the lesson needs.
        player.waits(.35);
        vz::Stage::get().tap(button);
        player.waits(3);
        EXPECT_FALSE(isShown(COME_IN)) << "it would point at nothing, and nobody could go on";
        vz::Stage::get().tap(wayBack);
        player.waitsFor([&] { return isShown(COME_IN); }).waits(.5);
        TutorialPlayer(player).tapLesson();
        // The next lesson comes only if the tap has hit a card, so the lesson pointed at the right
        // place.
        player.waitsFor([&] { return isShown(GO_BACK); });
    }
}

/// The lesson stays on the button, and nobody has to pay for it.
TEST(Lessons, OpenTheAwakeningBoxForFree)
{
    constexpr vz::Vec2 BESIDE_BUTTON{900, 500};
    for (bool isFree : {true, false}) {
        SCOPED_TRACE(isFree);
        Player player({.has = {{ITEM_DIAMOND_ENTRY, 500}}, .level = 24, .prepare = [](server::Player& role) {
                           role.changeStats().set_play_guides(R"({"10190":1,"1000":1,"1400":1})");
                       }});
        // Uses up the free opening beforehand, so that the box would cost something when the
        // lesson could come.
        if (!isFree)
            player.opens(AWAKEN_BOX_VIEW).taps("開啟1次").waits(5).taps("點一下").waits(1).goesBack().waits(1);
        app.guideModel->setEnabled(true, false);
        app.guideModel->setLastGuideId(AFTER_LAST_STEP);
        player.taps("商店").waits(1);
        TutorialPlayer(player).tapLesson(); // which leads to the box
        player.waits(1);
        // A tap outside the button must not end the lesson.
        vz::Stage::get().tap(BESIDE_BUTTON);
        player.waits(1);
        // The lesson may stand on the button only while the box is free. The diamonds must be
        // untouched in both cases.
        EXPECT_EQ(app.guideModel->activeStep() != nullptr, isFree);
        EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 500);
    }
}
