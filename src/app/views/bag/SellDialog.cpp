/*
 * Lets the player pick a quantity and multiplies it by the item's table price to announce the
 * gold. The base class gets the price of one item and the upper limit; onOk passes the quantity
 * and the total on to a confirmation, and only that sends the sale.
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

namespace bag {

/// How many of an item to sell, and for how much gold.
class SellDialog : public QuantityDialog
{
public:
    explicit SellDialog(const BagItemRef& item)
        : QuantityDialog({item.entry}, {{ITEM_GOLD_ENTRY, priceOf(item.entry)}}, std::min(item.amount, MAX_AT_ONCE),
                         {WORD_SELL, WORD_SELL, WORD_QUANTITY, TEXT_VALUE})
    {}

private:
    enum Text : int64_t { TEXT_VALUE = 2007, TEXT_ASK = 2010 };

    // Static, since it is called before the base class is constructed. An item without a table row
    // counts as worth 0.
    static double priceOf(int64_t item)
    {
        auto row = app.configUtils->getItemInfoByEntry(item);
        return row ? static_cast<double>(row->price()) : 0;
    }

    void onOk() override
    {
        int64_t entry = good_.entry, amount = quantity();
        // The unit price becomes an integer before the multiplication, so the total is computed
        // without fractions: 40 items at 25 make 1000.
        auto gold = static_cast<int64_t>(prices_.front().num) * amount;
        vz::make<SellOrUseConfirmDialog>(SellOrUseConfirmDialog::Options{
                                             .title = TEXT_ASK,
                                             .item = {{entry, amount, TYPE_ITEM}},
                                             .getData = {{ITEM_GOLD_ENTRY, gold}},
                                             .okFun = [entry, amount] { BagModel::sellItem(entry, amount); },
                                         })
            ->open();
    }
};

static const vz::RegisterScreen<SellDialog> registration{SELL_DIALOG};
}
