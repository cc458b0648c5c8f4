#pragma once
#include "app/views/common/ConfirmDialog.h"
#include "vz/Screens.h"

namespace bag {

/// The item of a dialog, and how many the player has.
struct BagItemRef
{
    int64_t entry = 0;
    int64_t amount = 10;
    bool isMagic = false; // soul stones
};

inline constexpr vz::Screen<BagItemRef> USE_DIALOG{"UseDialog"};
/// For boxes from which the player picks one prize.
inline constexpr vz::Screen<BagItemRef> BOX_USE_DIALOG{"BoxUseDialog"};
inline constexpr vz::Screen<BagItemRef> SELL_DIALOG{"SellDialog"};
/// Composes gems and dragon crystals.
inline constexpr vz::Screen<BagItemRef> COMPOSE_DIALOG{"ComposeDialog"};
/// Composes all other items, after a confirmation.
inline constexpr vz::Screen<BagItemRef> COMPOUND_DIALOG{"CompoundDialog"};
inline constexpr vz::Screen<BagItemRef> DISINTEGRATE_DIALOG{"DisintegrateDialog"};
inline constexpr vz::Screen<> GOLD_DIAMOND_EXCHANGE_DIALOG{"GoldDiamondExchangeDialog"};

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
        std::string confirmTxt = {};
        std::optional<ItemAmount> item = {};
        std::optional<ItemAmount> getData = {};
        std::function<void()> okFun;
    };
    explicit SellOrUseConfirmDialog(Options options);
    void build() override;

private:
    void showRow(float y, const std::string& caption, const ItemAmount& item);

    Options options_;
};

}
