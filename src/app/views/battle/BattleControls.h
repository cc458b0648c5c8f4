#pragma once
#include "app/views/battle/BattleHeroIcon.h"
#include "vz/Button.h"

namespace battle {

struct FightOption;

/// The controls over a fight: the heroes' portraits, the team's energy, the buttons, both teams' health bars, and the
/// combo counter.
class BattleControls : public vz::Node
{
public:
    explicit BattleControls(BattleView& view);
    void build() override;

    void slideIn(std::function<void()> done) { showUI(true, true, std::move(done)); }
    void slideOut(std::function<void()> done = {}) { showUI(false, true, std::move(done)); }
    void hideAtOnce() { showUI(false, false); }
    /// Slides all panels in or out; without `moves` they are there, or gone, at once.
    void showUI(bool shows, bool moves, std::function<void()> done = {});
    bool isShowUI() const { return isShown_; }

    /// Shows the heroes in the order of their ultimates.
    void updateHeadList();
    BattleHeroIcon* getAttackerHeadByHeroEntry(int64_t hero) const;
    const std::vector<BattleHeroIcon*>& heads() const { return heads_; }
    vz::Node& heroPanel() const { return *heroPanel_; }

    /// The ball with the team's energy. While it is locked it stays empty.
    vz::Node& ball() const { return *ball_; }
    void lockEnergyBall();
    void burstEnergyBall();

    vz::Button* option(const std::string& name) const;
    void showAuto(bool isAuto);
    void showSpeed(int step);
    void showAttributesSwitch(bool isOn);

    void startWave();
    void updateSeconds();
    void showSeconds(int left);
    void updateTeamInfoShow(bool isAtOnce = false);
    /// Call it every frame.
    void updateShow();
    void showNextUltimate(const logic::Unit* unit);

    /// Counts a hit on the enemies: hits that follow one another soon show their total damage.
    void countHit(double damage);
    /// Counts a blow, cure or curse by the player's spells for the combo counter, while hits follow one another.
    void countCombo();
    /// Sets the clock to 0 when the rest of the wave is skipped.
    void showNoTimeLeft();

private:
    void createHeroListPanel();
    void createEnergyBall();
    void createOptionPanel();
    vz::Button* addOption(const FightOption& option, float y);
    void addSkipping(vz::Button* button, bool isWholeFight);
    void createTopPanel();
    void createStoryBanner();
    void createTeamPanel();
    void createBossPanel();
    void createComboxPanel();
    void createChatPanel();
    void updateAllSpBar(); // the ball with the team's energy
    void raiseBall(float percent);
    void showFullEnergy();
    void showTip(bool shows);
    void countUpDamage(double added);
    void showCombo();

    BattleView& view_;
    bool isShown_ = false;

    vz::Node* heroPanel_ = nullptr;
    std::vector<BattleHeroIcon*> heads_;
    vz::Node* ball_ = nullptr;
    vz::Sprite* ballLevel_ = nullptr;
    vz::Sprite* ballWord_ = nullptr;
    vz::Sprite* ballLock_ = nullptr;
    float ballPercent_ = -1;
    bool shines_ = false; // the ball: a hero can use an ultimate
    vz::Ref<vz::Node> tip_;
    vz::Ref<vz::Effect> fullWord_;
    vz::Sprite* nextUltimate_ = nullptr;

    vz::Node* optionPanel_ = nullptr;
    std::map<std::string, vz::Button*> options_;
    std::map<std::string, vz::Sprite*> optionIcons_;
    vz::Node* autoLight_ = nullptr; // round its button

    vz::Node* topPanel_ = nullptr;
    vz::Label* seconds_ = nullptr;
    int lastSecond_ = -1;
    vz::Label* wave_ = nullptr;
    struct Team
    {
        vz::ProgressBar* bar = nullptr;
        vz::Label* name = nullptr;
        vz::Label* ability = nullptr;
        vz::Node* head = nullptr;
    };
    void showTeam(const Team& shown, const logic::Team& team);
    Team teams_[2];
    vz::Label* totalDamage_ = nullptr;
    vz::Label* story_ = nullptr;

    vz::Node* chat_ = nullptr; // shows new lines of the chat

    vz::Node* combo_ = nullptr;
    vz::Node* total_ = nullptr;
    vz::Label* totalText_ = nullptr;
    int hitsInARow_ = 0; // on the enemies
    int comboCount_ = 0; // the number that is shown: meanwhile, cures and curses count as well
    double damageSum_ = 0;
    double damageShown_ = 0; // counts up to it
    vz::Timer comboTimer_;
    vz::Timer damageTimer_;
};

}
