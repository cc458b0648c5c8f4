#include "app/views/common/QuantityPicker.h"

QuantityPicker::QuantityPicker(int64_t most, float width) : Node(vz::Size{width, 52}), most_(std::max<int64_t>(most, 0))
{
    anchor = {.5f, .5f};
}

void QuantityPicker::build()
{
    auto addStep = [&](float x, const char* picture, int by) {
        auto button = add<vz::Button>({.at = {x, size.h / 2}},
                                      vz::Button::Options{.picture = picture, .size = {52, 52}, .coolDown = 0});
        button->onClick = button->onHold = [this, by] { choose(quantity_ + by); };
        return button;
    };
    slider_ = add<vz::Slider>({.at = center(), .anchor = {.5f, .5f}},
                              vz::Slider::Pictures{"ui/bar_bg", "ui/row_step_knob", "ui/bar_exp"},
                              vz::Size{size.w - 172, 24});
    slider_->onChange = [this](int value) { choose(value + 1); };
    minus_ = addStep(26, "ui/row_step_minus", -1);
    plus_ = addStep(size.w - 26, "ui/row_step_plus", 1);
    setMaxQuantity(most_);
}

void QuantityPicker::setMaxQuantity(int64_t most)
{
    most_ = std::max<int64_t>(most, 0);
    // The slider counts from 0, but needs a maximum of 1 to be full when there is nothing to choose.
    slider_->setMaximum(static_cast<int>(std::max<int64_t>(most_ - 1, 1)));
    slider_->touchable = most_ > 1;
    choose(1);
}

void QuantityPicker::choose(int64_t quantity)
{
    quantity_ = std::clamp<int64_t>(quantity, std::min<int64_t>(most_, 1), most_);
    slider_->setValue(static_cast<int>(most_ > 1 ? quantity_ - 1 : most_));
    minus_->setEnabled(quantity_ > 1);
    plus_->setEnabled(quantity_ < most_);
    if (onChange)
        onChange(quantity_);
}

void QuantityPicker::stopAt(int64_t limit)
{
    // `quantity_` stays what the player has dragged the knob to: the dialog shows its price in red, and refuses it.
    bool isBelow = quantity_ < limit;
    bool hasChoice = most_ > 1;
    if (isBelow || !hasChoice)
        return;
    int64_t sliderValue = std::max<int64_t>(limit - 1, 0);
    slider_->setValue(static_cast<int>(sliderValue));
    plus_->setEnabled(false);
}

void QuantityPicker::setEnabled(bool enabled)
{
    gray = !enabled;
    slider_->touchable = enabled && most_ > 1;
    minus_->touchable = plus_->touchable = enabled;
}
