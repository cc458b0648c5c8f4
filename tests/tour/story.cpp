#include "Stop.h"
#include "app/manager/screens/stories.h"
#include "app/models/cg/stories.h"
#include "app/views/cg/BattleStoryEditPanel.h"

/// The night on which everything begins, tapped along to one of its moments.
static void watch(Player& player, std::string_view until)
{
    constexpr int64_t OPENING = 1000;
    app.scene->openPanel(CG_PANEL, storyOf(OPENING, "fight_1_s"), [](bool) {});
    player.waitsFor([&] { return player.sees(until); }, 200).waits(1);
}
static const Stop scene{"story_scene", [](Player& player) { watch(player, "從前，有一盞燈"); }};
static const Stop bubble{"story_bubble", [](Player& player) { watch(player, "你的圍巾"); }};

static void edit(Player& player)
{
    app.scene->getLayerPop()->attach(vz::make<cg::BattleStoryEditPanel>(cg::BattleStoryEditPanel::Options{.story = "1000", .key = "fight_1_s"}));
    player.waits(4);
}
static const Stop editor{"story_editor", edit};
static const Stop editorStep{"story_editor_step", [](Player& player) {
                                 edit(player);
                                 player.taps("編輯").waits(.5).taps("編輯").waits(.5);
                             }};
