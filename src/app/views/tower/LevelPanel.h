#pragma once
#include "app/views/common/Role.h"
#include "vz/ScrollView.h"

namespace table {
class TowerProgress;
}

namespace tower {

/// The result of the fight that the player comes back from.
enum class LastFight { None, Lost, Won };

/// The tower from outside: twenty floors around the player's own, with their guards and the stones that lead up.
class LevelPanel : public vz::Node
{
public:
    explicit LevelPanel(vz::Size size) : Node(size) {}
    void build() override;

    /// Rebuilds everything.
    void updateUI(LastFight last = LastFight::None);
    /// The same after a sweep or a reset: scrolls from the lowest floor up to the player's.
    void scrollUpFromLowestFloor();
    /// The player walks to the next guard, then `onFight` is called.
    void goToNextLevel();

    std::function<void(const table::TowerProgress& floor)> onGuard;
    std::function<void()> onFight;

private:
    static constexpr float PITCH = 250; // from floor to floor
    static constexpr int ROWS = 20;
    static constexpr int STONES = 4;

    // Rows count from the bottom, from 0. Odd floors stand on the right.
    int64_t floorOf(int row) const { return lowest_ + row; }
    int rowOf(int64_t floor) const { return static_cast<int>(floor - lowest_); }
    vz::Vec2 placeOf(int row) const;
    vz::Vec2 stonePosition(int row, int stone) const;

    void addSky();
    void showFloor(int row);
    void showStorey(int row);
    void showYard(int row);
    void showBoard(int row);
    void showNextBoard(int row);
    void showFirstPrize(vz::Vec2 guard, int64_t item, bool isNext);
    void highlightGuard(vz::Vec2 at);
    void showStones(int row);
    void showPlayer(int row);
    Role* showGuard(int row);
    void showLastFight();
    void flingGuardAway();
    void flingPlayerAway();
    void rebornPlayer();
    void jumpTowards(int stone);
    enum class Way { Up, Down };
    void moveStone(int stone, Way way);
    void strikeGuard();
    void scrollToPlayer(float seconds);

    vz::ScrollView* scrollView_ = nullptr;
    vz::Node* content_ = nullptr;
    vz::Sprite* sky_ = nullptr;
    int64_t floor_ = 0;  // the last floor that was won
    int64_t lowest_ = 0; // the lowest floor shown; 0: the yard
    LastFight last_ = LastFight::None;
    std::map<int, Role*> guards_;
    Role* player_ = nullptr;
    vz::Node* stones_[STONES] = {}; // stones of the player's floor
    int stone_ = -1;                // the stone on which the player stands; -1: still on the terrace
    bool isBusy_ = false;           // the player's figure is moving
};

}
