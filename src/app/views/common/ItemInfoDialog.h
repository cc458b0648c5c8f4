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

private:
    std::string ownedText() const;

    Item::Data item_;
    vz::Node* panel_ = nullptr;
};
