#pragma once
#include "app/models/dungeon/DungeonModel.h"
#include "app/views/common/kit.h"

namespace dungeon {

/// Base of the panels for the present step. Each kind shows on the stage what is there, and the possible actions below.
/// The panel is replaced when the player goes on.
class DungeonRightPanel : public vz::Node
{
public:
    explicit DungeonRightPanel(DungeonModel& model) : Node(SIZE), model(model) {}
    static vz::Ptr<DungeonRightPanel> make(DungeonModel& model);

    void build() override;
    void refreshUI();

    static constexpr vz::Size SIZE{826, 466};
    static constexpr vz::Size STAGE{786, 330}; // the picture of the kitchen

protected:
    virtual void show() = 0;
    /// The dungeon is a large kitchen.
    struct Kitchen
    {
        float potX;      // where its large pot stands
        vz::Vec2 glowAt; // the middle of a warm light
    };
    void showKitchenBackground(Kitchen kitchen);
    /// Shows the line-up's hero with this number, from 0, if there is one. Looks to the right, unless `looksBack`.
    void showLineupHero(size_t number, vz::Vec2 at, float scale, bool looksBack = false);
    /// Adds a button to the left of the last one. The first is the recommended one.
    vz::Button* addButton(int64_t title, std::function<void()> click);
    /// Shows prizes beside the buttons, which have to be added before.
    void showRewards(int64_t drop);
    void showMessage(const std::string& words);
    /// Wraps an action so that it does nothing once this panel's step is done, or before its details are there.
    std::function<void()> ifStepIsOpen(std::function<void()> act) const;

    DungeonModel& model;
    vz::Node* stage = nullptr;
    vz::Node* footer = nullptr;

private:
    const int64_t step_ = model.curProgress();
    int buttons_ = 0;
};

}
