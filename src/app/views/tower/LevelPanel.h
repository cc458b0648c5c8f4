#pragma once
#include "app/views/common/Role.h"
#include "vz/ScrollView.h"

namespace table {
class TowerProgress;
}

namespace tower {

/// How the fight ended that led here.
enum class Last { None, Lost, Won };

/// The tower from outside: twenty floors round the player's own, their guards, and the stones that lead up.
class LevelPanel : public vz::Node
{
public:
    explicit LevelPanel(vz::Size size) : Node(size) {}
    void build() override;

    /// All anew. After a sweep or a reset the view rides up from below.
    void updateUI(Last last = Last::None, bool rides = false);
    /// The player walks to the next guard; then the fight may begin.
    void goToNextLevel();

    std::function<void(const table::TowerProgress& floor)> onGuard;
    std::function<void()> onFight;

private:
    static constexpr float PITCH = 250; // from floor to floor
    static constexpr int ROWS = 20;
    static constexpr int STONES = 4;

    // Rows count from the bottom, from 0. Odd floors stand on the right.
    int64_t floorOf(int row) const { return bottom_ - 1 + row; }
    int rowOf(int64_t floor) const { return static_cast<int>(floor - bottom_ + 1); }
    vz::Vec2 placeOf(int row) const;
    vz::Vec2 stoneOf(int row, int stone) const;

    void showFloor(int row);
    void showStorey(int row);
    void showBoard(int row);
    void light(vz::Vec2 at);
    void showStones(int row);
    void showPlayer(int row);
    Role* showGuard(int row);
    void showEnding();
    void rebornPlayer();
    void hopTowards(int stone);
    void sink(int stone, bool down);
    void scrollToPlayer(float seconds);

    vz::ScrollView* scrollView_ = nullptr;
    vz::Node* content_ = nullptr;
    vz::Sprite* sky_ = nullptr;
    int64_t floor_ = 0;  // the last one cleared
    int64_t bottom_ = 1; // one above the lowest shown
    Last last_ = Last::None;
    std::map<int, Role*> guards_;
    Role* player_ = nullptr;
    vz::Node* stones_[STONES] = {}; // of the player's floor
    int stone_ = -1;                // on which he stands
    bool isBusy_ = false;           // he hops, walks or has been knocked over
};

}
