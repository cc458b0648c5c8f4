#pragma once
#include "app/views/common/kit.h"

/// Chooses a whole number from 1 to a most: a slider between minus and plus, which run on while they are held.
/// With a most of 0 there is nothing to choose, and it stays 0.
class QuantityPicker : public vz::Node
{
public:
    explicit QuantityPicker(int64_t most, float width = 372);
    void build() override;

    int64_t quantity() const { return quantity_; }
    int64_t most() const { return most_; }
    void choose(int64_t quantity);
    /// Begins anew at 1.
    void setMost(int64_t most);
    /// Nobody can go further than this, whatever has been chosen.
    void stopAt(int64_t quantity);

    /// Off: shows what is chosen, and takes no touch.
    void setEnabled(bool enabled);

    /// After every choice, also from code.
    std::function<void(int64_t quantity)> onChange;

private:
    int64_t most_;
    int64_t quantity_ = 1;
    vz::Slider* slider_ = nullptr;
    vz::Button* minus_ = nullptr;
    vz::Button* plus_ = nullptr;
};
