#include "app/views/common/versus.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "table/heroes.pb.h"
#include "vz/Random.h"

namespace versus {

using vz::Size;
using vz::Vec2;

void addGround(vz::Node& on, Vec2 middle, float scale)
{
    constexpr float SHAKES = 40; // the picture is larger than the screen, which shakes when the letters fall
    on.add<vz::Sprite>({.at = on.center(), .z = -9}, "ui/two_sides")->size = {on.size.w + SHAKES, on.size.h + SHAKES};
    on.add<vz::Sprite>({.at = middle + Vec2{0, 24 * scale}, .z = -8}, "ui/light_round_white")->size =
        Size{400, 320} * scale;
    auto rays = on.add<vz::Sprite>({.at = middle + Vec2{0, 34 * scale}, .z = -8}, "ui/fx_rays");
    rays->size = Size{600, 600} * scale;
    rays->run(vz::forever(vz::rotateBy(360, 60)));
}

void addStand(vz::Node& on, Vec2 feet, Side side, float ringScale)
{
    bool isLeft = side == Side::Left;
    auto light =
        on.add<vz::Sprite>({.at = feet + Vec2{0, 130}, .z = -7}, isLeft ? "ui/light_round_blue" : "ui/light_round_red");
    light->size = {480, 460};
    light->opacity = .65f;
    on.add<vz::Sprite>({.at = feet - Vec2{0, 5 * ringScale}, .z = -6},
                       isLeft ? "ui/fx_ring_stand_blue" : "ui/fx_ring_stand_red")
        ->size = Size{260, 86} * ringScale;
}

Role* addFighter(vz::Node& on, Vec2 feet, Side side, int64_t image, float zoom, bool runsIn)
{
    constexpr float BEYOND = 160, SECONDS = .3f;
    auto role = on.add<Role>({.at = feet, .anchor = {.5f, 0}}, image, zoom);
    role->touchable = false;
    side == Side::Left ? role->faceRight() : role->faceLeft();
    role->setIdleAction("fidle"); // the stance for a fight
    if (!runsIn)
        return role;
    float edge = side == Side::Left ? -BEYOND : on.size.w + BEYOND;
    role->position.x = edge;
    role->moveTo(feet, std::abs(edge - feet.x) / SECONDS);
    return role;
}

void showUnknownOpponent(vz::Node& on, float zoom)
{
    on.removeChildren();
    auto heroes = app.configUtils->getTable<table::HeroInfo>();
    auto place = vz::Random::get().between(0, static_cast<int64_t>(heroes.size()) - 1);
    auto figure =
        addFighter(on, {}, Side::Right, heroes[static_cast<size_t>(place)].image_id(), zoom, /*runsIn=*/false);
    figure->tint = vz::Color(0x2a2a5a); // only a silhouette
}

void showVersusLetters(vz::Node& on, Vec2 middle, float scale, float later)
{
    constexpr float FALLS = .2f, FINER = 1.5f; // rotated letters need a higher resolution
    vz::TextStyle style{.size = 104 * scale * FINER, .face = vz::Face::Serif};
    auto letter = [&](const char* words, Vec2 at, float turn, vz::Color color, vz::Color edge) {
        auto fall = on.add<vz::Node>({.at = middle + at * scale, .z = 20, .scale = 3});
        fall->rotation = turn;
        fall->opacity = 0;
        fall->run(vz::seq(vz::wait(later), vz::spawn(vz::fadeIn(FALLS / 2), vz::scaleTo(1, FALLS, vz::Ease::SineIn))));
        style.color = color;
        style.outline = 9 * scale * FINER;
        style.outlineColor = style::EDGE;
        kit::label(*fall, {.scale = 1 / FINER}, words, style);
        style.outline = 4 * scale * FINER;
        style.outlineColor = edge;
        kit::label(*fall, {.scale = 1 / FINER}, words, style);
    };
    letter("V", {-34, 36}, -6, vz::Color(0xfffbe6), vz::Color(0x3b6fd0));
    letter("S", {38, 28}, 6, vz::Color(0xfff2d8), vz::Color(0xd8423c));
    auto quake = [&](Vec2 by) { return vz::moveBy(by, .04f); };
    on.run(vz::seq(vz::wait(later + FALLS), quake({0, -7}), quake({0, 12}), quake({0, -8}), quake({0, 3})));
}

}
