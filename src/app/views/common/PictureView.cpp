#include "app/views/common/PictureView.h"
#include "app/views/common/MaskLayer.h"
#include "vz/Button.h"
#include "vz/Effect.h"
#include "vz/Stage.h"

PictureView::PictureView(std::string picture, Kind kind)
    : Node(vz::Stage::get().size), picture_(std::move(picture)), kind_(kind)
{}

void PictureView::build()
{
    add<MaskLayer>({.at = center(), .z = -1})->onClick = [this](vz::Vec2) { callOpener(); };
    container_ = add<Node>({.at = center(), .scale = .4f});
    container_->opacity = 0;
    container_->run(vz::spawn(vz::fadeIn(.4f), vz::scaleTo(1, .4f, vz::Ease::BackOut)));

    auto shown = container_->add<vz::Sprite>({}, picture_);
    if (kind_ == Upgrade) {
        constexpr const char* LIGHTS = "res/effects/effect_hero_quality/skeleton";
        constexpr float FRAME = 16; // the light stays within the picture's frame
        vz::Size inside{shown->size.w - 2 * FRAME, shown->size.h - 2 * FRAME};
        auto window = container_->add<Node>({.anchor = {.5f, .5f}, .z = 1}, inside);
        window->clips = true;
        vz::Vec2 middle = window->size.center();
        window->add<vz::Effect>({.at = middle + vz::Vec2{-120, 106}}, LIGHTS)->play("effect1", vz::LOOPS);
        auto rays = window->add<vz::Effect>({.at = middle + vz::Vec2{214, 104}, .scale = .8f}, LIGHTS);
        rays->play("effect2", vz::LOOPS);
        rays->opacity = .4f; // so that the hero stays visible behind the rays
    }
    constexpr float EDGE = 40; // distance from the screen's edge; the picture can be larger than the screen
    vz::Vec2 corner{std::min(shown->size.w / 2 - 72, size.w / 2 - EDGE),
                    std::min(shown->size.h / 2 - 70, size.h / 2 - EDGE)};
    container_->add<vz::Button>({.at = corner, .z = 2}, vz::Button::Options{.picture = "ui/close"})->onClick = [this] {
        callOpener();
    };
}

/// The view doesn't remove itself: its opener does, with an animation or at once.
void PictureView::callOpener() const
{
    if (closeCallback_)
        closeCallback_();
}
