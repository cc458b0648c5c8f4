#pragma once
#include "app/views/heroes/GrowthPanel.h"

namespace heroes {

/// Breakthroughs. Each attempt costs items and may bring the next level, which raises the hero's attributes. A failed
/// one fills the bar, and a full bar makes the next level certain.
class ExpoPanel : public GrowthPanel
{
public:
    using GrowthPanel::GrowthPanel;

private:
    void show() override;
    void showProgress(int64_t reached, int64_t needed);
};

}
