#pragma once
#include "app/views/heroes/GrowthPanel.h"

namespace practice {

/// Training, which changes attributes a little, up or down. The player keeps the result or discards it.
class TrainPanel : public heroes::GrowthPanel
{
public:
    using GrowthPanel::GrowthPanel;

private:
    void show() override;
    void showDecision();
    void showTraining();
};

}
