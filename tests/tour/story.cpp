#include "Stop.h"
#include "app/manager/screens/stories.h"
#include "app/models/cg/stories.h"
#include "app/views/cg/BattleStoryEditPanel.h"

/// Plays the opening story until this text is shown.
static void watch(Player& player, std::string_view until)
{
    constexpr int64_t OPENING = 1000;
    app.scene->openPanel(CG_PANEL, storyOf(OPENING, "fight_1_s"), [](bool) {});
    player.waitsFor([&] { return player.sees(until); }, 200).waits(1);
}
static const Stop scene{"story_scene", [](Player& player) { watch(player, "從前，有一盞燈"); }};
static const Stop bubble{"story_bubble", [](Player& player) { watch(player, "你的圍巾"); }};

static void edit(Player& player, const char* moment)
{
    app.scene->getLayerPop()->attach(
        vz::make<cg::BattleStoryEditPanel>(cg::BattleStoryEditPanel::Options{.story = "1000", .key = moment}));
    player.waits(4);
}
static const Stop editor{"story_editor", [](Player& player) { edit(player, "fight_1_s"); }};
static const Stop editorStep{"story_editor_step", [](Player& player) {
                                 edit(player, "fight_1_e");
                                 player.taps("新增").waits(.2).taps("編輯").waits(.5).taps("編輯").waits(.5);
                                 player.taps("類型").waits(.5).taps("圖文").waits(.5);
                             }};

/// Plays a story within a fight until this text is shown. Skips the one before the fight.
static void fightUntil(Player& player, std::string_view words)
{
    player.waitsFor([&] { return player.sees("跳過"); }).taps("跳過");
    player.waitsFor([&] { return player.sees(words); }, 200).waits(1);
}
static const Stop lesson{
    "story_lesson", {.name = "新人", .hasTutorial = true}, [](Player& player) { fightUntil(player, "燈，借走啦"); }};
static const Stop wave{"story_wave", {.name = "新人"}, [](Player& player) {
                           player.fights();
                           fightUntil(player, "都別動");
                       }};
