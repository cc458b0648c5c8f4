#pragma once
#include "app/models/logic/Battle.h"
#include "vz/Node.h"

namespace vz {
class Effect;

}

namespace battle {

class BattleRole;
class BattleView;

/// Shows one casting of a spell: the way to the target, the strike, projectiles, the way back, and the camera. After
/// every tick it compares the casting's present state with the one before.
class BattleCastShow : public vz::Node
{
public:
    BattleCastShow(BattleView& view, const logic::Casting& casting) : casting(casting), view_(view) {}

    const logic::Casting& casting;

    void startShow();
    /// Call it after every tick.
    void updateShow();
    void left() override;

    /// Whether this is an ultimate ("aoyi") that takes over the whole screen.
    bool isShowAoyi() const;
    bool isShowBiSha() const { return casting.spell->clas == logic::SPELL_CLASS_SKILL; }
    bool isUltimate() const
    {
        return casting.spell->clas == logic::SPELL_CLASS_SUPER &&
               casting.spell->trigger == logic::SPELL_TRIGGER_BY_ANGER;
    }

private:
    BattleRole* caster() const;
    /// Whether the caster hasn't begun another casting meanwhile.
    bool isCurrent() const { return !casting.source->casting_ins || casting.source->casting_ins == &casting; }
    /// Shows the film of an ultimate, if it has one, then calls `next`.
    void showFilm(const std::function<void()>& next);
    void playVoice(int image);
    void playFilm(const std::string& film, const std::function<void()>& next);
    vz::Effect* addFilm(const std::string& film);
    /// Moves the camera for an ultimate, or for a skill.
    void showAoyiFocusAction();
    void showBiShaFocusAction();
    vz::Vec2 middleOfSpell() const;
    void focusOnSpell(float zoom, float seconds);
    void focusOnTargets(float nearest, float seconds);
    void focusOnAllFighters(float nearest, float seconds);
    void showBackdrop();
    void followTargets();
    void hideBackdrop();
    void pauseForCamera();

    void showState();
    // What each state of a casting shows, in this order: the run to the target, the strike, the projectiles, the way
    // back, the end
    void showSprint();
    void showBar();
    void showCast();
    void showReset();
    void showIdle();
    void resetHelper();
    void showName();

    BattleView& view_;
    int lastState_ = logic::UNIT_STATE_IDLE; // with which a casting begins, and also ends
    bool isFilmPlaying_ = false;
    bool hidesControls_ = false;
    bool hasResetHelper_ = false;
    vz::Ref<vz::Node> backdrop_;
};

}
