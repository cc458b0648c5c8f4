#pragma once
#include "app/views/powerrace/Panel.h"

namespace powerrace {

/// Goals that every player can reach. The next one comes first, those already reached last.
class PRPowerAwardPanel : public Panel
{
public:
    void updateUI(const PowerRankingModel& model) override;
};

}
