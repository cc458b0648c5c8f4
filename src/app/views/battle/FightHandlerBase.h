#pragma once
#include "app/manager/events/guide.h"
#include "app/views/battle/BattleBG.h"
#include "app/views/battle/BattleCastShow.h"
#include <memory>

namespace battle {

class BattleHeroIcon;
class BattleRole;
class BattleView;

/// A button beside the fight.
struct FightOption
{
    std::string name; // by which the tutorial finds it
    std::string icon;
    void (BattleView::*handle)();
    int64_t title = 0; // a text instead of the icon
};

/// What is different from one mode of play to another. The tutorial, the campaign's first chapter and real-time fights
/// have handlers of their own.
class FightHandlerBase
{
public:
    explicit FightHandlerBase(BattleView& view) : view_(view) {}
    virtual ~FightHandlerBase() = default;

    // --- rules
    virtual bool isCGMode() const; // the first fight of all
    virtual bool checkProgress() { return true; }
    virtual bool isInitOk(); // the input is complete
    /// Whether an ultimate holds everybody else back; whose; and which have a film.
    virtual bool canSpellPause() const { return true; }
    virtual bool showSuperStyle(const logic::Casting& casting) const;
    virtual bool showAoyiMovie(const logic::Casting& casting) const;
    /// The heroes in the order in which the screen shows their heads.
    virtual std::vector<int64_t> getAoyiSequence() const;
    /// One great foe with his own bar, and the damage in all.
    bool isBossMode() const;
    bool showAbilityText() const;
    BackgroundOptions getBgStyle() const;
    bool canGoEnd() const;
    bool canChangeSpeed() const;
    std::vector<FightOption> getOptionList() const;

    // --- moments
    virtual void onInitFight() {}
    virtual void onBeginFight() {}
    struct Pace
    {
        bool canGo = true;
        float rate = 1; // below 1 it catches up
    };
    virtual Pace beforeFightTick() { return {}; }
    virtual void onFightTick();
    virtual void beforeFightEnd();
    virtual void onRoleSpellStart(BattleCastShow&) {}
    virtual void onRoleActionComplete(BattleRole&, BattleCastShow&) {}
    virtual void onBeforeRoleDie(logic::Unit&, logic::Unit*) {}
    virtual void onAttackerIconUpdate(BattleHeroIcon&) {}
    virtual void onAttackerUnitCanSpell1Change(BattleHeroIcon&, bool) {}
    virtual void onBeforeUpdateAllSp();
    virtual void onTeamSPStateChange(bool /*isFull*/) {}

    // --- what the player does
    virtual void onUseSpell(logic::Unit& unit, logic::SpellInfo& spell);
    virtual void onChangeAuto(bool isAuto, bool saves);
    virtual void onSurrender() {}

    // --- the tutorial's steps
    virtual void onGuideStepStart(const GuideStep&) {}
    /// Stop: the handler has done what the tap would do.
    virtual vz::Pass onGuideStepComplete(const GuideStep&) { return vz::Pass::On; }

    void removeAutoGuide() { showTickArrow(nullptr, Tap); }
    /// Keeps whole sides from their normal attacks, or lets them again.
    void ableSidesStrikes(bool able);

protected:
    /// Whose ultimate a step speaks of: only his head shows that it is ready. False when the step isn't due.
    bool guideAoyi(int64_t hero, int64_t step, int64_t tapStep);

    enum Gesture { Tap, Swipe };
    /// Shows a new player what to do with a head, after a while.
    void showTickArrow(BattleHeroIcon* head, Gesture gesture);

    BattleView& view_;

private:
    vz::Ref<BattleHeroIcon> pointed_;
    Gesture gesture_ = Tap;
    vz::Ref<vz::Node> arrow_;
};

/// Monsters may be heroes, too.
int64_t heroOf(const logic::Unit& unit);

std::unique_ptr<FightHandlerBase> createFightHandler(BattleView& view);

}
