#pragma once
#include "app/models/logic/Battle.h"
#include "app/views/battle/FrameEvents.h"
#include "app/views/battle/RoleAction.h"
#include "vz/Figure.h"
#include "vz/ProgressBar.h"
#include <set>

namespace table {
class ModelHeight;
}

namespace battle {

class BattleField;
class BuffShow;

/// A fighter on the screen: figure, shadow, buffs, and the action that drives it now. It reads its unit and never
/// changes it.
class BattleRole : public vz::Node
{
public:
    explicit BattleRole(BattleField& field);
    ~BattleRole() override;
    void build() override;
    /// Binds the role to its unit, at the beginning and in each wave.
    void initByData(logic::Unit& unit);

    BattleField& field;
    logic::Unit* unit() const { return unit_; }
    std::string storyId;   // the role's name in a story
    std::string storyName; // the displayed name, if the story has one
    std::string getNameStr() const;
    bool standStiff = false; // is being hit
    int numbers = 0;         // numbers that are shown at this moment
    vz::Timer numbersTimer;
    std::set<std::pair<int, bool>> markers; // visible marks: attribute, and whether it has risen

    /// Call it every frame.
    void updateShow();

    /// The figure stands still as long as there is any reason to pause.
    void setPauseFlag(const std::string& reason, bool pauses);
    bool hasPauseFlag(const std::string& reason) const { return pauseFlags_.contains(reason); }
    bool isPause() const { return !pauseFlags_.empty(); }

    /// Turns towards the half of that side: attackers stand on the left.
    void faceAt(int side);
    int getFaceSide() const { return faceSide_; }

    // --- figure
    static std::string getActionName(double action);
    void playAction(const std::string& name, bool loops, std::function<void()> ended = {}, FrameEvents events = {});
    void playWithoutSound(const std::string& name, bool loops, std::function<void()> ended = {},
                          FrameEvents events = {});
    const std::string& actionName() const { return figure_->action(); }
    void playBattleCry();
    /// The figure within this node. It moves up or shakes while the node itself walks.
    vz::Node& body() const { return *body_; }
    vz::Node& shadow() const { return *shadow_; }
    bool canShudder() const;
    float heightInAir = 0; // to which hits have pushed the figure up
    void changeModel(const logic::HeroRow& hero);
    void setFigure(const std::string& figure, float zoom);
    const std::string& figureName() const { return image_; }
    /// Leaves a still copy of the figure that fades out.
    void leaveAfterimage();

    // --- places, as seen from his feet
    vz::Vec2 getCenterOffset() const { return centerInside() * scale; }
    vz::Vec2 getHeadOffset() const { return headInside() * scale; }
    /// The same for children of this node, which are scaled with it.
    vz::Vec2 centerInside() const;
    vz::Vec2 headInside() const;
    /// Where a strike, or the projectile of `row`, starts: relative to the feet; x points forward.
    vz::Vec2 getTriggerOffset(const logic::SpellInfo& spell, const logic::EffectInfo* row = nullptr) const;
    /// Where the fighter will be when a projectile arrives.
    vz::Vec2 getDestPos() const;
    struct Spot
    {
        vz::Vec2 at;
        int side; // the side that the fighter faces there
    };
    /// Where the fighter sprints to strike. Some names call the sprint "spirit".
    Spot getSpiritPos(const logic::Casting& casting) const;

    // --- motion
    /// Walks there, and returns the seconds that it takes. Speed 0: the fighter's own pace.
    float walkTo(vz::Vec2 to, std::function<void()> done, float speed = 0);
    void stopMove();
    /// If the fighter has nearly arrived, puts him at his goal. Called before another action interrupts a walk.
    void skipLastSteps();
    void slideTo(vz::Vec2 to, float seconds, vz::Ease ease, std::function<void()> done);
    void stopSlide();
    void hitBack(const logic::Effect* effect);
    void dropGround();
    void changeScale(float delta);
    void shudder();
    void stopShudder();
    void fadeOut(std::function<void()> done);
    void stopFade();

    // --- actions
    /// Starts an action, unless the present one can't be replaced by it.
    void setAction(std::shared_ptr<RoleAction> action);
    void forceAction(std::shared_ptr<RoleAction> action);
    RoleAction* curAction() const { return action_.get(); }
    /// Starts the default action: resting, or walking home after being pushed back.
    void setDefaultAction();

    // --- buffs
    void addEffectShow(const logic::Effect& effect);
    void removeEffectShow(const logic::Effect& effect, bool alsoShared);
    void hideAllBuffs();
    void showAllBuffs();

private:
    /// Updates the health bar. A change shows it for a moment, unless it is the first value (`isInit`).
    void updateHpChangeShow(bool isInit = false);
    void flashHpBar();
    void align3Buff(); // the marks beside the head, position 3
    void placeHpBar();
    float modelScale() const;
    const BattleRole* pushedTarget(const logic::Casting& casting) const;
    float reachToFeet(const logic::Casting& casting) const;
    float reachToBody(const logic::Casting& casting) const;
    vz::Vec2 strikingPlace(const logic::Casting& casting) const;
    bool isPushedAway() const;
    bool isBehindScreen() const;
    vz::Vec2 inside(vz::Vec2 pointOfModel) const;
    void playSound(const std::string& name, double delay);
    void playActionSound(const std::string& action);
    void playHitVoice();

    logic::Unit* unit_ = nullptr;
    std::string image_;
    float zoom_ = 1;
    const table::ModelHeight* model_ = nullptr;
    vz::Sprite* shadow_ = nullptr;
    vz::Node* body_ = nullptr;
    vz::Figure* figure_ = nullptr;
    vz::ProgressBar* hpBar_ = nullptr;
    int hpPercent_ = 100;
    int faceSide_ = 0;
    vz::Vec2 walkTarget_;
    float pace_ = 0; // points a second
    std::set<std::string> pauseFlags_;
    std::shared_ptr<RoleAction> action_;
    std::map<std::string, vz::Ptr<BuffShow>> buffs_;
    bool hidesBuffs_ = false;
};

}
