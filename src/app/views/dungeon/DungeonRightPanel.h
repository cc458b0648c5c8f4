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

    static constexpr vz::Size SIZE{838, 480};
    static constexpr vz::Size STAGE{774, 258};

protected:
    virtual void show() = 0;
    /// Buttons come from the right to the left; the first is the one worth pressing.
    vz::Button* addButton(int64_t title, std::function<void()> click);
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
