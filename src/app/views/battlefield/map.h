#pragma once
#include "app/models/battlefield/LegendOfEmpireModel.h"
#include "app/views/common/kit.h"
#include "vz/Figure.h"

// The battlefield's map: its background and the figures on it.

namespace battlefield {

using Model = LegendOfEmpireModel;
using Member = msg::BattlefieldMember;
using Position = Model::Position;

/// The picture of a buff that lies on a road, by its `battle_buff` id.
const char* buffPicture(int64_t id);

/// The map with its three roads and the objects on them. The figures are its children; it scrolls with the player.
class LegendOfEmpireBg : public vz::Node
{
public:
    explicit LegendOfEmpireBg(Model& model);
    void build() override;

    static vz::Vec2 placeOf(const Position& at);
    /// The drawing order: nearer figures are in front, and on each road the player's own.
    static int zOrderOf(const Position& at, bool isOwn);
    /// The scale of everything on that road.
    static float sizeOn(int64_t road);
    void showObjects();
    void flash(int64_t gate);
    /// The positions of monsters on that road.
    std::vector<float> monstersOn(int64_t road) const;
    void lookAt(float x);

private:
    vz::Ptr<vz::Button> makeObject(const BattlefieldRoad::Build& build) const;
    vz::Ptr<vz::Button> monsterFor(int64_t group) const;

    Model& model_;
    std::map<int64_t, vz::Button*> objects_;
};

/// A player on the map. Between two frames from the server it continues its last movement.
class LegendOfEmpireRole : public vz::Node
{
public:
    LegendOfEmpireRole(const Member& member, const Model& model);
    void build() override;

    void setStartPosition(const Position& at);
    void setFormation(Model::Formation formation);
    void move(const msg::BattlefieldMoveOp& op);
    void comeOutOfPortal(const Position& at);
    void fight(LegendOfEmpireRole& other);
    void setBusy(bool isBusy);
    /// Dims a figure that the player can't attack, and hides its name.
    void setReachable(bool isNear);
    bool isNear() const { return name_->visible; }
    /// Shifts the figure sideways, so that it doesn't overlap with others.
    void setSideShift(float by);
    bool isCrowdedOut = false; // hidden, because too many others are nearer to the player

    const Position& getCurPosition() const { return at_; }
    int64_t getRoad() const { return at_.road; }
    Model::Formation getFormation() const { return formation_; }
    const std::string& getGuid() const { return member_.guid(); }
    const Member& getData() const { return member_; }

private:
    bool isMine() const { return member_.number() == model_.getMyNumber(); }
    void step(float seconds);
    void show();
    void playAction(const char* action);
    void faceAt(float x);
    float sizeOn(int64_t road) const;
    void showOwnMarks();
    void showReach();
    vz::Node* addFollowingNode(int z, std::function<vz::Vec2()> place);
    /// The idle animation; figures that can be attacked stand ready to fight.
    const char* idleAnimation() const { return isNear() ? "fidle" : "idle"; }
    void showArrow();

    Member member_;
    const Model& model_;
    Model::Formation formation_ = Model::type_formation_a;
    Position at_;
    Model::Direction dir_;
    double speed_ = 0;
    bool isBusy_ = false;
    vz::Vec2 lag_; // distance to the server's position, which shrinks over time
    vz::Sprite* ring_ = nullptr;
    vz::Figure* figure_ = nullptr;
    vz::Label* name_ = nullptr;
    vz::Node* plate_ = nullptr; // behind the name
    float sideShift_ = 0, shownSideShift_ = 0;
    vz::Ref<vz::Node> sign_; // shown during a fight
};

}
