#pragma once
#include "app/views/dragonsoul/crystals.h"
#include "vz/TabGroup.h"

namespace dragonsoul {

/// The crystal side of the screen: five stands before the dragon, and the chosen crystal in the window at the right.
class CrystalSide : public vz::Node
{
public:
    explicit CrystalSide(DragonSoulModel& model);
    void build() override;

    /// `showAttr`: one has just grown, so tell what it brought.
    void updateDragonCrystal(bool showAttr);
    /// The first tab, as whenever the side is opened.
    void begin() { tabs_->choose(0); }
    void closeDragonCrystalBag();

    std::function<void()> onRefresh;
    bool crystalRedPot() const { return crystalRedPot_; }

private:
    enum Tab { Attributes, LevelUp, StarUp, Index, TABS };

    void createPanel();
    void createTabs();
    void updateCrystalHoles();
    void showCrystal(int64_t hole, const msg::DragonCrystalRecord& crystal);
    void showLock(int64_t hole, bool isFirst);
    void select(int64_t hole);
    void showTab();
    void redPotHandler();

    void openDragonCrystalBag(int64_t hole, DragonCrystalBag::Mode mode);
    void openTipsDialog();
    void remember();
    void tellGrowth();

    const msg::DragonCrystalRecord* chosen() const;

    DragonSoulModel& model_;
    int64_t position_ = 0; // the chosen hole, from 1; 0 for none
    bool crystalRedPot_ = false;
    /// The crystal as it was last shown, to tell what a step has brought.
    std::optional<msg::DragonCrystalRecord> before_;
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
