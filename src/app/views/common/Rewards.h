#pragma once
#include "app/manager/events/role.h"
#include "app/views/common/kit.h"

/// What was just gained: one line after the other rises in the middle of the screen and fades.
class Rewards : public vz::Node
{
public:
    /// Lines that wait are shown first, whoever added them.
    static void addData(const std::vector<GainedReward>& rewards);

    void build() override;
    void left() override;

private:
    void insert(const std::vector<GainedReward>& rewards);
    void showNext();
    void show(const GainedReward& reward);
    bool isIdle() const { return children().empty(); }

    static vz::Ref<Rewards> live_;
};
