#pragma once
#include "app/manager/events/role.h"
#include "app/views/common/kit.h"
#include <deque>

/// Shows prizes as lines that rise in the middle of the screen and fade, one after the other.
class Rewards : public vz::Node
{
public:
    /// Adds lines to the queue, which all callers share.
    static void addData(const std::vector<GainedPrize>& prizes);

    void build() override;
    void left() override;

private:
    static std::deque<GainedPrize>& waitingPrizes();
    void insert(const std::vector<GainedPrize>& prizes);
    void showNext();
    void show(const GainedPrize& prize);
    bool isIdle() const { return children().empty(); }

    static vz::Ref<Rewards> live_;
};
