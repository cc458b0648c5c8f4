#pragma once
#include "app/views/battlefield/map.h"

namespace battlefield {

/// The joystick. Calls back when its direction changes.
class Rocker : public vz::Node
{
public:
    explicit Rocker(const Model& model);
    void build() override;
    bool touched(const vz::Touch& touch) override;

private:
    void setDirection(vz::Vec2 pull);

    const Model& model_;
    vz::Sprite* knob_ = nullptr;
    int step_ = -1; // the present direction; -1: none
    int64_t turnedAt_ = 0;
};

}
