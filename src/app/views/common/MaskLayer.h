#pragma once
#include "vz/Sprite.h"

/// Darkens the whole screen and takes every touch, and the back key like a click beside what lies on it. A click tells
/// where it was.
class MaskLayer : public vz::Shade
{
public:
    explicit MaskLayer(vz::Color color = vz::Color(0x0c0a28, 176));
    void build() override;
    bool touched(const vz::Touch& touch) override;

    std::function<void(vz::Vec2 at)> onClick;
};
