#pragma once
#include "app/models/battlefield/LegendOfEmpireModel.h"
#include "app/views/common/kit.h"
#include "vz/Figure.h"

// The battlefield's map: its ground, and everybody on it.

namespace battlefield {

using Model = LegendOfEmpireModel;
using Member = msg::BattlefieldMember;
using Position = Model::Position;

/// The picture of what lies on a road, by its `battle_buff` id.
const char* buffPicture(int64_t id);

/// Three roads with what stands there. The figures are its children; it slides so that the player stays in sight.
class LegendOfEmpireBg : public vz::Node
{
public:
    explicit LegendOfEmpireBg(Model& model);
    void build() override;

    static vz::Vec2 placeOf(const Position& at);
    /// Figures nearer to the player's eye stand in front.
    static int depthOf(const Position& at);
    /// How large everything is on that road.
    static float sizeOn(int64_t road);
    void showThings();
    void flash(int64_t gate);
    /// Where monsters wait on that road.
    std::vector<float> monstersOn(int64_t road) const;
    void lookAt(float x);

private:
    vz::Ptr<vz::Button> thingFor(const BattlefieldRoad::Build& build) const;
    vz::Ptr<vz::Button> monsterFor(int64_t group) const;

    Model& model_;
    std::map<int64_t, vz::Button*> things_;
};

/// A player on the map. Between two words from the server it goes on as it was told last.
class LegendOfEmpireRole : public vz::Node
{
public:
    LegendOfEmpireRole(const Member& member, const Model& model);
    void build() override;

    void setStartPosition(const Position& at);
    void setFormation(Model::Formation formation);
    void move(const msg::BattlefieldMoveOp& op);
    /// Out of a gate.
    void pass(const Position& to);
    void fight(LegendOfEmpireRole& other);
    void setBusy(bool isBusy);
    /// Whether the player can reach him.
    void setNear(bool isNear);
    bool isNear() const { return name_->visible; }
    /// Shown so far beside his place, so that he doesn't stand in somebody else.
    void setAside(float by);
    bool isCrowdedOut = false; // too many stand nearer to the player

    const Position& getCurPosition() const { return at_; }
    int64_t getRoad() const { return at_.road; }
    Model::Formation getFormation() const { return formation_; }
    const std::string& getGuid() const { return member_.guid(); }
    const Member& getData() const { return member_; }

private:
    bool isMine() const { return member_.number() == model_.getMyNumber(); }
    void step(float seconds);
    void show();
    void act(const char* action);
    void faceAt(float x);
    float sizeOn(int64_t road) const;
    void showReach();
    vz::Node* follower(int z, std::function<vz::Vec2()> place);
    /// While he does nothing: who may be attacked is on his guard.
    const char* resting() const { return isNear() ? "fidle" : "idle"; }
    void showArrow();

    Member member_;
    const Model& model_;
    Model::Formation formation_ = Model::type_formation_a;
    Position at_;
    Model::Direction dir_;
    double speed_ = 0;
    bool isBusy_ = false;
    vz::Vec2 lag_; // points by which it is still behind what the server says
    vz::Sprite* ring_ = nullptr;
    vz::Figure* figure_ = nullptr;
    vz::Label* name_ = nullptr;
    vz::Node* plate_ = nullptr; // behind the name
    float aside_ = 0, shownAside_ = 0;
    vz::Ref<vz::Node> sign_; // that two are fighting
};

}
