#pragma once
#include "app/manager/events/fight.h"
#include "app/views/common/heads.h"
#include "app/views/common/kit.h"
#include "message/ladder.pb.h"

namespace result {

/// A player's grade and points after a recorded ladder fight.
struct LadderResultSide
{
    std::string nickname;
    PlayerHeadIcon::Data face;
    int64_t grade = 0;
    int64_t new_point = 0, old_point = 0;
};

/// Both players' results as one text: "role|district|grade|points|points before", the attacker first, then a comma and
/// the defender. Shared fights carry it.
std::string ladderScore(const msg::FightArg& fight, const msg::RealtimeFinishNotify& result);
/// Reads such a text. Empty for a player who isn't in it.
std::array<std::optional<LadderResultSide>, 2> ladderSides(const msg::FightArg& fight, const std::string& score);

/// The result of a live ladder fight: the grade, and the points won or lost. For a recorded fight, both players'
/// points.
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
