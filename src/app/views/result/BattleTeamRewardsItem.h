#pragma once
#include "app/manager/events/fight.h"
#include "app/views/common/kit.h"

namespace result {

/// A team member's prizes.
class BattleTeamRewardsItem : public vz::Node
{
public:
    explicit BattleTeamRewardsItem(FightEnd::Team::Member member);
    void build() override;

private:
    FightEnd::Team::Member member_;
};

}
