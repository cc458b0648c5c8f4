#pragma once
#include "app/views/common/ConfirmDialog.h"

namespace bag {

/// The confirmation before items are used up: shows what the player gives and gets.
class SellOrUseConfirmDialog : public BaseConfirmDialog
{
public:
    struct ItemAmount
    {
        int64_t entry = 0;
        int64_t amount = 1;
        std::optional<int64_t> category = {}; // empty: a currency, shown by its picture alone
    };
    struct Options
    {
        int64_t title;
        std::string confirmTxt = {}; // a line above the item
        std::optional<ItemAmount> item = {};
        std::optional<ItemAmount> getData = {}; // what the player gets for it
        std::function<void()> okFun;
    };
    explicit SellOrUseConfirmDialog(Options options);
    void build() override;

private:
    void showRow(float y, const std::string& caption, const ItemAmount& item);

    Options options_;
};

}
