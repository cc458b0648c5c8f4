#pragma once
#include "app/views/common/ConfirmDialog.h"
#include "vz/Screens.h"

namespace bag {

/// The thing that a dialog of the bag is about, and how many the player has.
struct BagItemRef
{
    int64_t entry = 0;
    int64_t amount = 10;
    bool isMagic = false; // soul stones
};

inline constexpr vz::Screen<BagItemRef> USE_DIALOG{"UseDialog"};
/// One thing out of several.
inline constexpr vz::Screen<BagItemRef> BOX_USE_DIALOG{"BoxUseDialog"};
inline constexpr vz::Screen<BagItemRef> SELL_DIALOG{"SellDialog"};
/// Makes gems and dragon crystals.
inline constexpr vz::Screen<BagItemRef> COMPOSE_DIALOG{"ComposeDialog"};
/// Makes anything else, and asks first.
inline constexpr vz::Screen<BagItemRef> COMPOUND_DIALOG{"CompoundDialog"};
inline constexpr vz::Screen<BagItemRef> DISINTEGRATE_DIALOG{"DisintegrateDialog"};
inline constexpr vz::Screen<> GOLD_DIAMOND_EXCHANGE_DIALOG{"GoldDiamondExchangeDialog"};

/// The last question before something is given away: what goes, and what comes for it.
class SellOrUseConfirmDialog : public BaseConfirmDialog
{
public:
    struct Thing
    {
        int64_t entry = 0;
        int64_t amount = 1;
        std::optional<int64_t> category = {}; // none: a currency, shown by its plain picture
    };
    struct Options
    {
        int64_t title;
        std::string confirmTxt = {};
        std::optional<Thing> item = {};
        std::optional<Thing> getData = {};
        std::function<void()> okFun;
    };
    explicit SellOrUseConfirmDialog(Options options);
    void build() override;

private:
    void showRow(float y, const std::string& caption, const Thing& thing);

    Options options_;
};

}
