#pragma once
#include "app/models/teams/TeamLevelModel.h"
#include "app/views/common/kit.h"
#include "vz/GridView.h"

namespace teams {

/// The chosen stage with its boss, and the rooms that wait for players.
class RoomList : public vz::Node
{
public:
    RoomList(std::shared_ptr<TeamLevelModel> model, vz::Size size) : Node(size), model_(std::move(model)) {}
    void build() override;
    void update();

private:
    void showStage();
    vz::Ptr<Node> rowOf(const msg::TeamRoomSummary& room);

    std::shared_ptr<TeamLevelModel> model_;
    vz::GridView<const msg::TeamRoomSummary*>* list_ = nullptr;
    vz::Label* count_ = nullptr;
    vz::Node* nobody_ = nullptr;
};

}
