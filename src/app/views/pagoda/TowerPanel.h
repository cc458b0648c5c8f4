#pragma once
#include "app/models/pagoda/ParadiseModel.h"
#include "app/views/common/Role.h"

namespace pagoda {

/// The tower from inside: the player's floor is lit, those above are dark.
class TowerPanel : public vz::Node
{
public:
    TowerPanel(vz::Size size, ParadiseModel& model) : Node(size), model_(model) {}
    void build() override;

    /// Updates stars, buffs, the way that is left, and the buttons.
    void refresh();
    /// After a box or buffs, lets the figure climb to the next floor.
    void toNextFloor();
    /// Shows the floor after a won fight: it comes into sight from above.
    void scrollToNewFloor();
    /// The figure walks to the floor's guard or box, then `call` is called.
    void goCall(std::function<void()> call);
    void playerRoleBackCall();
    void reliveCall();

    std::function<void()> onSweep, onGiveUp;

private:
    static constexpr float FOOTER = 78, FLOOR = 250;

    void showFloors(const table::PagodaFloorInfo& here);
    void showFloor(const table::PagodaFloorInfo& floor, int above);
    void showEncounter(Node& on, const table::PagodaFloorInfo& floor, bool isHere);
    void showGuard(Node& on, const table::PagodaFloorInfo& floor, float x, bool isHere);
    void showBoxOrLamps(Node& on, float x, bool isBox, bool isHere);
    void showPlayer(const table::PagodaFloorInfo& here);
    void showBuffs();
    void showRemainingFloors(const table::PagodaFloorInfo& here);
    void showButtons(const table::PagodaFloorInfo& here);
    /// Lights the floor's lamps.
    void lightUp();
    void onEncounter();
    /// Every second floor is mirrored, so that the stairs change sides.
    float mirrored(int64_t floor, float x) const;

    ParadiseModel& model_;
    float left_ = 0; // left edge of the 1136 points in the middle
    Node *world_ = nullptr, *footer_ = nullptr;
    Role* player_ = nullptr;
    bool isClimbing_ = false;            // to the next floor
    float playerX_ = 0, encounterX_ = 0; // x of the figure's place, and of the guard or box
};

}
