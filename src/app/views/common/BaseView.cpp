#include "app/views/common/BaseView.h"
#include "app/manager/App.h"
#include "app/manager/backkey.h"
#include "vz/Shield.h"
#include "vz/Stage.h"
#include "vz/runInstead.h"

BaseView::BaseView() : Node(vz::Stage::get().size)
{
    touchable = true;
}

vz::Sprite* BaseView::showBg(std::string_view picture)
{
    if (background_) // a screen keeps its first picture
        return background_;
    background_ = add<vz::Sprite>({.at = center(), .z = -100}, picture);
    // Covers the screen without changing its shape.
    auto own = background_->pictureSize();
    background_->size = own * std::max(size.w / std::max(own.w, 1.f), size.h / std::max(own.h, 1.f));
    return background_;
}

void BaseView::fadeBgIn()
{
    constexpr float SECONDS = .2f, BARELY_VISIBLE = .1f;
    if (!background_)
        return;
    background_->opacity = BARELY_VISIBLE; // something of it shows from the first frame on
    runInstead(*background_, vz::fadeIn(SECONDS, vz::Ease::SineIn));
}

void BaseView::fadeBgOut(float seconds)
{
    if (background_)
        runInstead(*background_, vz::fadeOut(seconds, vz::Ease::SineOut));
}

vz::Ptr<MaskLayer> BaseView::createMaskPanel(float opacity, std::function<void(MaskLayer&)> touched)
{
    auto mask = vz::make<MaskLayer>(vz::Color(0x0c0a28, static_cast<uint8_t>(opacity * 255)));
    mask->anchor = {0, 0};
    if (touched)
        mask->onClick = [mask = mask.get(), touched = std::move(touched)](vz::Vec2) { touched(*mask); };
    return mask;
}

void BaseView::pop()
{
    app.scene->pop(*this);
}

void BaseView::enableTouch(bool able)
{
    if (able && lock_)
        lock_->remove();
    else if (!able && !lock_) {
        lock_ = add<vz::Shield>({.z = 9999999}, size);
        onBackKey(*lock_, [] {});
    }
}
