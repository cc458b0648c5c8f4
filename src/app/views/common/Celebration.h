#pragma once
#include "vz/Node.h"

/// Something good has happened: over the whole screen, in the light, until the player taps.
class Celebration : public vz::Node
{
public:
    explicit Celebration(std::function<void()> closed = {});
    /// The light. What it's about comes on top.
    void build() override;

protected:
    /// What has happened; it jumps into its place.
    void showRibbon(vz::Vec2 at, const std::string& words, float scale = 1.2f);

private:
    void close();

    std::function<void()> closed_;
    bool isReady_ = false; // a tap that was meant for the screen below doesn't close it
};

/// "Tap to go on", breathing.
void showTapHint(vz::Node& on, vz::Vec2 at);
