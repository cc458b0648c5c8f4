#pragma once
#include "app/manager/events/battlefield.h"
#include "app/views/battlefield/map.h"

// Controls over the battlefield's map.

namespace battlefield {

/// The enemies whom the player can reach, the nearest large. A tap attacks.
class LegendOfEmpireHeadPanel : public vz::Node
{
public:
    explicit LegendOfEmpireHeadPanel(Model& model);

    // Both can be called repeatedly for the same member.
    void createOneHead(const Member& member);
    void deleteOneHead(const Member& member);
    void setNearest(const std::string& guid);

private:
    void show();

    Model& model_;
    std::vector<Member> members_;
    std::string nearest_;
};

/// The player's active buffs.
class LegendOfEmpireBuffPanel : public vz::Node
{
public:
    explicit LegendOfEmpireBuffPanel(Model& model);

private:
    void showBuff(const msg::BattlefieldGetBuffOp& op);
    void arrange();

    std::map<int64_t, vz::Node*> rows_;
};

/// The joystick. Calls back when its direction changes.
class Rocker : public vz::Node
{
public:
    explicit Rocker(const Model& model);
    void build() override;
    bool touched(const vz::Touch& touch) override;

private:
    void setDirection(vz::Vec2 way);

    const Model& model_;
    vz::Sprite* knob_ = nullptr;
    int step_ = -1; // the present direction; -1: none
    int64_t turnedAt_ = 0;
};

}
