#pragma once
#include "app/views/common/kit.h"

namespace table {
class ItemInfo;
}

namespace store {

/// The storage key that says whether the player has marked an item.
std::string highlightKey(int64_t item);

/// All items that a store can offer, for the player to mark. Marked ones are highlighted in the store.
class HighlightDialog : public vz::Node
{
public:
    explicit HighlightDialog(int64_t store);
    void build() override;
    /// Opens beside a point of the screen.
    void open(vz::Vec2 at);

private:
    vz::Ptr<vz::Node> cellOf(const table::ItemInfo& item);
    void showCount();

    int64_t store_;
    int count_ = 0;
    vz::Node* panel_ = nullptr;
    vz::Label* countLabel_ = nullptr;
};

}
