#pragma once
#include "vz/Node.h"
#include "vz/Painter.h"
#include <cmath>
#include <numbers>

/// A road of dots, from its left end.
class Dots : public vz::Node
{
public:
    Dots(float length, float dot, vz::Color color) : Node(vz::Size{length, dot}), color_(color) { anchor = {0, .5f}; }

    void draw(vz::Painter& painter) override
    {
        constexpr int CORNERS = 20;
        constexpr float APART = 23; // from one to the next
        constexpr float ROUND = 2 * std::numbers::pi_v<float> / CORNERS;
        float radius = size.h / 2;
        std::vector<vz::Painter::Vertex> corners;
        for (float x = radius; x <= size.w - radius; x += APART) {
            auto rim = [&](int corner) {
                float angle = ROUND * static_cast<float>(corner);
                return vz::Painter::Vertex{
                    {x + radius * std::cos(angle), radius + radius * std::sin(angle)}, {}, color_};
            };
            for (int corner = 0; corner < CORNERS; corner++)
                corners.insert(corners.end(), {{{x, radius}, {}, color_}, rim(corner), rim(corner + 1)});
        }
        painter.triangles(nullptr, corners);
    }

private:
    vz::Color color_;
};
