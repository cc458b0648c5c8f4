#pragma once
#include "app/manager/events/fight.h"
#include "app/manager/events/role.h"
#include "app/scenes/ViewStack.h"
#include "app/views/common/Marquee.h"

/// The scene from the end of the login on: the root of everything the player sees.
class GameScene : public ViewStack
{
public:
    GameScene();
    void build() override;

    /// Home, whatever is open.
    void goToHomeView();
    /// Cards about what others do; the ladder doesn't want them while it looks for an opponent.
    bool forbid_notify = false;

protected:
    void push(const std::string& name, std::any arguments) override;

private:
    void watchTime();
    void watchFunctions();
    void watchWindow();
    void hearOfHeroes();

    vz::Pass fightIsLeaving(const FightExit& fight);
    void fightIsGone(const FightExit& fight);

    void noteLevel(const FieldValues& before);
    void levelUpSoon();
    void playerLevelUp();
    void announceFunctions(int64_t from);

    void showAbility(const AbilityRise& rise);
    bool backKey(int key);

    Marquee* marquee_ = nullptr;
    std::optional<int64_t> levelBefore_; // of a rise that hasn't been celebrated yet
    std::optional<bool> timedHeroWasOpen_;
    bool fightIsOver_ = false; // and stands there until its mode's screen comes
    int secondsPlayed_ = 0;
    float windowWidth_ = 0; // a second ago
};
