#pragma once
#include "app/models/pagoda/ParadiseModel.h"
#include "app/views/common/Role.h"

namespace pagoda {

/// The tower from inside: the floor where the player stands is lit, those above wait in the dark.
class TowerPanel : public vz::Node
{
public:
    TowerPanel(vz::Size size, ParadiseModel& model) : Node(size), model_(model) {}
    void build() override;

    /// Stars, buffs and the way that is left; and what can be done now.
    void refresh();
    /// Up to where the climb stands now.
    void toNextFloor();
    /// From a won fight: the floor comes into sight from above.
    void arrive();
    /// The figure walks to what the floor holds; then it calls.
    void goCall(std::function<void()> call);
    void playerRoleBackCall();
    void reliveCall();

    std::function<void()> onSweep, onGiveUp;

private:
    static constexpr float FOOT = 78, FLOOR = 250;

    void showFloors(const table::PagodaFloorInfo& here);
    void showFloor(const table::PagodaFloorInfo& floor, int above);
    void showThing(Node& on, const table::PagodaFloorInfo& floor, bool isHere);
    void showPlayer(const table::PagodaFloorInfo& here);
    void showWay(const table::PagodaFloorInfo& here);
    void showButtons(const table::PagodaFloorInfo& here);
    /// The lamps of the floor go on.
    void lightUp();
    void act();
    /// Every second floor is mirrored, so that the stairs go to and fro.
    float mirrored(const table::PagodaFloorInfo& floor, float x) const;

    ParadiseModel& model_;
    float left_ = 0; // of the 1136 points in the middle
    Node *world_ = nullptr, *foot_ = nullptr;
    Role *player_ = nullptr;
    bool isClimbing_ = false;    // to the next floor
    float home_ = 0, thing_ = 0; // where the figure stands, and what the floor holds
};

}
