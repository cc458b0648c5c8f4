#pragma once
#include "app/models/teams/TeamLevelModel.h"
#include "vz/Node.h"

namespace teams {

/// The bar at the bottom, with different buttons for the stages, the rooms and the player's own room.
class TeamBottomPanel : public vz::Node
{
public:
    enum Type { Stages = 1, Rooms, Own };

    TeamBottomPanel(std::shared_ptr<TeamLevelModel> model, float width)
        : Node(vz::Size{width, 74}), model_(std::move(model))
    {}
    void build() override;
    void changeShowType(Type type, bool slides = false);
    void updateShow();
    std::function<void()> onLog, onBuy;

private:
    void showTimes();
    void showStageButtons();
    void showRoomButtons();
    void showOwnRoomButtons();
    void showRoomOptions();
    void showReadyButton();
    void showLeaderButtons();

    std::shared_ptr<TeamLevelModel> model_;
    Type type_ = Stages;
    vz::Node* content_ = nullptr;
};

}
