/*
 * Asks how many of an item to take apart and shows what that yields, as computed by yieldOf from
 * the item's table row. The isMagic mark of the incoming reference steers everything: it decides
 * how the row is read, and whether onOk sends the request at once or first opens a confirmation
 * with the total gain.
 */
#include "app/config/ConfigUtils.h"
#include "app/manager/App.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/models/bag/BagModel.h"
#include "app/views/bag/SellOrUseConfirmDialog.h"
#include "app/views/bag/screens.h"
#include "app/views/common/BuyDialog.h"
#include "table/items.pb.h"
#include "vz/at.h"

namespace bag {

/// Takes items apart, which yields another item. Soul stones need no second confirmation.
class DisintegrateDialog : public QuantityDialog
{
public:
    explicit DisintegrateDialog(const BagItemRef& item)
        : QuantityDialog({item.entry}, {yieldOf(item)}, std::min(item.amount, MAX_AT_ONCE),
                         {WORD_TAKE_APART, WORD_TAKE_APART, WORD_QUANTITY, WORD_YIELDS}),
          isMagic_(item.isMagic)
    {}

private:
    // Gives the yield of a single item. It is static because it runs while the base class is being
    // constructed. A row with the arguments 7 and 3 means 7 reborn stones for a soul stone, but 3
    // pieces of item 7 for anything else. Without a row the yield is an empty Price.
    static Price yieldOf(const BagItemRef& item)
    {
        auto row = app.configUtils->getItemInfoByEntry(item.entry);
        if (!row)
            return {};
        auto argument = [row](int place) { return vz::at(row->arg(), place); };
        bool isSoulStone = item.isMagic;
        if (isSoulStone) // all of them yield the same item, so that the row only says how many
            return {ITEM_REBORN_STONE, static_cast<double>(argument(0))};
        return {argument(0), static_cast<double>(argument(1))};
    }

    void onOk() override
    {
        int64_t entry = good_.entry, amount = quantity();
        if (isMagic_)
            return BagModel::takeSoulStonesApart(entry, amount);
        // The price holds the yield of one item, so it is multiplied here: 3 for each of 10 items
        // are announced as 30.
        auto& gain = prices_.front();
        auto takeApart = [entry, amount] { BagModel::useItem(entry, amount); }; // using such an item takes it apart
        vz::make<SellOrUseConfirmDialog>(SellOrUseConfirmDialog::Options{
                                             .title = WORD_TAKE_APART,
                                             .item = {{entry, amount, TYPE_ITEM}},
                                             .getData = {{gain.entry, static_cast<int64_t>(gain.num) * amount}},
                                             .okFun = takeApart,
                                         })
            ->open();
    }

    bool isMagic_; // a soul stone
};

static const vz::RegisterScreen<DisintegrateDialog> registration{DISINTEGRATE_DIALOG};
}
