#include "app/views/rebirth/ChangeSuccesPanel.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/views/common/kit.h"

namespace rebirth {

using vz::Vec2;

ChangeSuccesPanel::ChangeSuccesPanel(Options options) : Celebration(options.closed), options_(std::move(options)) {}

void ChangeSuccesPanel::build()
{
    Celebration::build();
    auto middle = center();
    showRibbon(middle + Vec2{0, 200}, options_.title);

    constexpr float APART = 190;
    add({.at = middle - Vec2{APART, 0}, .anchor = {.5f, .5f}, .z = 1}, options_.left);
    auto right = add({.at = middle + Vec2{APART, 0}, .anchor = {.5f, .5f}, .z = 1}, options_.right);
    kit::glow(*right, right->size);
    right->scale = {0, 0};
    right->run(seq(vz::wait(.25f), vz::scaleTo(1, .3f, vz::Ease::BackOut)));
    add<vz::Sprite>({.at = middle, .z = 1}, "ui/arrow");
    showTapHint(*this, middle - Vec2{0, 210});
}

void ChangeSuccesPanel::show(Options options)
{
    app.scene->getLayerPop()->attach(vz::make<ChangeSuccesPanel>(std::move(options)));
}

}
