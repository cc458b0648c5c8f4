#pragma once
#include "app/rules/things.h"
#include "app/views/common/kit.h"

/// The icon of anything a player can own, on the ground of its quality, with its amount at the foot.
/// A tap tells what it is, unless the icon has a task of its own.
class Item : public vz::Node
{
public:
    struct Data
    {
        int64_t entry = 0;
        std::optional<int64_t> num; // none: no amount is shown
        int64_t category = TYPE_ITEM;
    };
    explicit Item(Data data, float width = 100);
    void build() override;

    const Data& data() const { return data_; }
    int64_t quality() const { return thing_.quality; }

    /// A tap shows the item's details.
    Item& enableInfoDialog(bool enable = true);
    std::function<void(Item&)> onClick;
    void setSelected(bool selected);
    void setNum(int64_t num);
    /// Owned against needed, red when there is too little.
    void showNeed(int64_t needed);
    bool isEnough() const;
    /// Claimed already.
    void showDone();

    bool touched(const vz::Touch& touch) override;

    vz::Label* numLabel() const { return numLabel_; }

private:
    void tell();

    Data data_;
    Thing thing_;
    vz::Label* numLabel_ = nullptr;
    vz::Node* choice_ = nullptr;
    bool tells_ = true;
    int64_t needed_ = 0;
};

/// One for each prize of a list.
vz::Ptr<Item> itemOf(const msg::ClientPrizeEntry& prize, float width = 100);
