#include "app/views/campaign/StageScrollPanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/models/campaign/LevelModel.h"
#include "app/rules/stars.h"
#include "app/views/campaign/ChapterGround.h"
#include "app/views/common/DottedLine.h"
#include "table/heroes.pb.h"
#include "table/stages.pb.h"
#include "vz/Figure.h"

namespace campaign {

using vz::Vec2;

namespace {

/// Positions of a tower's floors. Each floor is placed between those below, so that figures don't hide each other.
constexpr Vec2 TOWER[] = {{96, 134},  {284, 122}, {472, 134}, {660, 122}, {754, 250}, {566, 262},
                          {378, 250}, {190, 262}, {284, 382}, {472, 394}, {660, 382}};

/// A chapter is a part of the road, or a tower, whose floors are daily stages.
std::vector<Vec2> stagePositionsIn(int64_t chapter)
{
    auto road = app.configUtils->getChapterInfo(chapter); // null for a tower
    return road ? ChapterGround::stagePositionsOn(road->background()) : std::vector(std::begin(TOWER), std::end(TOWER));
}

void drawPath(vz::Node& on, std::span<const Vec2> places)
{
    constexpr float DOT = 7, PLATFORM = 56;
    constexpr int OVER_CLOUDS = 90;
    for (size_t i = 1; i < places.size(); i++) {
        auto way = places[i] - places[i - 1];
        float length = way.length();
        on.add<DottedLine>({.at = places[i - 1] + way * (PLATFORM / length),
                            .z = OVER_CLOUDS,
                            .turn = -std::atan2(way.y, way.x) * 180 / std::numbers::pi_v<float>},
                           length - 2 * PLATFORM, DOT, vz::Color(0xc9781c));
    }
}

/// The first hero of the line-up, or the figure that the player has chosen.
int64_t leader()
{
    auto units = app.role().getLineInfo();
    auto first = std::ranges::find_if(units, [](int64_t hero) { return hero != 0; });
    return first == units.end() ? app.role().getAvatar() : *first;
}

void addFigure(vz::Node& on, int64_t hero, Vec2 scale)
{
    auto row = app.configUtils->getHeroInfoByEntry(hero);
    if (!row)
        return;
    auto figure = on.add<vz::Figure>({.at = {52, 50}, .z = 2}, std::to_string(row->image_id()));
    figure->scale = scale;
    figure->play("idle");
}

}

void StageScrollPanel::show(int64_t chapter, int64_t wanted)
{
    chapter_ = chapter;
    chosen_ = wanted;
    refresh();
}

void StageScrollPanel::refresh()
{
    removeChildren();
    ring_ = add<vz::Sprite>({.z = 1}, "ui/fx_ring_stand_gold");
    ring_->size = {132, 66};
    // So that the ring is visible on snow and sand, too.
    auto light = ring_->add<vz::Sprite>({.at = ring_->center(), .z = -1}, "ui/light_round_gold");
    light->size = {190, 110};
    auto stages = app.levelModel->stagesOf(chapter_);
    auto places = stagePositionsIn(chapter_);
    if (!stages.empty() && stages.front().isDaily())
        drawPath(*this, std::span(places).first(std::min(stages.size(), places.size())));
    const Stage* furthest = stages.empty() ? nullptr : &stages.front();
    const Stage* chosen = nullptr;
    for (size_t i = 0; i < std::min(stages.size(), places.size()); i++) {
        places_[stages[i].entry] = places[i];
        addStage(stages[i], places[i], i + 1 == stages.size());
        if (!app.levelModel->lockOf(stages[i]))
            furthest = &stages[i];
        if (stages[i].entry == chosen_)
            chosen = &stages[i];
    }
    if (auto stage = chosen ? chosen : furthest)
        choose(*stage);
}

/// How a stage looks on the map. On the road the last one of a chapter shows its boss, unless it is the next to be
/// fought.
StageScrollPanel::Look StageScrollPanel::lookOf(const Stage& stage, bool isLast) const
{
    auto& model = *app.levelModel;
    if (stage.isDaily()) {
        if (model.lockOf(stage))
            return Look::Locked;
        return model.getDailyStageStatus(stage.entry) == LevelModel::Current ? Look::Next : Look::Done;
    }
    auto status = model.getStageStatus(stage.entry, stage.kind);
    if (status == LevelModel::Current) // even if the player's level is too low: then it shows the level that it needs
        return Look::Next;
    if (isLast)
        return Look::Boss;
    return status == LevelModel::Locked ? Look::Locked : Look::Done;
}

/// Shows the stage's name below it, the level that it still needs, and the stars that the player has won.
void StageScrollPanel::addMarks(vz::Node& on, const Stage& stage, Look look)
{
    auto plate = on.add<vz::NinePatch>({.at = {52, 2}, .z = 3}, "ui/name", vz::Size{92, 24});
    kit::label(*plate, {.at = plate->center()}, stage.place(),
               style::LABEL.colored(look == Look::Locked ? vz::Color(0xb9bfe0) : style::CREAM))
        ->shrinkTo(88, 11);
    if (auto lock = app.levelModel->lockOf(stage); look == Look::Next && lock.level)
        kit::tag(on, {.at = {52, -24}, .z = 3}, text(WORD_NEEDS_LEVEL, {lock.level}), "red");
    float starsY = look == Look::Boss ? 24.f : 80.f; // at the boss's feet, else above the stage
    if (auto stars = app.levelModel->starsOf(stage.entry); stars > 0)
        kit::stars(on, {.at = {52, starsY}, .z = 4}, static_cast<int>(stars), MAX_STARS, 24);
}

/// Adds the button of a stage. The leader of the player's line-up stands on the next stage to be fought.
void StageScrollPanel::addStage(const Stage& stage, Vec2 at, bool isLast)
{
    constexpr const char* PICTURES[] = {"lock", "now", "boss", "done"}; // by `Look`
    auto look = lookOf(stage, isLast);
    constexpr int NEAREST = 80;        // lower positions are drawn in front
    constexpr double NO_COOL_DOWN = 0; // choosing a stage again does no harm
    auto node = add<vz::Button>({.at = at, .z = NEAREST - static_cast<int>(at.y) / 10},
                                vz::Button::Options{.picture = "", .size = {104, 84}, .coolDown = NO_COOL_DOWN});
    auto& face = *node->face();
    if (stage.isDaily()) // a cloud: there is no ground around the tower
        face.add<vz::Sprite>({.at = {52, 30}, .z = -1}, "ui/topfight_cloud")->size = {164, 74};
    face.add<vz::Sprite>({.at = {52, 48}}, fmt::format("ui/stage_node_{}", PICTURES[static_cast<int>(look)]))->size = {
        104, 75};
    if (look == Look::Next)
        addFigure(face, leader(), {.76f, .76f});
    if (look == Look::Boss) {
        int64_t boss = stage.hero_icon;       // the number of a hero
        addFigure(face, boss, {-.65f, .65f}); // faces the player
    }
    addMarks(face, stage, look);
    node->onClick = [this, stage] { choose(stage); };
}

void StageScrollPanel::choose(const Stage& stage)
{
    chosen_ = stage.entry;
    ring_->position = places_[stage.entry] + Vec2{0, 2};
    onChoose(stage, places_[stage.entry]);
}

}
