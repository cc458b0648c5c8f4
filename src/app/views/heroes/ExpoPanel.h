#pragma once
#include "app/views/heroes/GrowthPanel.h"

namespace heroes {

/// Walls that a hero runs against until they give way; then all that he has counts for more.
class ExpoPanel : public GrowthPanel
{
public:
    using GrowthPanel::GrowthPanel;

private:
    void show() override;
};

}
