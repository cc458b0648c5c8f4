#include "app/views/campaign/LevelStoryPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/stories.h"
#include "app/models/campaign/LevelModel.h"
#include "app/models/cg/stories.h"
#include "table/stages.pb.h"
#include "vz/GridView.h"

namespace campaign {

using vz::Size;

namespace {

constexpr Size WINDOW{560, 470};
constexpr Size ROW{WINDOW.w - 72, 72};

enum Text : int64_t { TEXT_NONE_YET = 990210, TEXT_PLAY = 990214 };

/// Converts a story of a fight so that it can be played alone: it gets the place, and actors instead of the fighters.
StorySteps asStandalone(StorySteps steps)
{
    auto isPlace = [](const StoryStep& step) { return vz::textIn(step, "type") == "place"; };
    if (steps.empty() || std::ranges::any_of(steps, isPlace))
        return steps;
    for (auto& step : steps)
        step.erase("roletype"); // says that a fighter plays the part
    steps.insert(steps.begin(), StoryStep{{"type", "place"}, {"url", "battle"}});
    return steps;
}

/// The cut-scene before the fight, then what the fighters play at the start and at the end of each wave.
std::vector<StorySteps> scenesOf(const Stage& stage)
{
    auto row = app.configUtils->getStageInfoByEntry(stage.entry);
    if (!row)
        return {};
    constexpr const char* CUT_SCENE = "fight_1_s"; // the key of every stage's cut-scene
    std::vector<StorySteps> scenes{storyOf(row->cgstory_id(), CUT_SCENE)};
    for (size_t wave = 1; wave <= stage.groups.size(); wave++)
        for (char moment : {'s', 'e'}) // start and end
            scenes.push_back(asStandalone(storyOf(row->story_id(), fmt::format("fight_{}_{}", wave, moment))));
    std::erase_if(scenes, [](auto& steps) { return steps.empty(); });
    return scenes;
}

/// Plays several scenes. Skipping one continues with the next.
void play(std::vector<StorySteps> scenes)
{
    if (scenes.empty())
        return;
    auto first = scenes.front();
    scenes.erase(scenes.begin());
    app.scene->openPanel(CG_PANEL, first, [scenes](bool) { play(scenes); });
}

}

LevelStoryPanel::LevelStoryPanel() : LayerDialog(text(WORD_STORIES), WINDOW) {}

void LevelStoryPanel::build()
{
    LayerDialog::build();
    auto stages = app.levelModel->getUnLockStoryInfo();
    if (stages.empty()) {
        kit::label(*bg, {.at = bg->center()}, text(TEXT_NONE_YET), style::LABEL.wrapped(400));
        return;
    }
    auto list =
        bg->add<vz::GridView<Stage>>({.at = {(WINDOW.w - ROW.w) / 2, 34}, .anchor = {0, 0}},
                                     vz::GridOptions{.view = {ROW.w, WINDOW.h - 86}, .cell = ROW, .gap = {0, 6}},
                                     [this](const Stage& stage, int) { return row(stage); });
    list->fill(stages);
}

vz::Ptr<vz::Node> LevelStoryPanel::row(const Stage& stage)
{
    auto cell = vz::make<vz::Node>(ROW);
    kit::row(*cell, {.at = cell->center()}, ROW);
    kit::label(*cell, {.at = {26, 46}, .anchor = {0, .5f}}, stage.title(), style::PAPER.sized(20))->shrinkTo(300, 13);
    kit::label(*cell, {.at = {26, 22}, .anchor = {0, .5f}}, text(stage.description),
               style::PAPER.sized(15).colored(style::INK_LABEL))
        ->shrinkTo(300, 11);
    kit::button(*cell, {.at = {ROW.w - 78, ROW.h / 2}}, text(TEXT_PLAY), kit::ButtonKind::Small,
                [stage] { play(scenesOf(stage)); });
    return cell;
}

}
