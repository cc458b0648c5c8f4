#pragma once
#include "vz/Sprite.h"

namespace vz {

/// A bar that fills from the left. The filling keeps its rounded ends.
class ProgressBar : public Node
{
public:
    /// Pictures of the ground and the filling; the filling lies `inset` points inside the ground.
    ProgressBar(std::string ground, std::string filling, Size size, float inset = 0);
    void build() override;

    /// 0 to 100, fractions allowed.
    void setPercent(float percent);
    float percent() const { return percent_; }
    /// Runs there; a new target replaces the old one.
    void progressTo(float percent, float seconds, std::function<void()> done = {});
    /// Runs over several laps: 250 fills it twice and a half. Downward too. `onLap` at every whole hundred.
    void runLaps(float from, float to, float unitsPerSecond, std::function<void(int lap)> onLap = {},
                 std::function<void()> done = {});
    void setFilling(std::string_view path);

private:
    std::string groundPath_;
    std::string fillingPath_;
    float inset_;
    NinePatch* filling_ = nullptr;
    Node* window_ = nullptr;
    float percent_ = 0;
};

/// A picture uncovered like the hand of a clock sweeps, from the top clockwise.
class RadialBar : public Sprite
{
public:
    explicit RadialBar(std::string_view path) : Sprite(path) {}
    void setPercent(float percent) { percent_ = percent; }
    void progressTo(float percent, float seconds);
    void draw(Painter& painter) override;

private:
    float percent_ = 100;
};

}
