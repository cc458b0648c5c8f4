#pragma once
#include "app/views/common/kit.h"
#include "message/team.pb.h"

namespace table {
class TeamstageInfo;
}

namespace teams {

/// The card of a stage with its boss, who looks over the upper edge of the chosen card. Its position is at its bottom.
class StageCard : public vz::Node
{
public:
    StageCard(const table::TeamstageInfo& stage, std::function<void()> tapped);
    void show(bool isChosen, int64_t openRooms);

private:
    void showPicture(float lift, bool isLocked);
    void addBoss(vz::Node& picture, float lift, bool isLocked);
    void showLock(float lift);
    void showFacts(float lift, int64_t openRooms);

    const table::TeamstageInfo& stage_;
    std::function<void()> tapped_;
};

/// All team stages side by side. A tap or swipe brings another one into the middle, where it can be entered. The chosen
/// card extends a little below the node.
class StageStrip : public vz::Node
{
public:
    explicit StageStrip(vz::Size size) : Node(size) { touchable = true; }
    void build() override;

    /// Chooses the last unlocked stage, unless the player has chosen another.
    void update();
    void updateTeamRoomInfo(const msg::TeamRoomCntRes& counts);
    std::function<void(const table::TeamstageInfo&)> onEnter;

    bool touched(const vz::Touch& touch) override;
    bool intercepts(const vz::Touch& touch) override { return !touch.isTap(); }

private:
    int furthestOpen() const;
    void choose(int place);
    void enter(const table::TeamstageInfo& stage);
    void arrange(float seconds);

    std::vector<StageCard*> cards_;
    std::vector<const table::TeamstageInfo*> stages_;
    google::protobuf::Map<int64_t, int64_t> rooms_;
    int chosen_ = 0;
    bool isChosenByPlayer_ = false;
};

}
