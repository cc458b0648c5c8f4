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
        constexpr int CORNERS = 20;
        constexpr float APART = 23, EDGE = .5f; // from one to the next; half its width
        constexpr float ROUND = 2 * std::numbers::pi_v<float> / CORNERS;
        float radius = size.h / 2;
        std::vector<vz::Painter::Vertex> corners;
        for (float x = radius; x <= size.w - radius; x += APART) {
            auto rim = [&](int corner, float far, vz::Color color) {
                float angle = ROUND * static_cast<float>(corner);
                return vz::Painter::Vertex{{x + far * std::cos(angle), radius + far * std::sin(angle)}, {}, color};
            };
            auto gone = color_; // a soft edge
            gone.a = 0;
            for (int corner = 0; corner < CORNERS; corner++) {
                auto here = rim(corner, radius - EDGE, color_), next = rim(corner + 1, radius - EDGE, color_);
                auto beyond = rim(corner, radius + EDGE, gone), after = rim(corner + 1, radius + EDGE, gone);
                corners.insert(corners.end(),
                               {{{x, radius}, {}, color_}, here, next, here, beyond, after, here, after, next});
            }
        }
        painter.triangles(nullptr, corners);
    }

private:
    vz::Color color_;
};
