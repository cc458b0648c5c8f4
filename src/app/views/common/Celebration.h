#pragma once
#include "vz/Node.h"

/// Celebrates something over the whole screen, until the player taps.
class Celebration : public vz::Node
{
public:
    explicit Celebration(std::function<void()> closed = {});
    /// Creates the light. Subclasses add their content on top.
    void build() override;

protected:
    /// A ribbon with the title, which jumps into its place.
    void showRibbon(vz::Vec2 at, const std::string& words, float scale = 1.2f);

private:
    void close();

    std::function<void()> closed_;
    bool isReady_ = false; // a tap that was meant for the screen below doesn't close it
};

/// "Tap to go on", breathing.
void showTapHint(vz::Node& on, vz::Vec2 at);
