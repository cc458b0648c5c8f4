#include "app/manager/screens/stories.h"
#include "app/config/Configs.h"
#include "app/manager/backkey.h"
#include "app/manager/screens/campaign.h"
#include "app/models/cg/stories.h"
#include "app/views/battle/BattleBG.h"
#include "app/views/battle/BattleRole.h"
#include "app/views/battle/BattleView.h"
#include "app/views/cg/BattleStoryEditPanel.h"
#include "app/views/cg/CGPanel.h"
#include "app/views/cg/editorSchema.h"
#include "player.h"
#include "server/campaign.h"
#include "vz/Audio.h"
#include "vz/Clock.h"
#include "vz/Effect.h"
#include "vz/Files.h"
#include "vz/Stage.h"
#include "vz/Storage.h"
#include "vz/Text.h"
#include <filesystem>
#include <gmock/gmock.h>

using vz::Json;

namespace {

StorySteps stepsOf(std::string_view text)
{
    std::string error;
    auto story = readStory(fmt::format("local story={}\nreturn story", text), error);
    EXPECT_TRUE(story) << error;
    return story ? StorySteps(story->begin(), story->end()) : StorySteps();
}

/// Plays a story and records each change of music, with its time in seconds.
struct MusicRecorder
{
    explicit MusicRecorder(Player& player, std::string_view steps)
    {
        auto began = vz::Clock::get().now();
        auto panel = vz::make<cg::CGPanel>(stepsOf(steps), [this](bool passed) { end = passed ? "passed" : "over"; });
        app.scene->getLayerPop()->attach(panel);
        for (int i = 0; i < 3000 && end.empty(); i++) {
            player.step(1 / 30.);
            if (vz::Audio::get().music() != last) {
                last = vz::Audio::get().music();
                music += fmt::format("{}{}@{:.1f}", music.empty() ? "" : " ", last,
                                     // Rounded, because it may come some frames later.
                                     std::round((vz::Clock::get().now() - began) * 2) / 2);
            }
        }
        seconds = vz::Clock::get().now() - began;
    }
    std::string music, end, last = vz::Audio::get().music();
    double seconds = 0;
};

/// Opens the first stage's fight and pauses it, to play stories above it.
struct PausedFight
{
    explicit PausedFight(Player& player)
    {
        player.fights().waits(1).taps("跳過");
        player.waitsFor([] { return view() && view()->isFighting(); }, 30);
        view()->logicPauses.insert("story");
    }
    static battle::BattleView* view() { return dynamic_cast<battle::BattleView*>(app.scene->getTopView()); }
    /// Music, camera, and position, look and action of each figure.
    static std::string state()
    {
        std::string state = fmt::format("{} {:.2f}\n", vz::Audio::get().music(), view()->field().focusScale());
        for (auto& [rid, role] : view()->field().getAllRoles())
            state += fmt::format("{}/{} {:.0f},{:.0f} {} {:.1f} {} {}\n", role->unit()->side, role->unit()->place,
                                 role->position.x, role->position.y, role->visible, role->opacity, role->getFaceSide(),
                                 role->actionName());
        return state;
    }
};

}

TEST(Stories, StartStepsInTimeAndWaitForTalks)
{
    struct Case
    {
        const char *steps, *music;
        double seconds;
    };
    // Changes of music show when a step began. The steps after a talk wait until it is over.
    constexpr const char* TALK = R"({type="say2",delay=2,talks={{talk="a",time=0.5,last=0.5}}})";
    const Case CASES[] = {
        {R"({{type="changeBGM",delay=2,url="c"},{type="changeBGM",delay=1,url="b"},{type="empty",delay=3}})",
         "b@1.0 c@2.0", 3},
        {R"({{type="changeBGM",delay=3,url="late"},{type="empty",delay=2.5},{type="changeBGM",delay=1,url="b"}})",
         "b@1.0", 2.5},
        // Ends with the last step, not with the last in the list.
        {R"({{type="changeBGM",delay=3,url="c"},{type="empty",delay=0}})", "c@3.0", 3},
        {R"({{type="changeBGM",delay=0.5,url="a"},{type="allDelay",delay=1},{type="changeBGM",delay=1.5,url="b"}})",
         "a@0.5 b@2.5", 2.5},
        {R"({{type="allDelay",delay=-2},{type="changeBGM",delay=1,url="a"},{type="changeBGM",delay=3,url="b"}})",
         "a@0.0 b@1.0", 1},
        {R"({TALK,{type="changeBGM",delay=1,url="a"},{type="changeBGM",delay=3,url="b"}})", "a@1.0 b@4.0", 4},
        {R"({TALK,{type="changeBGM",delay=2,url="a"},{type="say2",delay=4,talks={{talk="b",last=1}}},{type="changeBGM",delay=5,url="b"}})",
         "a@3.0 b@7.0", 7},
        {R"({{type="unheardOf",delay=1},{type="shake",delay=0,time=1.5}})", "", 0}, // nothing to shake in this scene
        {"{}", "", 0},
    };
    Player player;
    for (auto& [steps, music, seconds] : CASES) {
        std::string text = steps;
        if (auto at = text.find("TALK"); at != std::string::npos)
            text.replace(at, 4, TALK);
        vz::Audio::get().playMusic("before");
        MusicRecorder story(player, text);
        EXPECT_EQ(story.music, music) << text;
        EXPECT_NEAR(story.seconds, seconds, .2) << text;
        EXPECT_EQ(story.end, "over") << text;
    }
}

TEST(Stories, FitTalksToEveryScreenWidth)
{
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "the graphics driver keeps memory of its own";
#endif
    for (int width : {960, 1560}) {
        Player player({.picture = MyApp::Picture::Hidden, .width = width});
        ASSERT_EQ(vz::Stage::get().size.w, width);
        constexpr const char* LONG = "很久很久以前，城門上掛著一盞燈，誰也不記得是誰點的，只記得它從來沒有熄過。";
        auto steps = fmt::format(R"({{{{type="say2",talks={{{{talk="{}",side=2,last=9}}}}}}}})", LONG);
        app.scene->getLayerPop()->attach(vz::make<cg::CGPanel>(stepsOf(steps), [](bool) {}));
        player.waitsFor([&] { return player.sees("熄過"); }).waits(1);
        auto words = vz::Stage::get().root->find([](vz::Node& node) {
            auto label = dynamic_cast<vz::Label*>(&node);
            return label && label->text().find("熄過") != std::string::npos;
        });
        constexpr float EDGE = 20;
        EXPECT_GE(words->onScreen({0, 0}).x, EDGE) << width;
        EXPECT_LE(words->onScreen({words->size.w, 0}).x, static_cast<float>(width) - EDGE) << width;
        EXPECT_GE(words->onScreen({0, 0}).y, EDGE) << width;
    }
}

TEST(Stories, NameSpeakersWhoAreInTheFight)
{
    Player player({.name = "新人"});
    PausedFight fight(player);
    auto foe = fight.view()->model().battle()->team(logic::SIDE_DEFENDER).units[1];
    auto name = text(foe->hero->name);
    EXPECT_FALSE(player.sees(name));
    auto steps = fmt::format(
        R"({{{{type="defNpc",id="he",url="{}"}},{{type="say2",delay=0.1,talks={{{{id="he",talk="誰？",last=9}}}}}}}})",
        fight.view()->field().getRole(foe)->figureName());
    fight.view()->add({.z = 9000}, vz::make<cg::CGPanel>(stepsOf(steps), [](bool) {}));
    player.waitsFor([&] { return player.sees("誰？"); });
    EXPECT_TRUE(player.sees(name));
}

/// Uses all commands, also with missing or invalid values. Whenever the story is skipped, the fight must look as if it
/// had been played to its end.
TEST(Stories, RestoreTheFightWhenSkipped)
{
    constexpr const char* ALL = R"({
        {type="defNpc",delay=0,id="wolf",npcid=NPC,side=2,pos=3,x=900,name="灰狼"},{type="defNpc",delay=0,id="light",url="6011",x=500,y=240},{type="defNpc",id="nobody",npcid=4},
        {type="defNpc",id="nobody2",url="no such figure",x=400,y=300},{type="creatNpc",id="x"},{type="showNpc",delay=0.1,id="wolf",fade=0.3},{type="hideNpc",delay=0.2,id="npc11",fade=0.2},{type="hideNpc",delay=0.2,id="npc21"},
        {type="moveTo",delay=0.2,id="npc12",offx=120,speed=200,face=1},{type="moveTo",delay=0.3,id="light",x=700,y=300,action="idle"},{type="faceTo",delay=0.4,id="npc22",side=2},{type="faceside",delay=0.4,id="npc12",side=1},
        {type="action",delay=0.5,id="npc22",actionName="happy",loop=true},{type="action",delay=0.5,id="wolf",actionName="no such action"},{type="say",delay=0.5,id="npc22",talk="嗚",frame=3},{type="say3",delay=0.5,side=1,talk="喂"},
        {type="addTalks",delay=0.6,talks={{id="wolf",talk="一"},{id="who",talk="二"}}},{type="camera",delay=0.6,idx=1,offy=40,scale=1.4,time=0.3},{type="camera",delay=0.7,id="wolf",scale=1.2},{type="shake",delay=0.7,style=4,time=0.6},
        {type="screenMask",delay=0.7,actionTime=0.2,showTime=9},{type="screenMask",delay=1.2,hide=1},{type="hideUI",delay=0.8,isMove=true},{type="effect",delay=0.8,url="sh5",actionName="effect",side=3,pos=1},
        {type="effect",delay=0.8,url="no such effect",x=9,speed=100,destx=500},{type="effect1",delay=0.9,url="sh5",id="wolf"},{type="light",delay=0.3,color="5c609c",time=0.5},
        {type="put",delay=0.4,id="map",url="thing_map",x=500,y=200},{type="put",delay=0.5,id="map",url="story_grain",x=600,y=400,front=true,shines=true},{type="take",delay=1.2,id="map",time=0.3},{type="put",delay=1.3,id="door",url="thing_door",x=800,y=200},{type="playsound",delay=0.9,url="no such sound"},{type="changeBGM",delay=1.5,url="Plot_2"},
        {type="display",delay=0.9,url="image/story/1.png",text="三天後",stayTime=0.4,showStyle={1,2,3},hideStyle={1},shakeStyle="3,0.03,7,0.2,0",dark="0.1,0.5;0,1"},{type="display",delay=0.9,url="no such picture",nodeType=1},
        {type="say2",delay=1.1,talks={{id="wolf",talk="我怕亮。",time=0.2,last=0.4},{url="-1",name="聲音",talk="誰？",side=3,last=0.2}}},
        {type="deleteNpc",delay=1.3,id="light"},{type="deleteNpc",delay=1.3,id="npc11"},{type="standBy",delay=1.4,side=1},{type="empty",delay=2.5}})";
    constexpr double NEVER = 99;
    std::string expected; // as it looks when the story isn't skipped
    for (double after : {NEVER, 0., .15, .55, .85, 1.2, 1.9, 2.6}) {
        Player player({.name = "新人"});
        PausedFight fight(player);
        std::string steps = ALL;
        steps.replace(steps.find("NPC"), 3,
                      std::to_string(fight.view()->model().battle()->team(logic::SIDE_DEFENDER).units[1]->refer));
        bool isOver = false;
        fight.view()->add({.z = 9000}, vz::make<cg::CGPanel>(stepsOf(steps), [&](bool) { isOver = true; }));
        player.waits(.1).waitsFor([&, left = after]() mutable { return isOver || (left -= 1 / 30.) < 0; }, 30);
        if (!isOver)
            player.taps("跳過");
        EXPECT_TRUE(isOver) << after;
        player.waits(3);
        if (expected.empty())
            expected = fight.state();
        EXPECT_EQ(fight.state(), expected) << after;
        EXPECT_EQ(fight.view()->field().background()->tint, vz::WHITE) << after;
        EXPECT_FALSE(fight.view()->find([](vz::Node& node) {
            auto picture = dynamic_cast<vz::Sprite*>(&node);
            return picture && picture->path().starts_with("ui/thing_");
        })) << after;
        EXPECT_FALSE(player.sees("嗚") || player.sees("三天後") || player.sees("我怕亮")) << after;
    }
}

TEST(Stories, ReadFilesAsWritten)
{
    EXPECT_EQ(
        writeStory(Json::parse(
            R"({"fight_1_e": [], "fight_1_s": [{"type": "shake", "delay": 0, "time": 1, "style": 1, "loop": false}, {"type": "empty", "delay": 1.5}]})")),
        "local "
        "story={}\n\nstory.fight_1_s={\n\t{type=\"shake\",delay=0,style=1,time=1}\n\n\t,{type=\"empty\",delay=1.5}\n}"
        "\n\nstory.fight_1_e={}\n\nreturn story");
    auto nested = Json::parse(
        R"({"fight_lose": [{"type": "say2", "talks": [{"talk": "\"\\\n他說：「-- }」", "time": -0.25}, {"a": []}]}],
                                "fight_2_s": [{"type": "display", "showStyle": [1, 3], "loop": true}], "fight_1_e": []})");
    std::string error;
    auto text = writeStory(nested);
    EXPECT_LT(text.find("fight_1_e"), text.find("fight_2_s"));
    EXPECT_LT(text.find("fight_2_s"), text.find("fight_lose"));
    EXPECT_EQ(readStory(text, error), nested) << text;
    for (auto damaged :
         {"", "local story={", "return story", "local story={}\nstory.a={b=}\nreturn story",
          "local story={{{{{{{{{{{{{{{{{{{{{{{{{{{}\nreturn story", "local story=\"\\999\"\nreturn story"})
        EXPECT_EQ(readStory(damaged, error).value_or(Json::object()), Json::object()) << damaged;
}

/// Plays every story of the game to its end: no picture, sound or figure may be missing.
TEST(Stories, PlayWithoutMissingFiles)
{
    Player player;
    auto folder = app.configs->folder() + "/stories";
    int scenes = 0;
    for (auto& file : std::filesystem::directory_iterator(folder)) {
        auto id = file.path().filename().string().substr(std::string_view("Story_").size());
        auto parts = storyParts(id);
        if (parts.is_array())
            parts = {{"", parts}};
        for (auto& [part, steps] : parts.items()) {
            auto before = player.logged().size();
            for (auto& step : steps)
                EXPECT_TRUE(cg::stepCommand(vz::textIn(step, "type"))) << "unknown command in " << step;
            bool isOver = false;
            app.scene->openPanel(CG_PANEL, StorySteps(steps.begin(), steps.end()), [&](bool) { isOver = true; });
            player.waitsFor([&] { return isOver; }, 400);
            EXPECT_TRUE(isOver) << id << " " << part;
            EXPECT_EQ(player.logged().substr(before), "") << id << " " << part;
            scenes++;
        }
    }
    EXPECT_GE(scenes, 79);
}

TEST(Stories, AnimateTheBackground)
{
    constexpr int64_t MILLS = 13010;
    Player player;
    app.scene->openPanel(CG_PANEL, storyOf(MILLS, "fight_1_s"), [](bool) {});
    player.waits(5); // begins with the map
    auto ground = app.scene->find([](vz::Node& node) { return dynamic_cast<battle::BattleBGMultiLayer*>(&node); });
    ASSERT_TRUE(ground);
    EXPECT_TRUE(ground->find([](vz::Node& node) { return dynamic_cast<vz::Effect*>(&node); }));
}

TEST(Stories, PlayInEachFightOfAStage)
{
    Player player({.name = "新人"});
    player.fights().waitsFor([&] { return player.sees("晴城門"); }, 4);
    EXPECT_TRUE(player.sees("晴城門"));
    player.taps("跳過").waitsFor([] { return PausedFight::view() && PausedFight::view()->isFighting(); }, 30);
    PausedFight::view()->model().exitAtOnce();
    player.waits(2).fights().waitsFor([&] { return player.sees("跳過"); }, 4);
    EXPECT_TRUE(player.sees("跳過")) << player.reads();
}

/// A developer edits a story while the fight is open, and plays it at once.
TEST(Stories, SaveEditedSteps)
{
    Player player;
    vz::Files::get().writable().remove("stories/Story_77");
    std::string saved;
    auto open = [&] {
        auto panel = vz::make<cg::BattleStoryEditPanel>(cg::BattleStoryEditPanel::Options{
            .story = "77", .key = "fight_1_s", .closed = [] {}, .saved = [&](auto& id) { saved = id; }});
        app.scene->getLayerPop()->attach(panel);
        player.waits(.5);
        return panel;
    };
    auto panel = open();
    player.taps("新增")
        .waits(.1)
        .taps("編輯")
        .waits(.4)
        .taps("編輯")
        .waits(.4)
        .taps("類型")
        .waits(.4)
        .taps("說話")
        .waits(.4);
    player.tapsPicture("ui/close").waits(.4).taps("編輯").waits(.4).taps("複製").waits(.4).taps("儲存").waits(.4);
    EXPECT_EQ(saved, "77");
    ASSERT_EQ(panel->steps().size(), 2);
    EXPECT_EQ(
        panel->steps()[0],
        Json::parse(
            R"({"type": "say", "delay": 0, "id": "hero11", "face": 2, "time": 1, "talk": "", "frame": 1, "color": 1})"));
    // Adds two lines to a talk and deletes the second.
    player.taps("編輯").waits(.4).taps("編輯").waits(.4).taps("類型").waits(.4).taps("連續對話").waits(.4);
    for (int i = 0; i < 2; i++) {
        player.taps("編輯").waits(.4).taps("新增").waits(.4);
        player.tapsPicture("ui/close").waits(.4);
    }
    player.taps("編輯").waits(.4).taps("2.").waits(.4).taps("刪除").waits(.4);
    player.tapsPicture("ui/close").waits(.4);
    EXPECT_EQ(
        panel->steps()[1],
        Json::parse(
            R"({"type": "say2", "delay": 0, "talks": [{"id": "", "url": "", "name": "", "side": 1, "talk": "", "time": 1, "last": 1, "frame": 1}]})"));
    player.taps("儲存").waits(.4);
    auto steps = panel->steps();
    panel->remove();
    EXPECT_EQ(storyOf(77, "fight_1_s"), steps);
    EXPECT_EQ(open()->steps(), steps);
    vz::Files::get().writable().remove("stories/Story_77");
}

/// Includes the scenes from within the fight, with a background of their own.
TEST(Stories, PlayAgainFromTheMap)
{
    Player player({.level = 60, .prepare = server::passAllStages});
    player.opens(LEVEL_VIEW, {}).waits(3).taps("故事").waits(1);
    auto first = vz::Stage::get().root->find([](vz::Node& node) {
        auto button = dynamic_cast<vz::Button*>(&node);
        return button && button->title() == "重溫";
    });
    ASSERT_TRUE(first);
    player.taps(*first).waitsFor([&] { return player.sees("晴城門"); });
    player.taps("跳過").waitsFor([&] { return player.sees("我只是回來拿圍巾的"); });
    EXPECT_TRUE(pressBackKey()); // skips all remaining scenes
    player.waits(1);
    EXPECT_FALSE(player.sees("跳過"));
    EXPECT_TRUE(player.sees("重溫"));
}
