#pragma once
#include "app/rules/things.h"
#include "app/views/common/Celebration.h"

/// Rewards received.
class RewardsPanel : public Celebration
{
public:
    explicit RewardsPanel(const Prizes& prizes, std::function<void()> closed = {});
    void build() override;

    /// Opens it above everything that is open.
    static RewardsPanel* show(const Prizes& prizes, std::function<void()> closed = {});
    /// A line under the rewards.
    void setDesMsg(const std::string& richText);

private:
    Prizes prizes_;
};
