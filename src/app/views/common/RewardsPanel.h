#pragma once
#include "app/rules/displayInfo.h"
#include "app/views/common/Celebration.h"

/// Celebrates prizes that the player has received.
class RewardsPanel : public Celebration
{
public:
    explicit RewardsPanel(const Prizes& prizes, std::function<void()> closed = {});
    void build() override;

    /// Opens it above everything that is open.
    static RewardsPanel* show(const Prizes& prizes, std::function<void()> closed = {});
    /// Adds a line between the title and the prizes.
    void setDesMsg(const std::string& richText);

private:
    Prizes prizes_;
};
