/*
 * Plays the scene before a draw on a layer of its own: the lamp rises, shakes in growing light,
 * then bursts into white, after which `done` runs and the layer fades and removes itself. The
 * actions and the two delays are not chained to each other. They stay in step because they share
 * the durations `RISE`, `GLOW` and `BURST`.
 */
#include "app/views/recruit/lamp.h"
#include "app/manager/backkey.h"
#include "app/manager/constants/sounds.h"
#include "app/views/common/kit.h"
#include "vz/Effect.h"

namespace recruit {

using vz::Vec2;

// Additive blending brightens what lies behind, so lights that overlap add up.
static vz::Sprite* addShining(vz::Node& on, const vz::Place& place, std::string_view picture, vz::Color tint = {})
{
    auto light = on.add<vz::Sprite>(place, picture);
    light->blend = vz::Blend::Add;
    light->tint = tint;
    return light;
}

void lightLamp(vz::Node& on, int64_t bestQuality, std::function<void()> done)
{
    // The burst starts at .55 + .75 = 1.3, and `done` runs at 1.65.
    constexpr float RISE = .55f, GLOW = .75f, BURST = .35f;
    // The light is blue, violet, orange or red. Blue also stands for all lower qualities.
    constexpr int64_t BLUE = 3, RED = 6;
    // A quality of 1 is raised to 3, and one of 9 would be lowered to 6.
    auto color = style::quality(static_cast<int>(std::clamp(bestQuality, BLUE, RED)));
    auto layer = on.add<vz::Node>({.anchor = {0, 0}, .z = 5000}, on.size);
    layer->touchable = true;
    layer->onTouch = [](const vz::Touch&) { return true; };
    onBackKey(*layer, [] {}); // the results follow in a moment
    auto middle = layer->center();
    auto gate = layer->add<vz::Sprite>({.at = middle}, "image/common/bg/recruit.png");
    // The larger ratio fills the layer both ways and lets the rest overhang. For a layer of 1000 x
    // 600 and a picture of 500 x 400 the ratios are 2 and 1.5; 1.5 would leave the sides bare.
    float cover = std::max(layer->size.w / gate->size.w, layer->size.h / gate->size.h);
    gate->scale = {cover, cover};
    gate->run(vz::scaleTo(cover * 1.25f, RISE + GLOW + BURST, vz::Ease::QuadIn));
    layer->add<vz::Effect>({.at = middle, .scale = 3}, "particle/effect_draw_back")->play("effect", vz::LOOPS);

    auto ring = addShining(*layer, {.at = {middle.x, 120}, .scale = .3f}, "ui/fx_ring_magic_gold", color);
    ring->run(vz::scaleTo(2.2f, RISE, vz::Ease::BackOut));
    auto rays = addShining(*layer, {.at = middle, .scale = .2f}, "ui/fx_rays", color);
    rays->opacity = 0;
    rays->run(
        seq(vz::wait(RISE), spawn(vz::fadeIn(.2f), vz::scaleTo(4, GLOW + BURST), vz::rotateBy(70, GLOW + BURST))));

    auto lamp = layer->add<vz::Sprite>({.at = {middle.x, 40}, .z = 1, .scale = .6f}, "ui/res_wish");
    // One swing takes .12, so six take .72 and fit into `GLOW` (.75). The lamp is then hidden just
    // as the burst appears.
    auto swing = seq(vz::rotateTo(9, .06f), vz::rotateTo(-9, .06f));
    lamp->run(seq(spawn(vz::moveTo(middle, RISE, vz::Ease::BackOut), vz::scaleTo(2.4f, RISE)),
                  spawn(vz::repeat(6, std::move(swing)), vz::scaleTo(3, GLOW, vz::Ease::QuadIn)), vz::hide()));

    layer->delay(RISE + GLOW, [layer, middle, color] {
        vz::playButtonSound(UI_EFFECT_MUSIC::OPEN_BOX);
        addShining(*layer, {.at = middle, .z = 2, .scale = .5f}, "ui/fx_burst", color)->run(vz::scaleTo(7, BURST));
        // White lies above the burst (2) and the lamp (1) and is opaque when `done` runs, so what
        // `done` changes below the layer stays hidden until the fade.
        auto white = layer->add<vz::ColorRect>({.anchor = {0, 0}, .z = 3}, layer->size, vz::Color(0xffffff));
        white->opacity = 0;
        white->run(vz::fadeIn(BURST, vz::Ease::QuadIn));
    });
    layer->delay(RISE + GLOW + BURST, [layer, done = std::move(done)] {
        done();
        layer->run(seq(vz::fadeOut(.25f), vz::removeSelf()));
    });
}

}
