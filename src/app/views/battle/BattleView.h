#pragma once
#include "app/models/battle/BattleModel.h"
#include "app/views/battle/BattleControls.h"
#include "app/views/battle/BattleEffects.h"
#include "app/views/battle/BattleField.h"
#include "app/views/battle/BattleRole.h"
#include "app/views/battle/BattleScriptManager.h"
#include "app/views/battle/FightHandlerBase.h"
#include "app/views/common/BaseDialog.h"
#include "app/views/common/BaseView.h"
#include <set>

struct ConfirmDialogData;

namespace battle {

class AttributePanel;
class Display;
class LadderTips;

/// The screen of a fight. It runs the engine tick by tick, and scripts between the waves.
class BattleView : public BaseView
{
public:
    explicit BattleView(FightParamPtr param);
    ~BattleView() override;
    void build() override;
    double onLoseFocus() override;
    void left() override;

    BattleModel& model() { return *model_; }
    FightHandlerBase& handler() { return *handler_; }
    BattleField& field() { return *field_; }
    BattleEffects& effects() { return *effects_; }
    BattleControls& controls() { return *controls_; }
    bool hasControls() const { return controls_; }

    // --- waves; called by the scripts
    void createControls();
    void beforeBeginFight();
    void beginFight();
    bool isFighting() const { return isFighting_; }
    /// Ends the wave as lost, for the tutorial's boss.
    void loseWave();

    // --- pauses
    std::set<int> ultimatePauses;      // castings of ultimates that pause the fight
    std::set<std::string> logicPauses; // reasons for which the engine waits while animations go on
    bool isAllPause() const { return isPause_ || !ultimatePauses.empty(); }
    int activeUltimates() const;
    void showControls(bool shows);

    // --- the player
    bool canSpell() const;
    bool canTeamSpell() const;    // whether its energy is enough for an ultimate
    bool isCastingLocked = false; // by the tutorial, before and between its lessons
    /// Commands a hero to cast a spell. Returns whether the hero can do so now.
    bool useSpell(BattleHeroIcon& head, BattleHeroIcon::Kind kind);
    void changeAuto();
    void changeSpeed();
    /// Chooses a speed by its place among the player's, from 1; after the last comes the first.
    void setSpeedShow(int step);
    void directToEnd();
    void stopFight();
    void surrender();
    /// In the arena that requires a VIP level or a level.
    void skipReplay();
    bool maySkipFight() const;

    // --- developers
    void refillTeam();
    void changeMusic();
    void changeBackground();
    void toggleAttributes();

private:
    friend class Display;

    void listenToFight();
    void waitForData();
    void onEnterScene(); // starts the frames
    void frame();
    // Both return whether the wave is over.
    bool tick();
    bool runTicks();
    bool isEnginePaused() const { return isAllPause() || !logicPauses.empty(); }
    void updateShow();
    void updateFighters(const logic::Casting* ultimate, const std::set<const logic::Unit*>& stiff);
    void showMask(bool shows);
    void endWave();
    void skipWave();
    void askToSkip();
    /// A question that pauses the fight. The player can go on, or choose `other`, which calls `act`.
    ConfirmDialogData pausingQuestion(int64_t question, int64_t other, std::function<void()> act);

    void setAuto(bool isAuto, BattleModel::Choice choice);
    bool isShowSpeedToast(int step);
    std::string speedKey() const;

    void showResult(const FightEnd& end);
    void holdTouches();
    void clearField();
    void showRankGains();
    void showLadderTalk();

    FightParamPtr param_;
    std::unique_ptr<Display> display_;
    std::shared_ptr<BattleModel> model_;
    std::unique_ptr<FightHandlerBase> handler_;
    BattleScriptManager scriptManager_;

    BattleField* field_ = nullptr;
    std::unique_ptr<BattleEffects> effects_;
    vz::Node* uiLayer_ = nullptr;
    /// Visible while the controls are hidden: it keeps the back key from leaving the fight.
    vz::Node* backKeyBlocker_ = nullptr;
    BattleControls* controls_ = nullptr;
    std::map<const logic::Casting*, BattleCastShow*> castShows_;
    const logic::Casting* latestCasting_ = nullptr;
    bool isMaskShown_ = false;

    bool isFighting_ = false;
    bool isPause_ = false; // by a question, or because the player leaves
    float progress_ = 0;   // towards the next tick, in ticks at normal speed

    std::vector<float> speeds_;
    int speedIndex_ = 0; // from 1
    float speed_ = 1;
    bool hasToldLockedSpeed_ = false; // at the last press; the next one goes back to the first speed
    std::string oldMusic_;
    AttributePanel* attributes_ = nullptr;
    vz::Ref<LadderTips> talk_;
    vz::Ref<BaseDialog> question_; // the question whether to leave, skip or give up; closed when the result comes
};

}
