#pragma once
#include "app/rules/things.h"
#include "app/views/common/MaskLayer.h"

/// Rewards received, over the whole screen until the player taps.
class RewardsPanel : public vz::Node
{
public:
    explicit RewardsPanel(const Prizes& prizes, std::function<void()> closed = {});
    void build() override;

    /// Opens it above everything that is open.
    static RewardsPanel* show(const Prizes& prizes, std::function<void()> closed = {});
    /// A line under the rewards.
    void setDesMsg(const std::string& richText);

private:
    void close();

    Prizes prizes_;
    std::function<void()> closed_;
    bool isReady_ = false; // a tap that was meant for the screen below doesn't close it
};
