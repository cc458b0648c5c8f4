/*
 * Previews the next grade of the hero's spirit and requests it.
 */
#pragma once
#include "app/views/spirit/SpiritPanel.h"

namespace spirit {

class SpiritUpGradePanel : public SpiritPanel
{
public:
    explicit SpiritUpGradePanel(SpiritModel& model);
    void updateUI() override;
};

}
