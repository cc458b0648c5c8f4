#pragma once
#include "app/manager/events/fight.h"
#include "app/views/common/kit.h"

namespace result {

/// What one member of a team has got.
class BattleTeamRewardsItem : public vz::Node
{
public:
    explicit BattleTeamRewardsItem(FightEnd::Team::Member member);
    void build() override;

private:
    FightEnd::Team::Member member_;
};

}
