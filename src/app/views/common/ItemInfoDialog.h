#pragma once
#include "app/views/common/Item.h"
#include "vz/Events.h"

/// Closes every item's details.
inline constexpr vz::Event<> CLOSE_ITEM_INFO_DIALOG_EVENT{"CLOSE_ITEM_INFO_DIALOG_EVENT"};

/// What an item is: opens above the finger and goes at the next tap elsewhere.
class ItemInfoDialog : public vz::Node
{
public:
    explicit ItemInfoDialog(const Item::Data& item);
    void build() override;

    /// The place is on the screen; without one it stands in the middle.
    void open(std::optional<vz::Vec2> at = {});

    bool touched(const vz::Touch& touch) override;

protected:
    /// Below the name: how many the player has.
    virtual std::string ownedText() const;

    Item::Data item_;

private:
    vz::Node* panel_ = nullptr;
};

/// What a jewel of element spirits is worth. No two are quite the same, so that nobody counts them.
class ElementJewelDialog : public ItemInfoDialog
{
public:
    explicit ElementJewelDialog(int64_t jewel) : ItemInfoDialog({.entry = jewel, .category = TYPE_ELEMENT_JEWEL}) {}
    /// The tap that closes it does nothing else.
    bool touched(const vz::Touch& touch) override { return ItemInfoDialog::touched(touch), true; }

private:
    std::string ownedText() const override;
};
