#pragma once
#include "vz/Sprite.h"

namespace vz {

/// A bar that fills from the left. The filling keeps its rounded ends.
class ProgressBar : public Node
{
public:
    /// Takes the pictures of background and filling. The filling lies `inset` points inside the background.
    ProgressBar(std::string background, std::string filling, Size size, float inset = 0);
    void build() override;

    /// 0 to 100, fractions allowed.
    void setPercent(float percent);
    float percent() const { return percent_; }
    /// Animates the bar to a value. A new call replaces the old one.
    void progressTo(float percent, float seconds, std::function<void()> done = {});
    /// Animates the bar over several laps, up or down: 250 is two full bars and a half. `onLap` is called at every
    /// whole hundred.
    void runLaps(float from, float to, float unitsPerSecond, std::function<void(int lap)> onLap = {},
                 std::function<void()> done = {});
    void setFilling(std::string_view path);

private:
    std::string backgroundPath_;
    std::string fillingPath_;
    float inset_;
    NinePatch* filling_ = nullptr;
    Node* fillingArea_ = nullptr;
    float percent_ = 0;
};

/// A picture that is revealed clockwise from the top, like a cooldown on a clock face.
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
