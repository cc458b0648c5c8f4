#include "app/views/rebirth/ChangeSuccesPanel.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/backkey.h"
#include "app/views/common/MaskLayer.h"
#include "app/views/common/rays.h"
#include "vz/Stage.h"

namespace rebirth {

using vz::Vec2;

namespace {

enum Text : int64_t { TEXT_TAP_TO_GO_ON = 4238 };

}

ChangeSuccesPanel::ChangeSuccesPanel(Options options) : Node(vz::Stage::get().size), options_(std::move(options)) {}

void ChangeSuccesPanel::build()
{
    auto middle = center();
    auto mask = add<MaskLayer>({.at = middle}, vz::Color(0x0c0a28, 208));
    mask->onClick = [this](Vec2) { close(); };
    onBackKey(*this, [this] { close(); });
    after(.6, [this] { isReady_ = true; });
    showRays(*this, .9f);
    auto ribbon = kit::title(*this, {.at = middle + Vec2{0, 200}}, options_.title, 1.2f);
    ribbon->run(seq(vz::scaleTo(1.45f, .08f), vz::scaleTo(1.2f, .15f, vz::Ease::BackOut)));

    constexpr float APART = 190;
    add({.at = middle - Vec2{APART, 0}, .anchor = {.5f, .5f}, .z = 1}, options_.before);
    auto after = add({.at = middle + Vec2{APART, 0}, .anchor = {.5f, .5f}, .z = 1}, options_.after);
    kit::glow(*after, after->size);
    after->scale = {0, 0};
    after->run(seq(vz::wait(.25f), vz::scaleTo(1, .3f, vz::Ease::BackOut)));
    add<vz::Sprite>({.at = middle, .z = 1}, "ui/arrow");
    kit::label(*this, {.at = middle - Vec2{0, 210}}, text(TEXT_TAP_TO_GO_ON), style::LABEL.sized(20))
        ->run(vz::forever(seq(vz::fadeTo(.4f, .8f), vz::fadeTo(1, .8f))));
}

void ChangeSuccesPanel::show(Options options)
{
    app.scene->getLayerPop()->attach(vz::make<ChangeSuccesPanel>(std::move(options)));
}

void ChangeSuccesPanel::close()
{
    if (!isReady_)
        return;
    auto closed = std::move(options_.closed);
    remove();
    if (closed)
        closed();
}

}
