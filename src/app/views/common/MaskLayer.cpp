#include "app/views/common/MaskLayer.h"
#include "app/manager/backkey.h"
#include "vz/Stage.h"

MaskLayer::MaskLayer(vz::Color color) : ColorRect(vz::Stage::get().size, color)
{
    touchable = true;
}

void MaskLayer::build()
{
    ColorRect::build();
    constexpr vz::Vec2 BESIDE_ALL{-1, -1}; // the back key acts like a tap outside of the dialog
    onBackKey(*this, [this] {
        if (auto call = onClick)
            call(BESIDE_ALL);
    });
}

bool MaskLayer::touched(const vz::Touch& touch)
{
    if (touch.phase == vz::Touch::Ended && touch.isTap())
        if (auto call = onClick) // a copy: the call may remove this layer
            call(touch.at);
    return true;
}
