#pragma once
#include "app/models/logic/Battle.h"
#include "vz/Node.h"

namespace battle {

class BattleRole;
class BattleView;

/// How one casting looks: the way there, the strike, what flies, the way back, and the camera.
/// Compares after every tick what the casting does now with what it did before.
class BattleCastShow : public vz::Node
{
public:
    BattleCastShow(BattleView& view, const logic::Casting& casting) : casting(casting), view_(view) {}

    const logic::Casting& casting;

    void startShow();
    /// After every tick.
    void updateShow();
    void left() override;

    /// An ultimate that has the screen to itself.
    bool isShowAoyi() const;
    bool isShowBiSha() const { return casting.spell->clas == logic::SPELL_CLASS_SKILL; }

private:
    using Next = std::function<void()>;

    BattleRole* caster() const;
    /// He hasn't begun anything else meanwhile.
    bool isCurrent() const { return !casting.source->casting_ins || casting.source->casting_ins == &casting; }
    void showFilm(const Next& next);
    void showAoyiFocusAction();
    void showBiShaFocusAction();
    vz::Vec2 getSuperFocus() const;
    void focusOnSpell(float zoom, float seconds);
    void showBackdrop();
    void followTargets();
    void hideBackdrop();
    void pauseFight(float seconds, Next next);

    void showSprint();
    void showBar();
    void showCast();
    void showReset();
    void showIdle();
    void resetHelper();
    void showName();

    BattleView& view_;
    int lastState_ = -1;
    bool filmRuns_ = false;
    bool hidesControls_ = false;
    bool hasResetHelper_ = false;
    vz::Ref<vz::Node> backdrop_;
};

}
