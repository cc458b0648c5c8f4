#pragma once
#include "app/models/teams/TeamLevelModel.h"
#include "app/views/common/LayerDialog.h"
#include "app/views/common/Role.h"
#include "vz/GridView.h"

class SimpleChatPanel;

namespace teams {

using Model = std::shared_ptr<TeamLevelModel>;

/// The chosen stage with its boss, and the rooms that wait for players.
class RoomList : public vz::Node
{
public:
    RoomList(Model model, vz::Size size) : Node(size), model_(std::move(model)) {}
    void build() override;
    void update();

private:
    void showStage();
    vz::Ptr<Node> rowOf(const msg::TeamRoomSummary& room);

    Model model_;
    vz::GridView<const msg::TeamRoomSummary*>* list_ = nullptr;
    vz::Label* count_ = nullptr;
    vz::Node* nobody_ = nullptr;
};

/// The player's own room. Each member has a road with its enemies; all three end at the gate.
class OwnRoomPanel : public vz::Node
{
public:
    OwnRoomPanel(Model model, vz::Size size) : Node(size), model_(std::move(model)) {}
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
    void showEnemies(size_t lane);
    void showPlate(size_t lane);
    void showFigure(size_t lane);
    void drag(size_t lane, const vz::Touch& touch);
    void highlightLane(int lane);
    int laneAt(vz::Vec2 point) const;
    void askToKick(const TeamLevelModel::Member& member);

    Model model_;
    Lane lanes_[3];
    vz::Node* hint_ = nullptr;
};

/// The bar at the bottom, with different buttons for the stages, the rooms and the player's own room.
class TeamBottomPanel : public vz::Node
{
public:
    enum Type { Stages = 1, Rooms, Own };

    TeamBottomPanel(Model model, float width) : Node(vz::Size{width, 74}), model_(std::move(model)) {}
    void build() override;
    void changeShowType(Type type, bool slides);
    /// Rebuilds its content.
    void updateShow();
    std::function<void()> onLog, onBuy;

private:
    void showTimes();
    void showStages();
    void showRooms();
    void showOwn();

    Model model_;
    Type type_ = Stages;
    vz::Node* content_ = nullptr;
};

/// The player's latest fights, with buttons to watch them.
class TeamLog : public LayerDialog
{
public:
    using Watch = std::function<void(const msg::TeamLogRow&)>;
    TeamLog(const msg::TeamLogRes& log, Watch watch);
    void build() override;

private:
    vz::Ptr<Node> rowOf(const msg::TeamLogRow& fight);

    msg::TeamLogRes log_;
    Watch watch_;
};

/// Posts an invitation to the room in the chat.
class InviteDialog : public LayerDialog
{
public:
    explicit InviteDialog(const msg::TeamRoomInfo& room);
    void build() override;

private:
    void invite(const std::string& channel);

    int64_t stage_, room_;
};

}
