#pragma once
#include "app/models/powerrace/PowerRankingModel.h"
#include "vz/Node.h"

namespace powerrace {

/// Base of the tabs' panels, within the frame.
class Panel : public vz::Node
{
public:
    static constexpr vz::Size FRAME{574, 562};

    Panel() : Node(FRAME) {}
    virtual void updateUI(const PowerRankingModel& model) = 0;
};

inline constexpr float EDGE = 26, WIDTH = Panel::FRAME.w - 2 * EDGE; // of the content

/// The prizes of a drop, in a row that ends at `last`.
void showPrizes(vz::Node& on, int64_t drop, vz::Vec2 last, float width);

}
