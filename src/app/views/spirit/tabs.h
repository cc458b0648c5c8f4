#pragma once
#include "app/models/spirit/SpiritModel.h"
#include "app/views/common/kit.h"

namespace spirit {

/// Base of the tabs on the left, about the spirit of the chosen hero.
class SpiritTab : public vz::Node
{
public:
    static constexpr vz::Size SIZE{406, 376};

    explicit SpiritTab(SpiritModel& model);
    void build() override { updatePanelData(); }
    void updatePanelData();

protected:
    virtual void show(const SpiritModel::Sprite& spirit, const table::ElementSprite& row) = 0;

    SpiritModel& model;

private:
    void showNothing();
};

/// The spirit's level, attributes and spell.
class SpiritAttrPanel : public SpiritTab
{
public:
    using SpiritTab::SpiritTab;

private:
    void show(const SpiritModel::Sprite& spirit, const table::ElementSprite& row) override;
    void showSkill(const table::ElementSprite& row);

    struct Upgrade
    {
        float x;
        int64_t title;
        kit::ButtonKind kind;
        std::string price;
        bool isHighest;    // no upgrade is left
        vz::Event<> opens; // the panel for this upgrade
    };
    void showUpgrade(const Upgrade& upgrade);
};

/// The spirit's jewels, in a ring around it.
class SpiritJewelPanel : public SpiritTab
{
public:
    using SpiritTab::SpiritTab;

private:
    void show(const SpiritModel::Sprite& spirit, const table::ElementSprite& row) override;
    void showSlot(const SpiritModel::Slot& slot, vz::Vec2 at, bool canBeFilled);
    void showLockedSlot(int64_t opensAtGrade, vz::Vec2 at);
    void showFreeSlot(int64_t slot, vz::Vec2 at, bool canBeFilled);
    void showWornJewel(const SpiritModel::Jewel& jewel, vz::Vec2 at);
    vz::Button* addHolder(vz::Vec2 at, const char* picture);
    void addCaption(vz::Vec2 slot, const std::string& words, float letters);
    void showSum(int64_t spirit);
};

/// Talents that its jewels' grades unlock.
class SpiritTalentPanel : public SpiritTab
{
public:
    using SpiritTab::SpiritTab;

private:
    void show(const SpiritModel::Sprite& spirit, const table::ElementSprite& row) override;
};

}
