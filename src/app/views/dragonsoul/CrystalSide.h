#pragma once
#include "app/views/dragonsoul/crystals.h"
#include "vz/TabGroup.h"

namespace dragonsoul {

/// The crystals' side of the screen: five slots in front of the dragon, and the chosen crystal's window on the right.
class CrystalSide : public vz::Node
{
public:
    explicit CrystalSide(DragonSoulModel& model);
    void build() override;

    /// `showAttr`: a crystal has just been upgraded; shows what that has brought.
    void updateDragonCrystal(bool showAttr = false);
    /// Called whenever this side is shown.
    void openFirstTab() { tabs_->choose(0); }
    void closeDragonCrystalBag();

    std::function<void()> onRefresh;
    bool crystalRedPot() const { return crystalRedPot_; }

private:
    enum Tab { Attributes, LevelUp, StarUp, Index, TABS };

    void showFeedings(int64_t times);
    void createPanel();
    void createTabs();
    void replaceEmptyChoice();
    void updateCrystalHoles();
    void addStand(int64_t hole, const char* picture, vz::Color color);
    void showPlus(int64_t hole);
    void showCrystal(int64_t hole, const msg::DragonCrystalRecord& crystal);
    void showLock(int64_t hole, bool isFirst);
    void select(int64_t hole);
    void showTab();
    void redPotHandler();

    void openDragonCrystalBag(int64_t hole, DragonCrystalBag::Mode mode);
    void openTipsDialog();
    void remember();
    void showCrystalGrowth();

    const msg::DragonCrystalRecord* chosen() const;

    DragonSoulModel& model_;
    int64_t position_ = 0; // the chosen slot, from 1; 0: none
    bool crystalRedPot_ = false;
    /// The crystal when it was last shown, to compare it after an upgrade.
    std::optional<msg::DragonCrystalRecord> crystalBefore_;
    int64_t abilityBefore_ = 0;

    vz::Node* stands_ = nullptr;
    vz::NinePatch* panel_ = nullptr;
    vz::TabGroup<std::string>* tabs_ = nullptr;
    std::vector<vz::Node*> dots_;
    Node* nothing_ = nullptr;
    CrystalCard* cards_[Index] = {};
    vz::Node* index_ = nullptr;
    vz::Node* buttons_ = nullptr; // of the first tab
    vz::Ref<DragonCrystalBag> bag_;
};

}
