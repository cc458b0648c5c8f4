#include "app/views/common/MaskLayer.h"
#include "vz/Stage.h"

MaskLayer::MaskLayer(vz::Color color) : Shade(vz::Stage::get().size, color)
{
    touchable = true;
}

bool MaskLayer::touched(const vz::Touch& touch)
{
    if (touch.phase == vz::Touch::Ended && touch.isTap())
        if (auto call = onClick)
            call(touch.at);
    return true;
}
