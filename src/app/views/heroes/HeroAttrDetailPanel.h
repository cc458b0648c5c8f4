#pragma once
#include "app/models/heroes/HeroModel.h"
#include "app/views/common/kit.h"
#include "vz/Figure.h"

class GearIcon;

namespace heroes {

/// The hero's figure with equipment and artifacts around it, and arrows to the next hero. Also shows other players'
/// heroes; then nothing can be changed.
class HeroAttrDetailPanel : public vz::Node
{
public:
    static constexpr vz::Size SIZE{374, 504};

    explicit HeroAttrDetailPanel(bool isOwn) : Node(SIZE), isOwn_(isOwn) {}
    void build() override;

    void updatePanelData(const HeroModel& hero);
    void cheer();

    enum Gear { None, Equip, Artifact };
    void setSelected(Gear gear, int position = 0);

    /// Called when the player wants to see the next hero (1) or the previous one (-1).
    std::function<void(int step)> onOtherHero;
    std::function<void(Gear gear, int position)> onGear;

    /// Adds one of at most three buttons at the bottom.
    vz::Button* addFunction(const std::string& title, std::function<void()> click);
    void shakeFirstButton();

private:
    void showFacts(const HeroModel& hero);
    void showGear(const HeroModel& hero);
    void addGearIcon(Gear gear, int position, const vz::Ptr<GearIcon>& icon);
    void refreshDots();

    bool isOwn_;
    int64_t image_ = 0;
    int64_t entry_ = 0;
    vz::Node* stage_ = nullptr;
    vz::Ref<vz::Figure> figure_;
    vz::Node* facts_ = nullptr;
    vz::Node* gear_ = nullptr;
    std::vector<vz::Button*> functions_;
    struct Slot
    {
        Gear gear;
        int position;
        GearIcon* icon;
        vz::Node* dot;
    };
    std::vector<Slot> slots_;
    Gear chosenGear_ = None;
    int chosen_ = 0;
};

}
