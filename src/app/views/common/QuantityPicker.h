#pragma once
#include "app/views/common/kit.h"

/// Chooses a number from 1 to a maximum: a slider between minus and plus, which repeat while they are held. With a
/// maximum of 0 it stays at 0.
class QuantityPicker : public vz::Node
{
public:
    explicit QuantityPicker(int64_t most, float width = 372);
    void build() override;

    int64_t quantity() const { return quantity_; }
    int64_t most() const { return most_; }
    void choose(int64_t quantity);
    /// Sets the maximum and returns to 1.
    void setMaxQuantity(int64_t most);
    /// Stops the knob and the plus button at what the player can pay for. `quantity()` can still be higher.
    void stopAt(int64_t limit);

    /// With false it only shows the quantity.
    void setEnabled(bool enabled);

    /// Called after every change, also from code.
    std::function<void(int64_t quantity)> onChange;

private:
    int64_t most_;
    int64_t quantity_ = 1;
    vz::Slider* slider_ = nullptr;
    vz::Button* minus_ = nullptr;
    vz::Button* plus_ = nullptr;
};
