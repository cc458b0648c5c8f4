#pragma once
#include "app/views/common/MaskLayer.h"
#include "app/views/common/versus.h"
#include "message/ladder.pb.h"

namespace ladder {

/// An opponent has been found: shows both players, then starts the live fight.
class LadderResultPanel2 : public MaskLayer
{
public:
    explicit LadderResultPanel2(msg::RealtimeMatchingNotify notice);
    void build() override;

private:
    void addSide(const msg::FightTeamArg& team, versus::Side side, float x);

    msg::RealtimeMatchingNotify notice_;
};

}
