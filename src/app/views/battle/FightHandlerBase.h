#pragma once
#include "app/manager/events/guide.h"
#include "app/models/battle/BattleModel.h"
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
    std::string name; // name for the tutorial
    std::string icon;
    void (BattleView::*handle)();
    int64_t title = 0; // a text instead of the icon
};

/// What differs between kinds of fights. The tutorial, the campaign's first chapter and live fights have subclasses.
class FightHandlerBase
{
public:
    explicit FightHandlerBase(BattleView& view) : view_(view) {}
    virtual ~FightHandlerBase() = default;

    // --- rules
    virtual bool isCGMode() const; // true for the very first fight
    virtual bool isInitOk();       // whether the input is complete
    /// False while the fight has to wait, for the server of a live fight.
    virtual bool checkProgress() { return true; }
    /// Whether ultimates pause the other fighters, which of them do, and which have a film.
    virtual bool canSpellPause() const { return true; }
    virtual bool showSuperStyle(const logic::Casting& casting) const;
    virtual bool showAoyiMovie(const logic::Casting& casting) const;
    /// The heroes in the order of their ultimates ("Aoyi"): that of their portraits, too.
    virtual std::vector<int64_t> getAoyiSequence() const;
    /// Whether the fight is against a single boss, with a health bar of its own and the total damage.
    bool isBossMode() const;
    bool showAbilityText() const;
    BackgroundOptions getBgStyle() const;
    bool canGoEnd() const;
    bool canChangeSpeed() const;
    std::vector<FightOption> getOptionList() const;

    // --- moments
    /// The engine of the next wave is ready.
    virtual void onInitFight() {}
    virtual void onBeginFight() {}
    struct Pace
    {
        bool canGo = true;
        float tickLength = 1; // as a share of the usual one: less while a live fight catches up
    };
    virtual Pace beforeFightTick() { return {}; }
    virtual void onFightTick();
    virtual void beforeFightEnd();
    virtual void onRoleSpellStart(BattleCastShow&) {}
    virtual void onRoleActionComplete(BattleRole&, BattleCastShow&) {}
    virtual void onBeforeRoleDie(logic::Unit&, logic::Unit*) {}
    virtual void onAttackerIconUpdate(BattleHeroIcon&) {}
    virtual void onAttackerUnitCanSpell1Change(BattleHeroIcon&, bool /*canSkill*/) {}
    virtual void onBeforeUpdateAllSp();
    virtual void onTeamSPStateChange(bool /*isFull*/) {}

    // --- the player's commands
    virtual void onUseSpell(logic::Unit& unit, logic::SpellInfo& spell);
    virtual void onChangeAuto(bool isAuto, BattleModel::Choice choice);
    virtual void onSurrender() {}

    // --- the tutorial's steps
    virtual void onGuideStepStart(const GuideStep&) {}
    /// Returns `Stop` when the handler has done what the tap would do.
    virtual vz::Pass onGuideStepComplete(const GuideStep& step);

    /// Removes the arrow that shows new players how to use a portrait.
    void removeAutoGuide() { showTickArrow(nullptr, Tap); }
    /// Lets both teams make their basic attacks, or holds these back.
    void ableSidesStrikes(bool isAllowed);

protected:
    static constexpr const char* LESSON = "lesson"; // the reason for pausing the engine

    /// Begins the lesson on a hero's ultimate, and makes the fight wait. `swipeStep` points at the hero's portrait;
    /// `firstStep` is the same, or a story before it. Returns false when the first step isn't due.
    bool guideAoyi(int64_t hero, int64_t firstStep, int64_t swipeStep);

    enum Gesture { Tap, Swipe };
    /// Shows new players after a while how to use a portrait. Null removes the arrow.
    void showTickArrow(BattleHeroIcon* head, Gesture gesture);

    BattleView& view_;

private:
    bool remindToCast();

    int ticksReady_ = 0; // for how long all heroes have been ready to cast
    vz::Ref<BattleHeroIcon> arrowTarget_;
    Gesture gesture_ = Tap;
    vz::Ref<vz::Node> arrow_;
};

/// The hero of a unit; monsters can be heroes, too.
int64_t heroOf(const logic::Unit& unit);
bool isBoss(const logic::Unit& unit);

std::unique_ptr<FightHandlerBase> createFightHandler(BattleView& view);

}
