#pragma once
#include "app/views/common/kit.h"

namespace store {

/// Under it the device remembers that the player looks out for an item.
std::string highlightKey(int64_t item);

/// Everything that a store can offer, to mark what the player looks out for.
class HighlightDialog : public vz::Node
{
public:
    explicit HighlightDialog(int64_t store);
    void build() override;
    /// Beside a place on the screen.
    void open(vz::Vec2 at);

private:
    void showCount();

    int64_t store_;
    int count_ = 0;
    vz::Node* panel_ = nullptr;
    vz::Label* countLabel_ = nullptr;
};

}
