#pragma once
#include "app/models/battle/BattleModel.h"
#include "app/views/battle/BaseScript.h"
#include "app/views/battle/BattleControls.h"
#include "app/views/battle/BattleEffects.h"
#include "app/views/battle/BattleField.h"
#include "app/views/battle/BattleRole.h"
#include "app/views/battle/FightHandlerBase.h"
#include "app/views/common/BaseDialog.h"
#include "app/views/common/BaseView.h"
#include <set>

struct ConfirmDialogData;

namespace battle {

class AttributePanel;
class Display;
class LadderTips;

/// A fight on the screen. The engine goes on tick by tick; between the waves scripts set the stage.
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

    // --- waves, as the scripts stage them
    void createControls();
    void beforeBeginFight();
    void beginFight();
    bool isFighting() const { return isFighting_; }
    /// The tutorial's boss has the last word.
    void loseWave();

    // --- what holds the fight up
    std::set<int> aoyiPauses;          // ultimates being shown, by casting
    std::set<std::string> logicPauses; // the engine waits, the picture goes on
    bool isAllPause() const { return isPause_ || !aoyiPauses.empty(); }
    /// Ultimates that are being cast at this moment.
    int greatSpells() const;
    void showControls(bool shows);

    // --- the player
    bool canSpell() const;
    bool canTeamSpell() const;
    bool spellLock = false;
    bool useSpell(BattleHeroIcon& head, BattleHeroIcon::Kind kind);
    void changeAuto();
    void changeSpeed();
    void setSpeedShow(int step, bool saves);
    void directToEnd();
    void stopFight();
    void surrender();
    /// Leaves a fight that is only shown; of the arena's not everybody may.
    void pass();
    bool canPass() const;

    // --- developers
    void teamSuper();
    void changeMusic();
    void changeBackground();
    void changeRecording();

private:
    friend class Display;

    void waitForData();
    void onEnterScene();
    void frame();
    void runTicks();
    void updateShow();
    void orderRoles(const logic::Casting* exclusive, const std::set<const logic::Unit*>& stiff);
    void showMask(bool shows);
    void endWave();
    void skipWave();
    void askToSkip();
    /// The fight waits for the answer: to go on, or the other that is named.
    ConfirmDialogData questionInFight(int64_t question, int64_t other, std::function<void()> act);

    void setAutoShow(bool isAuto, bool saves);
    bool isShowSpeedToast(int step);
    std::string speedKey() const;

    void showResult(const FightEnd& end);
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
    vz::Node* film_ = nullptr; // seen while the controls are hidden: nobody leaves then
    BattleControls* controls_ = nullptr;
    std::map<const logic::Casting*, BattleCastShow*> castShows_;
    const logic::Casting* newest_ = nullptr;
    bool maskIsWanted_ = false;

    bool isFighting_ = false;
    bool isPause_ = false;
    float progress_ = 0;

    std::vector<float> speeds_;
    int speedIndex_ = 0; // from 1
    float speed_ = 1;
    bool speedToastFlag_ = false;
    std::string oldMusic_;
    AttributePanel* attributes_ = nullptr;
    vz::Ref<LadderTips> talk_;
    vz::Ref<BaseDialog> question_; // whether he leaves, skips or gives up: the result answers it
};

}
