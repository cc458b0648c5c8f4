#pragma once
#include "app/models/teams/TeamLevelModel.h"
#include "app/views/common/Role.h"
#include "app/views/common/kit.h"

namespace teams {

/// The player's own room. Each member has a road with its enemies; all three end at the gate.
class OwnRoomPanel : public vz::Node
{
public:
    OwnRoomPanel(std::shared_ptr<TeamLevelModel> model, vz::Size size) : Node(size), model_(std::move(model)) {}
    void build() override;
    void update();
    /// All members run off, then `gone` is called.
    void runOff(std::function<void()> gone);
    std::function<void()> onInvite;

private:
    struct Lane
    {
        vz::Node* plate = nullptr;
        vz::Sprite* ring = nullptr;
        vz::Button* free = nullptr;
        Role* figure = nullptr;
        std::string who; // id of the player whose figure stands there
    };
    void addTreasure(vz::Vec2 gate);
    void addRoad(size_t lane, vz::Vec2 gate);
    void showEnemies(size_t lane);
    void showPlate(size_t lane);
    void describe(const TeamLevelModel::Member& member, vz::Node& plate, bool isMine) const;
    void showFigure(size_t lane);
    void drag(size_t lane, const vz::Touch& touch);
    void swapMembers(size_t lane, size_t other);
    void highlightLane(int lane);
    int laneAt(vz::Vec2 finger) const;
    void askToKick(const TeamLevelModel::Member& member);

    std::shared_ptr<TeamLevelModel> model_;
    Lane lanes_[3];
    vz::Node* hint_ = nullptr;
};

}
