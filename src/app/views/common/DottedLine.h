#pragma once
#include "vz/Node.h"
#include "vz/Painter.h"
#include <cmath>
#include <numbers>

/// A dotted line, from its left end.
class DottedLine : public vz::Node
{
public:
    DottedLine(float length, float dot, vz::Color color) : Node(vz::Size{length, dot}), color_(color)
    {
        anchor = {0, .5f};
    }

    void draw(vz::Painter& painter) override
    {
        constexpr float APART = 23; // from one dot to the next
        float radius = size.h / 2;
        std::vector<vz::Painter::Vertex> triangles;
        for (float x = radius; x <= size.w - radius; x += APART)
            addDot(triangles, {x, radius}, radius);
        painter.triangles(nullptr, triangles); // without a picture: in the colour of their corners
    }

private:
    /// A dot is a polygon. A ring around it, which fades out, makes its edge soft.
    void addDot(std::vector<vz::Painter::Vertex>& triangles, vz::Vec2 middle, float radius) const
    {
        constexpr int CORNERS = 20;
        constexpr float TURN = 2 * std::numbers::pi_v<float> / CORNERS, HALF_RING = .5f;
        auto at = [&](int corner, float distance, vz::Color color) {
            float angle = TURN * static_cast<float>(corner);
            return vz::Painter::Vertex{
                {middle.x + distance * std::cos(angle), middle.y + distance * std::sin(angle)}, {}, color};
        };
        auto transparent = color_;
        transparent.a = 0;
        for (int corner = 0; corner < CORNERS; corner++) {
            auto inner = at(corner, radius - HALF_RING, color_), nextInner = at(corner + 1, radius - HALF_RING, color_);
            auto outer = at(corner, radius + HALF_RING, transparent),
                 nextOuter = at(corner + 1, radius + HALF_RING, transparent);
            // A slice of the polygon, and the part of the ring beyond it.
            triangles.insert(triangles.end(), {{middle, {}, color_}, inner, nextInner});
            triangles.insert(triangles.end(), {inner, outer, nextOuter, inner, nextOuter, nextInner});
        }
    }

    vz::Color color_;
};
