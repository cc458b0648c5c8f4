#pragma once
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/Item.h"
#include "app/views/common/QuantityPicker.h"

namespace bag {

/// One thing becomes another: both side by side, with what the player has of them, and how many to make.
class TradeDialog : public BaseConfirmDialog
{
public:
    void build() override;

protected:
    struct Side
    {
        Item::Data thing;
        int64_t owned;
    };
    struct Options
    {
        std::string title;
        std::string button;
        Side from, to;
        int64_t cost = 1; // of the one for one of the other
        int64_t most;
        std::string hint = {}; // instead of a choice: one is made
    };
    explicit TradeDialog(Options options);

    int64_t quantity() const { return picker_ ? picker_->quantity() : std::min<int64_t>(trade.most, 1); }

    Options trade;

private:
    void showSide(float x, const Side& side);
    void showCounts();

    QuantityPicker* picker_ = nullptr;
    vz::Label* consumed_ = nullptr;
    vz::Label* made_ = nullptr;
};

}
