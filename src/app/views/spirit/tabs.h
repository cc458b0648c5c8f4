#pragma once
#include "app/models/spirit/SpiritModel.h"
#include "app/views/common/kit.h"

namespace spirit {

/// What the card at the left shows of the spirit that the chosen hero wears.
class SpiritTab : public vz::Node
{
public:
    static constexpr vz::Size SIZE{406, 376};

    explicit SpiritTab(SpiritModel& model);
    void build() override { updatePanelData(); }
    void updatePanelData();

protected:
    virtual void show(const SpiritModel::Sprite& sprite, const table::ElementSprite& row) = 0;

    SpiritModel& model;

private:
    void showNothing();
};

/// Level, what it gives, and what it can do.
class SpiritAttrPanel : public SpiritTab
{
public:
    using SpiritTab::SpiritTab;

private:
    void show(const SpiritModel::Sprite& sprite, const table::ElementSprite& row) override;
    void showSkill(const table::ElementSprite& row);
};

/// Its jewels in a ring round it.
class SpiritJewelPanel : public SpiritTab
{
public:
    using SpiritTab::SpiritTab;

private:
    void show(const SpiritModel::Sprite& sprite, const table::ElementSprite& row) override;
    void showSlot(const SpiritModel::Slot& slot, vz::Vec2 at, bool canBeFilled);
    void showSum(int64_t sprite);
};

/// What wakes with the grades of its jewels.
class SpiritTalentPanel : public SpiritTab
{
public:
    using SpiritTab::SpiritTab;

private:
    void show(const SpiritModel::Sprite& sprite, const table::ElementSprite& row) override;
};

}
