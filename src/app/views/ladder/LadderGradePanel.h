#pragma once
#include "app/views/common/LayerDialog.h"

namespace ladder {

/// All grades: at how many points each begins, and what it brings.
class LadderGradePanel : public LayerDialog
{
public:
    explicit LadderGradePanel(int64_t grade);
    void build() override;

private:
    int64_t grade_; // the player's own
};

}
