#include "app/views/battlefield/Rocker.h"
#include "app/manager/events/battlefield.h"
#include <numbers>

namespace battlefield {

using vz::Size;
using vz::Vec2;

namespace {

constexpr Size RING{204, 204};
constexpr int STEPS = 32; // number of directions

}

Rocker::Rocker(const Model& model) : Node(RING), model_(model)
{
    touchable = true;
}

void Rocker::build()
{
    add<vz::Sprite>({.at = center()}, "ui/battlefield_rocker_ring")->size = RING;
    knob_ = add<vz::Sprite>({.at = center()}, "ui/battlefield_rocker_knob");
    knob_->size = {180, 180};
}

bool Rocker::touched(const vz::Touch& touch)
{
    bool isHeld = touch.phase == vz::Touch::Began || touch.phase == vz::Touch::Moved;
    setDirection(isHeld ? fromScreen(touch.at) - center() : Vec2{});
    return true;
}

/// Moves the knob, and reports the direction if it has changed: one of 32, or none while the knob is near the middle.
void Rocker::setDirection(Vec2 pull)
{
    constexpr float FARTHEST = 62, STILL = 14;
    constexpr double TURN = 2 * std::numbers::pi;
    float length = pull.length();
    knob_->position = center() + pull * std::min(1.f, FARTHEST / std::max(length, 1.f));
    int step =
        length < STILL ? -1 : static_cast<int>(std::lround(std::atan2(pull.y, pull.x) / TURN * STEPS + STEPS)) % STEPS;
    if (std::exchange(step_, step) == step)
        return;
    int64_t frame = model_.getCurFrame();
    // `moveNum` are the frames since the last turn.
    RockerDirection direction{.moveNum = frame - std::exchange(turnedAt_, frame), .frame = frame};
    if (step >= 0) {
        direction.x = std::cos(step * TURN / STEPS);
        direction.y = std::sin(step * TURN / STEPS);
    }
    app.events.dispatch(ROCKER_DIRECTION_CHANGE, direction);
}

}
