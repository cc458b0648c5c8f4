#pragma once
#include "vz/Sprite.h"

namespace vz {

/// A slider for whole numbers from 0 to a maximum.
class Slider : public Node
{
public:
    struct Pictures
    {
        std::string track;
        std::string knob;
        std::string filling;
    };
    Slider(Pictures pictures, Size size);
    void build() override;

    void setMaximum(int maximum);
    int maximum() const { return maximum_; }
    /// Doesn't call `onChange`.
    void setValue(int value);
    int value() const { return value_; }

    /// Called when the player has moved it to another value.
    std::function<void(int value)> onChange;
    std::function<void(int value)> onRelease;

    bool touched(const Touch& touch) override;

private:
    void place();

    Pictures pictures_;
    int maximum_ = 0;
    int value_ = 0;
    Node* fillingArea_ = nullptr;
    Sprite* knob_ = nullptr;
};

}
