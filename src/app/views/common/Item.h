#pragma once
#include "app/rules/displayInfo.h"
#include "app/views/common/kit.h"

/// The name, and the level from which the player can use it if he hasn't reached that yet.
std::string nameAndLevel(int64_t entry, int64_t category);

/// The icon of anything a player can own, with the background of its quality and its amount. A tap shows its details,
/// unless the icon has an `onClick` of its own.
class Item : public vz::Node
{
public:
    struct Data
    {
        int64_t entry = 0;
        std::optional<int64_t> num; // empty: no amount is shown
        int64_t category = TYPE_ITEM;
    };
    explicit Item(Data data, float width = 100);
    void build() override;

    const Data& data() const { return data_; }
    int64_t quality() const { return info_.quality; }

    /// A tap shows the item's details.
    Item& enableInfoDialog(bool enable = true);
    std::function<void(Item&)> onClick;
    void setSelected(bool selected);
    void setNum(int64_t num);
    /// Shows the owned and the needed amount, red when it isn't enough.
    void showNeed(int64_t needed);
    bool isEnough() const;
    /// Marks it as claimed.
    void showDone();

    bool touched(const vz::Touch& touch) override;

    vz::Label* numLabel() const { return numLabel_; }

private:
    void showDetails();

    Data data_;
    DisplayInfo info_;
    vz::Label* numLabel_ = nullptr;
    vz::Node* choice_ = nullptr;
    bool showsInfo_ = true;
    int64_t needed_ = 0;
};

/// Creates the icon for a prize.
vz::Ptr<Item> itemOf(const msg::ClientPrizeEntry& prize, float width = 100);
