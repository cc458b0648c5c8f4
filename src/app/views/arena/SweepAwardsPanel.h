#pragma once
#include "app/views/common/LayerDialog.h"

namespace arena {

/// What many challenges at once have brought.
class SweepAwardsPanel : public LayerDialog
{
public:
    explicit SweepAwardsPanel(int64_t count);
    void build() override;

private:
    int64_t count_;
};

}
