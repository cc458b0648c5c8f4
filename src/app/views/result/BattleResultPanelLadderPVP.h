#pragma once
#include "app/manager/events/fight.h"
#include "app/views/common/heads.h"
#include "app/views/common/kit.h"
#include "message/ladder.pb.h"

namespace result {

/// One player's standing after a stored ladder fight.
struct LadderResultSide
{
    std::string nickname;
    PlayerHeadIcon::Data face;
    int64_t grade = 0;
    int64_t new_point = 0, old_point = 0;
};

/// Both standings as one text: "role|district|grade|points|points before", the attacker's first, the defender's behind
/// a comma. So they travel with a shared fight.
std::string ladderScore(const msg::FightArg& fight, const msg::RealtimeFinishNotify& result);
/// Nothing for a side that the text doesn't tell of.
std::array<std::optional<LadderResultSide>, 2> ladderSides(const msg::FightArg& fight, const std::string& score);

/// How a live fight on the ladder ended: the grade and the points won or lost. Of a stored one, both players' points.
class BattleResultPanelLadderPVP : public vz::Node
{
public:
    explicit BattleResultPanelLadderPVP(FightEnd end);
    void build() override;
    bool touched(const vz::Touch&) override { return true; }

private:
    void createEmblem(bool isWin);
    void createLive();
    void createReport();
    void createScoreNode(const LadderResultSide& side, float y);
    void createButtons();
    void share();

    FightEnd end_;
    const msg::RealtimeFinishNotify* live_ = nullptr;
    vz::Node* content_ = nullptr;
};

}
