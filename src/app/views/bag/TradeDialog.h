#pragma once
#include "app/views/common/ConfirmDialog.h"
#include "app/views/common/Item.h"
#include "app/views/common/QuantityPicker.h"

namespace bag {

/// Exchanges one item for another: shows both with the player's amounts, and asks how many to make.
class TradeDialog : public BaseConfirmDialog
{
public:
    void build() override;

protected:
    struct Side
    {
        Item::Data item;
        int64_t owned;
    };
    struct Options
    {
        std::string title;
        std::string button;
        Side from, to;
        int64_t cost = 1; // amount of `from` for one of `to`
        int64_t most;
        std::string hint = {}; // shown instead of the choice, when only one can be made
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
