#include "app/views/common/Celebration.h"
#include "app/config/texts.h"
#include "app/manager/backkey.h"
#include "app/manager/constants/words.h"
#include "app/views/common/MaskLayer.h"
#include "app/views/common/kit.h"
#include "app/views/common/rays.h"
#include "vz/Stage.h"

Celebration::Celebration(std::function<void()> closed) : Node(vz::Stage::get().size), closed_(std::move(closed)) {}

void Celebration::build()
{
    constexpr double READY = .5; // seconds
    constexpr float OPACITY = .9f;
    auto mask = add<MaskLayer>({.at = center()}, vz::Color(0x0c0a28, 204));
    mask->onClick = [this](vz::Vec2) { close(); };
    onBackKey(*this, [this] { close(); });
    after(READY, [this] { isReady_ = true; });
    showRays(*this, OPACITY);
}

void Celebration::showRibbon(vz::Vec2 at, const std::string& words, float scale)
{
    auto ribbon = kit::title(*this, {.at = at, .z = 2, .scale = scale}, words);
    ribbon->run(seq(vz::scaleTo(scale * 1.2f, .08f), vz::scaleTo(scale, .15f, vz::Ease::BackOut)));
}

void Celebration::close()
{
    if (!isReady_)
        return;
    auto closed = std::move(closed_);
    remove();
    if (closed)
        closed();
}

void showTapHint(vz::Node& on, vz::Vec2 at)
{
    auto hint = kit::label(on, {.at = at, .z = 2}, text(WORD_TAP_TO_GO_ON), style::LABEL.sized(20));
    hint->run(vz::forever(seq(vz::fadeTo(.4f, .8f), vz::fadeTo(1, .8f))));
}
