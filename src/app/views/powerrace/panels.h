#pragma once
#include "app/models/powerrace/PowerRankingModel.h"
#include "app/rules/displayInfo.h"
#include "app/views/common/kit.h"

namespace powerrace {

/// Base of the tabs' panels, within the frame.
class Panel : public vz::Node
{
public:
    static constexpr vz::Size FRAME{574, 562};

    Panel() : Node(FRAME) {}
    virtual void updateUI(const PowerRankingModel& model) = 0;
};

/// The first three players on steps, the others below, the player's own place at the bottom.
class PRRankingAwardPanel : public Panel
{
public:
    void updateUI(const PowerRankingModel& model) override;

private:
    void showStep(vz::Node& on, const PowerRankingModel::Place& place);
    void showOwn(const PowerRankingModel::Standing& own, const std::vector<PowerRankingModel::Place>& places);
};

/// Goals that every player can reach. The next one comes first, those already reached last.
class PRPowerAwardPanel : public Panel
{
public:
    void updateUI(const PowerRankingModel& model) override;
};

/// The hero that the first player wins, with a fight to try her.
class PRHeroPreview : public Panel
{
public:
    void updateUI(const PowerRankingModel& model) override;
};

class PRRulePanel : public Panel
{
public:
    void updateUI(const PowerRankingModel& model) override;
};

}
