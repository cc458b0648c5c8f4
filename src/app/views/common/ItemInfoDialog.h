#pragma once
#include "app/views/common/Item.h"
#include "vz/Events.h"

/// Closes every item's details.
inline constexpr vz::Event<> CLOSE_ITEM_INFO_DIALOG_EVENT{"CLOSE_ITEM_INFO_DIALOG_EVENT"};

/// An item's details. They open above the finger and close at the next tap elsewhere.
class ItemInfoDialog : public vz::Node
{
public:
    explicit ItemInfoDialog(const Item::Data& item);
    void build() override;

    /// Opens it above `at`, a point of the screen, or else in the middle.
    void open(std::optional<vz::Vec2> at = {});

    bool touched(const vz::Touch& touch) override;

protected:
    /// The text below the name: how many the player has; empty for what can't be owned.
    virtual std::string ownedText() const;

    Item::Data item_;

private:
    vz::Node* panel_ = nullptr;
};

/// The details of a jewel for element spirits. They don't show an amount, since hardly two jewels are equal.
class ElementJewelDialog : public ItemInfoDialog
{
public:
    explicit ElementJewelDialog(int64_t jewel) : ItemInfoDialog({.entry = jewel, .category = TYPE_ELEMENT_JEWEL}) {}
    /// The tap that closes it doesn't reach anything else.
    bool touched(const vz::Touch& touch) override { return ItemInfoDialog::touched(touch), true; }

private:
    std::string ownedText() const override;
};
