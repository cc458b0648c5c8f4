#pragma once
#include "app/rules/displayInfo.h"
#include "app/views/common/LayerDialog.h"

/// What a box holds, before it is opened.
class BoxRewardsDialog : public LayerDialog
{
public:
    BoxRewardsDialog(std::string title, Prizes prizes);
    /// Everything that a drop can give.
    BoxRewardsDialog(std::string title, int64_t drop);
    void build() override;

private:
    Prizes prizes_;
};
