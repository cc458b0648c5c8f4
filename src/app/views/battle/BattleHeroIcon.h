#pragma once
#include "app/models/logic/Battle.h"
#include "app/views/common/kit.h"
#include "vz/Effect.h"

namespace battle {

class BattleView;

/// A hero's portrait at the lower edge of a fight. A tap uses the skill, a swipe up or down the ultimate.
class BattleHeroIcon : public vz::Node
{
public:
    enum Kind { Skill = 1, Ultimate = 3 };

    BattleHeroIcon(BattleView& view, int index);
    void build() override;

    /// Null: the place is empty, or still locked.
    void updateData(logic::Unit* unit);
    logic::Unit* unit() const { return unit_; }
    /// Call it every frame.
    void updateShow();

    bool touched(const vz::Touch& touch) override;
    /// Uses the hero's skill or ultimate. False when the hero is dead.
    bool use(Kind kind);

    bool hidesUltimate = false; // the tutorial points at another hero's ultimate

private:
    void showLock();
    void updateReady();
    void updateState();
    void updateBomb();
    void updateUltimate();
    vz::Effect* addLightEffect(const std::string& path, int z);

    BattleView& view_;
    int index_;
    logic::Unit* unit_ = nullptr;
    vz::Node* picture_ = nullptr;
    vz::ProgressBar* hpBar_ = nullptr;
    vz::ProgressBar* spBar_ = nullptr;
    bool isDying_ = false;
    bool canSkill_ = false;
    std::string_view shownState_; // the action of the effect `state_`
    double readyAt_ = 0;
    vz::Ref<vz::Effect> skillBack_, skillFront_, superBack_, superFront_, state_, bomb_;
};

}
