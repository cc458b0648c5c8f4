#pragma once
#include "app/models/powerrace/PowerRankingModel.h"
#include "app/rules/things.h"
#include "app/views/common/kit.h"

namespace powerrace {

/// What one of the tabs opens, inside the frame.
class Panel : public vz::Node
{
public:
    static constexpr vz::Size FRAME{574, 562};

    Panel() : Node(FRAME) {}
    virtual void updateUI(const PowerRankingModel& model) = 0;
};

/// The first three on their steps, the others below, the player at the foot.
class PRRankingAwardPanel : public Panel
{
public:
    void updateUI(const PowerRankingModel& model) override;

private:
    void showStep(vz::Node& on, const PowerRankingModel::Place& place);
    void showOwn(const PowerRankingModel::Standing& own, const std::vector<PowerRankingModel::Place>& places);
};

/// Goals for everybody: the next one first, those behind the player last.
class PRPowerAwardPanel : public Panel
{
public:
    void updateUI(const PowerRankingModel& model) override;
};

/// Whom the best one takes home, and a fight to try her out.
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
