#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/sounds.h"
#include "app/manager/constants/words.h"
#include "app/views/result/NewBattleResultPanel.h"
#include "table/player.pb.h"
#include "table/stages.pb.h"
#include "vz/Audio.h"

using result::NewBattleResultPanel;
using vz::Vec2;

namespace {

constexpr int64_t TEXT_STAR_CONDITION = 2676; // the next ids are the conditions for one, two and three stars

bool isStory(const NewBattleResultPanel& panel)
{
    return app.configUtils->getStoryStageInfoConfigByEntry(panel.end().param->stage_entry);
}

void showStars(NewBattleResultPanel& panel)
{
    constexpr float WIDTH = 82;
    auto part = panel.withFadeIn(panel.addPart(88));
    auto row = part->add<vz::Node>({.at = part->center() - Vec2{0, 4}});
    // Every win has one to three stars. The limits only count if a faulty server says something else.
    int stars = static_cast<int>(std::clamp<int64_t>(panel.end().star(), 1, 3));
    for (int i = 0; i < 3; i++) {
        bool isMiddle = i == 1;
        Vec2 at{WIDTH * static_cast<float>(i - 1), isMiddle ? 10.f : 0};
        float side = isMiddle ? 98 : 78;
        row->add<vz::Sprite>({.at = at}, "ui/star_big_off")->size = {side, side};
        if (i >= stars)
            continue;
        auto star = row->add<vz::Sprite>({.at = at, .z = 1}, "ui/star_big_on");
        star->size = {side, side};
        star->opacity = 0;
        star->scale = {2.4f, 2.4f};
        star->run(vz::seq(vz::wait(.4f * static_cast<float>(i + 1)),
                          vz::call([] { vz::playButtonSound(UI_EFFECT_MUSIC::STAR); }),
                          vz::spawn(vz::fadeIn(.1f), vz::scaleTo(1, .2f, vz::Ease::BackOut))));
    }
    if (isStory(panel)) // has no conditions for stars
        return;
    auto line = panel.withFadeIn(panel.addPart(22));
    kit::label(*line, {.at = line->center()}, text(TEXT_STAR_CONDITION) + text(TEXT_STAR_CONDITION + stars),
               style::LABEL);
}

void showNewHeroes(NewBattleResultPanel& panel)
{
    for (auto& prize : panel.end().prizes) {
        if (prize.category() != TYPE_HERO)
            continue;
        auto line = panel.withFadeIn(panel.addPart(30));
        kit::label(*line, {.at = line->center()},
                   fmt::format("{}　{}", displayInfo(prize.refer(), TYPE_HERO).name, text(WORD_NEW_COMPANION)),
                   style::TITLE.sized(24));
    }
}

int64_t experienceOf(int64_t level)
{
    auto row = app.configUtils->getPlayerInfo(level);
    return row ? row->need_exp() : 0;
}

void showStageResult(NewBattleResultPanel& panel)
{
    showStars(panel);
    panel.experienceBar(experienceOf);
    showNewHeroes(panel);
    panel.listPrizes(panel.end().prizes);
}

void showDailyStageResult(NewBattleResultPanel& panel)
{
    auto line = panel.withFadeIn(panel.addPart(36));
    kit::label(*line, {.at = line->center()}, panel.end().param->title, style::TITLE.sized(26))
        ->shrinkTo(line->size.w, 14);
    panel.experienceBar(experienceOf);
    panel.listPrizes(panel.end().prizes);
}

const result::Page stage{FIGHT_TYPE_LEVEL, showStageResult};
const result::Page daily{FIGHT_TYPE_DAILY_STAGE, showDailyStageResult};

}
