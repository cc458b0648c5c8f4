#include "vz/Slider.h"

namespace vz {

Slider::Slider(Pictures pictures, Size size) : Node(size), pictures_(std::move(pictures))
{
    anchor = {.5f, .5f};
    touchable = true;
}

void Slider::build()
{
    add<NinePatch>({.at = center()}, pictures_.track, size);
    fillingArea_ = add<Node>({}, size);
    fillingArea_->clips = true;
    fillingArea_->add<NinePatch>({.anchor = {0, 0}}, pictures_.filling, size);
    knob_ = add<Sprite>({.at = center()}, pictures_.knob);
    place();
}

void Slider::setMaximum(int maximum)
{
    maximum_ = std::max(maximum, 0);
    setValue(value_);
}

void Slider::setValue(int value)
{
    value_ = std::clamp(value, 0, maximum_);
    place();
}

void Slider::place()
{
    float part = maximum_ ? static_cast<float>(value_) / static_cast<float>(maximum_) : 0;
    fillingArea_->size.w = size.w * part;
    knob_->position.x = size.w * part;
}

bool Slider::touched(const Touch& touch)
{
    if (touch.phase != Touch::Cancelled) {
        float part = std::clamp(fromScreen(touch.at).x / std::max(size.w, 1.f), 0.f, 1.f);
        int chosen = static_cast<int>(std::lround(part * static_cast<float>(maximum_)));
        if (chosen != value_) {
            setValue(chosen);
            if (onChange)
                onChange(chosen);
        }
    }
    if ((touch.phase == Touch::Ended || touch.phase == Touch::Cancelled) && onRelease)
        onRelease(value_);
    return true;
}

}
