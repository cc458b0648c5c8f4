#pragma once
#include "app/views/common/LayerDialog.h"

namespace arena {

/// The results of a sweep.
class SweepAwardsPanel : public LayerDialog
{
public:
    explicit SweepAwardsPanel(int64_t count);
    void build() override;

private:
    int64_t count_;
};

}
