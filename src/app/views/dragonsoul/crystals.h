/*
 * Declares the views for dragon crystals: panels for a single crystal, an index of all crystals
 * and a bag to pick from. The three panels derive from CrystalCard, which gives them the model and
 * a crystal record, and each takes a record through its own updateUI. The bag is a dialog that
 * gets its hole and mode when it is constructed.
 */
#pragma once
#include "app/models/dragonsoul/DragonSoulModel.h"
#include "app/views/common/Item.h"
#include "app/views/common/LayerDialog.h"

// Named outside the namespace because the type is a global one; the name alone is enough here, as
// only a pointer to it is held.
class QuantityPicker;

namespace dragonsoul {

/// Base of the panels for one crystal: icon, name, level and stars.
class CrystalCard : public vz::Node
{
public:
    explicit CrystalCard(DragonSoulModel& model);
    virtual void updateUI(const msg::DragonCrystalRecord& crystal);

protected:
    // Held by reference, so the model must outlive each panel.
    DragonSoulModel& model;
    // A copy of the record, so the panel doesn't depend on how long the caller keeps its own.
    msg::DragonCrystalRecord crystal;
    vz::Node* card = nullptr;
};

/// The crystal's attributes and skills.
class DragonCrystalInfoCell : public CrystalCard
{
public:
    using CrystalCard::CrystalCard;
    void updateUI(const msg::DragonCrystalRecord& crystal) override;

private:
    void showSkill(int slot, float top);
};

class DragonCrystalUpgradePanel : public CrystalCard
{
public:
    using CrystalCard::CrystalCard;
    void updateUI(const msg::DragonCrystalRecord& crystal) override;

private:
    void showMaterials();
    int64_t suggestedMaterial(const std::vector<const table::ItemInfo*>& food) const;
    void chooseMaterial(int64_t item);
    void preview(int64_t amount);
    int64_t amountToMaximum() const;

    // An item id; starts at 0, before chooseMaterial has been given one.
    int64_t chosenMaterial_ = 0;
    std::vector<Item*> materialIcons_;
    vz::Node* forecast_ = nullptr;
    QuantityPicker* picker_ = nullptr;
};

class DragonCrystalStarPanel : public CrystalCard
{
public:
    using CrystalCard::CrystalCard;
    void build() override;
    void updateUI(const msg::DragonCrystalRecord& crystal) override;

private:
    void showUpgradeCost(const table::DragonCrystalStarUp& star);
    void showStarUp(const table::DragonCrystalStarUp& star, int64_t requiredLevel);
};

/// All crystals of the game. A tap shows what one can do with all stars.
class DragonCrystalIndex : public vz::Node
{
public:
    DragonCrystalIndex();
    void build() override;
};

/// The spare crystals, to choose one.
class DragonCrystalBag : public LayerDialog
{
public:
    enum Mode { Put, Replace, Destroy };
    DragonCrystalBag(int64_t hole, Mode mode);
    void build() override;

    // Static, so that other views can ask for the spare crystals without opening a bag.
    static std::vector<msg::DragonCrystalRecord> unequipped();

private:
    vz::Ptr<vz::Node> cellOf(const msg::DragonCrystalRecord& crystal);
    void pick(int64_t crystal);

    int64_t hole_;
    Mode mode_;
};

}
