#pragma once
#include "app/views/powerrace/Panel.h"

namespace powerrace {

/// The first three players on steps, the others below, the player's own place at the bottom.
class PRRankingAwardPanel : public Panel
{
public:
    void updateUI(const PowerRankingModel& model) override;

private:
    void showStep(vz::Node& on, const PowerRankingModel::Place& place);
    void showOwn(const PowerRankingModel::Standing& own, const std::vector<PowerRankingModel::Place>& places);
};

}
