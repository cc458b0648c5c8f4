#include "app/manager/constants/words.h"
#include "app/models/bag/BagModel.h"
#include "app/views/bag/screens.h"
#include "app/views/common/BuyDialog.h"

namespace bag {

/// How many of an item to use.
class UseDialog : public QuantityDialog
{
public:
    explicit UseDialog(const BagItemRef& item)
        : QuantityDialog({item.entry}, {}, std::min(item.amount, MAX_AT_ONCE),
                         {WORD_USE, WORD_CONFIRM, WORD_QUANTITY, 0})
    {}

private:
    void onOk() override { BagModel::useItem(good_.entry, quantity()); }
};

static const vz::RegisterScreen<UseDialog> registration{USE_DIALOG};
}
