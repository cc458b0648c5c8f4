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

/// A fighter as one sees him: figure, shadow, what lasts on him, and the one action that drives him now.
/// He reads his unit and never changes it.
class BattleRole : public vz::Node
{
public:
    explicit BattleRole(BattleField& field);
    ~BattleRole() override;
    void build() override;
    /// Binds him to a unit, at first or in the next wave.
    void initByData(logic::Unit& unit);

    BattleField& field;
    logic::Unit* unit() const { return unit_; }
    std::string storyId;   // by which a story finds him
    std::string storyName; // if a story gives him one of his own
    std::string getNameStr() const;
    bool standStiff = false; // somebody is just striking him
    int numbers = 0;         // shown one above the other just now
    vz::Timer numbersEnd;
    std::set<std::pair<int, bool>> markers; // of risen and fallen attributes

    /// Every frame.
    void updateShow();

    /// Stands still while any reason holds.
    void setPauseFlag(const std::string& reason, bool pauses);
    bool hasPauseFlag(const std::string& reason) const { return pauseFlags_.contains(reason); }
    bool isPause() const { return !pauseFlags_.empty(); }

    void faceAt(int side);
    int getFaceSide() const { return faceSide_; }

    // --- figure
    static std::string getActionName(double action);
    void playAction(const std::string& name, bool loops, std::function<void()> ended = {}, FrameEvents events = {},
                    bool isSilent = false);
    const std::string& actionName() const { return figure_->action(); }
    /// What he calls when he does something special.
    void shout();
    /// What the figure does while he himself goes to and fro: up in the air, shuddering.
    vz::Node& body() const { return *body_; }
    vz::Node& shadow() const { return *shadow_; }
    bool canShudder() const;
    float restingHeight = 0;
    void changeModel(const logic::HeroRow& hero);
    /// Any figure by its name.
    void dress(const std::string& figure, float zoom);
    const std::string& figureName() const { return image_; }
    /// A still picture of him that fades.
    void leaveGhost();

    // --- places, as seen from his feet
    vz::Vec2 getCenterOffset(bool withOwnScale = true) const;
    vz::Vec2 getHeadOffset(bool withOwnScale = true) const;
    /// Where his strike begins; x counts forward.
    vz::Vec2 getTriggerOffset(const logic::SpellInfo& spell, const logic::EffectInfo* row = nullptr) const;
    /// Where he is going to be, for what is aimed at him.
    vz::Vec2 getDestPos() const;
    struct Spot
    {
        vz::Vec2 at;
        int side; // that he faces there
    };
    /// Where a casting takes him.
    Spot getSpiritPos(const logic::Casting& casting) const;

    // --- motion
    /// The seconds that the way takes. At his own pace unless a speed is given.
    float walkTo(vz::Vec2 to, std::function<void()> done, float speed = 0);
    void stopMove();
    /// Whoever is all but there is there: a slow device may be late.
    void arrive();
    void slideTo(vz::Vec2 to, float seconds, vz::Ease ease, std::function<void()> done);
    void stopSlide();
    void hitBack(const logic::Effect* effect);
    void dropGround();
    void changeScale(float delta);
    void shudder();
    void stopShudder();
    /// His body lies there until it has faded.
    void fadeOut(std::function<void()> done);
    void stopFade();

    // --- actions
    /// False when what he does now doesn't give way.
    bool setAction(std::shared_ptr<RoleAction> action, bool isForced = false);
    RoleAction* curAction() const { return action_.get(); }
    /// Rests, or walks home when he was pushed back.
    void setDefaultAction();

    // --- what lasts on him
    void addEffectShow(const logic::Effect& effect);
    void removeEffectShow(const logic::Effect& effect, bool isForced);
    void hideAllBuffs();
    void showAllBuffs();

private:
    void updateHpChangeShow(bool isInit);
    void align3Buff();
    void placeHpBar();
    float modelScale() const;
    vz::Vec2 scaled(vz::Vec2 point, bool withOwnScale) const;
    void sound(const std::string& name, double delay);
    void soundOf(const std::string& action);
    void cryOut();

    logic::Unit* unit_ = nullptr;
    std::string image_;
    float zoom_ = 1;
    const table::ModelHeight* model_ = nullptr;
    vz::Sprite* shadow_ = nullptr;
    vz::Node* body_ = nullptr;
    vz::Figure* figure_ = nullptr;
    vz::ProgressBar* hpBar_ = nullptr;
    int lastHpPercent_ = 100;
    int faceSide_ = 0;
    vz::Vec2 walksTo_;
    float pace_ = 0; // points a second
    std::set<std::string> pauseFlags_;
    std::shared_ptr<RoleAction> action_;
    std::map<std::string, vz::Ptr<BuffShow>> buffEffectList_;
    bool hidesBuffs_ = false;
};

}
