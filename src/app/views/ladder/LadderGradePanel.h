#pragma once
#include "app/views/common/LayerDialog.h"

namespace ladder {

/// All grades, with the points at which each begins and its prizes.
class LadderGradePanel : public LayerDialog
{
public:
    explicit LadderGradePanel(int64_t grade);
    void build() override;

private:
    int64_t grade_; // the player's own
};

}
