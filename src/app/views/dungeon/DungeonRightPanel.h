#pragma once
#include "app/models/dungeon/DungeonModel.h"
#include "app/views/common/kit.h"

namespace dungeon {

/// The step that the player stands before. Each kind shows on the stage what waits there, and offers what to do at the
/// foot. It lives until the player goes on.
class DungeonRightPanel : public vz::Node
{
public:
    explicit DungeonRightPanel(DungeonModel& model) : Node(SIZE), model(model) {}
    static vz::Ptr<DungeonRightPanel> make(DungeonModel& model);

    void build() override;
    /// Anew, from what the model knows now.
    void refreshUI();

    static constexpr vz::Size SIZE{826, 466};
    static constexpr vz::Size STAGE{786, 330}; // the view of the kitchen

protected:
    virtual void show() = 0;
    /// The great pot stands there; what is in the kitchen warms it.
    void showKitchen(float pot, vz::Vec2 light);
    /// One of the line-up, from 0, if there are so many; he looks to the right.
    void showCompanion(size_t number, vz::Vec2 at, float scale, bool looksBack = false);
    /// Buttons come from the right to the left; the first is the one worth pressing.
    vz::Button* addButton(int64_t title, std::function<void()> click);
    /// Beside the buttons, which are there before them.
    void showRewards(int64_t drop);
    void say(const std::string& words);
    /// What he does here; nothing once he has gone on and the panel only waits for its successor.
    std::function<void()> whileHere(std::function<void()> act) const;

    DungeonModel& model;
    vz::Node* stage = nullptr;
    vz::Node* foot = nullptr;

private:
    const int64_t step_ = model.curProgress();
    int buttons_ = 0;
};

}
