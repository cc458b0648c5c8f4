#pragma once
#include "app/models/dragonsoul/DragonSoulModel.h"
#include "app/views/common/Item.h"

namespace dragonsoul {

/// The souls' side of the screen: four buttons at the bottom, and the slots of the chosen soul in the window on the
/// right.
class SoulSide : public vz::Node
{
public:
    explicit SoulSide(DragonSoulModel& model);
    void build() override;

    /// Slides in the bar and the window from the edges.
    void slideIn(std::function<void()> done);
    /// Chooses a soul. Does nothing if it is chosen already.
    void choose(int64_t soul);
    int64_t chosen() const { return index_; }
    void updateDragonSoul();
    /// Shows what an upgrade has brought.
    void celebrate();
    void showAttribute();

    std::function<void()> onRefresh;
    bool soulRedPot() const { return soulRedPot_; }
    vz::Button* firstSoul() const { return souls_.front().button; }

private:
    struct Soul
    {
        vz::Button* button;
        vz::Sprite* medal;
        vz::Node *light, *marker;
        vz::Label *level, *name;
    };
    enum class State { Filled, Next, Empty, Locked };

    void createBar();
    void createPanel();
    void showBar();
    void showHoles(const msg::DragonSoulRecord& soul, bool isAtMaximum);
    static State stateOf(const table::DragonSoul& row, int hole, int filled);
    void showHole(int place, State state, const std::string& gain);
    void showNextStep(int64_t level, bool isAtMaximum);
    void drawSoulLine(int last);
    void showFilling(const table::DragonSoul& row, int hole);
    void showAwakening(const table::DragonSoulUpgrade& row);
    Item* showCost(int64_t item, int64_t needed, vz::Vec2 at, float width);
    void click();

    DragonSoulModel& model_;
    int64_t index_ = 3;
    std::optional<int> nextHole_; // the slot to be filled next; none: the soul's next level
    bool isKnown_ = false;        // the data has arrived from the server
    bool soulRedPot_ = false;     // some soul can be upgraded, so the tab of this side has a dot
    bool isSingle_ = true;        // `SoulAttrDialog` shows the chosen soul alone

    vz::Node *bar_ = nullptr, *panel_ = nullptr;
    std::vector<Soul> souls_;
    vz::Label *name_ = nullptr, *level_ = nullptr;
    vz::Node *shape_ = nullptr, *lines_ = nullptr, *holes_ = nullptr, *cost_ = nullptr;
    vz::Button* button_ = nullptr;
    vz::Node* fire_ = nullptr;
};

}
