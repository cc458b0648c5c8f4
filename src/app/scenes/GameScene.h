#pragma once
#include "app/manager/events/fight.h"
#include "app/manager/events/role.h"
#include "app/scenes/ViewStack.h"
#include "app/views/common/Marquee.h"

/// The scene after the login: the root of everything that the player sees.
class GameScene : public ViewStack
{
public:
    GameScene();
    void build() override;

    /// Returns to the home screen, whatever is open.
    void goToHomeView();
    /// Suppresses cards about other players. Set while the ladder searches for an opponent.
    bool forbid_notify = false;

protected:
    void push(const std::string& name, std::any arguments) override;

private:
    void showMarquee();
    void listenToBackKey();
    void showDeveloperButton();
    void listenToNews();
    void openFirstScreen();
    void remindOfBreaks();
    void watchFunctions();
    void watchWindow();
    bool canRebuildScreen() const;
    void listenToHeroes();
    void listenToRedDots();

    vz::Pass onFightClosing(const FightExit& fight);
    void onFightRemoved(const FightExit& fight);

    void postponeLevelUp();
    void detectLevelUp(const FieldValues& before);
    void scheduleLevelUp();
    void playerLevelUp();
    void announceFunctions(int64_t from);

    void showPowerRise(const AbilityRise& rise);
    void announceSpiritUpgrade();
    void backKey();

    Marquee* marquee_ = nullptr;
    std::optional<int64_t> levelBefore_; // the old level, while a level-up still has to be shown
    struct
    {
        vz::Ref<vz::Node> panel;
        int64_t before = 0;
    } levelUp_; // the one that is shown
    std::optional<bool> timedHeroWasOpen_;
    bool fightIsOver_ = false; // the battle screen stays until its mode opens a screen
    int secondsPlayed_ = 0;
    float windowWidth_ = 0; // a second ago
};
