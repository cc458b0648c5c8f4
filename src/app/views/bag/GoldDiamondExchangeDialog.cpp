/*
 * Offers two ways to confirm the same exchange. The base class's button takes the picked quantity,
 * the added one takes the maximum, and both end in onOk, which tells them apart by isAll_.
 */
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleBase.h"
#include "app/models/bag/BagModel.h"
#include "app/views/bag/TradeDialog.h"
#include "app/views/bag/screens.h"

namespace bag {

/// Exchanges gold diamonds for diamonds, one for one: a chosen number, or all.
class GoldDiamondExchangeDialog : public TradeDialog
{
public:
    // The maximum is the owned number or MAX_AT_ONCE, whichever is smaller, and the button for all
    // of them keeps to it too.
    GoldDiamondExchangeDialog()
        : TradeDialog({.title = text(TEXT_TITLE),
                       .button = text(WORD_EXCHANGE),
                       .from = sideOf(ITEM_GOLD_DIAMOND_ENTRY),
                       .to = sideOf(ITEM_DIAMOND_ENTRY),
                       .most = std::min(app.role().getItemNum(ITEM_GOLD_DIAMOND_ENTRY), MAX_AT_ONCE)})
    {}

    void build() override
    {
        TradeDialog::build();
        // The existing button moves as far to the left of the middle as the new one stands to the
        // right.
        okBtn->position.x = size.w / 2 - 106;
        kit::button(
            *this, {.at = {size.w / 2 + 106, 50}}, text(TEXT_ALL), kit::ButtonKind::Yellow,
            [this] {
                // The flag has to be set before closing, because onOk reads it to choose between
                // trade.most and the picked quantity.
                isAll_ = true;
                close(BY_OK);
            },
            184);
    }

private:
    enum Text : int64_t { TEXT_TITLE = 500000233, TEXT_ALL = 500000339 };

    static Side sideOf(int64_t item) { return {{item}, app.role().getItemNum(item)}; }

    void onOk() override { BagModel::exchangeGoldDiamonds(isAll_ ? trade.most : quantity()); }

    bool isAll_ = false;
};

static const vz::RegisterScreen<GoldDiamondExchangeDialog> registration{GOLD_DIAMOND_EXCHANGE_DIALOG};
}
