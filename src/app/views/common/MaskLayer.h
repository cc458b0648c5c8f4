#pragma once
#include "vz/Sprite.h"

/// Darkens the whole screen and takes all touches. The back key works like a tap outside of its content. `onClick` gets
/// the position.
class MaskLayer : public vz::ColorRect
{
public:
    explicit MaskLayer(vz::Color color = vz::Color(0x0c0a28, 176));
    void build() override;
    bool touched(const vz::Touch& touch) override;

    std::function<void(vz::Vec2 at)> onClick;
};
