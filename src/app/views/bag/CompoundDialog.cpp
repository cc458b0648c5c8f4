/*
 * Lets the player choose how many of a recipe's target to make, and keeps the shown cost and gain
 * in step with that number. The quantity counts results, and the items used up are derived from it
 * through recipe_. onOk sends nothing itself: it opens a second dialog, whose confirmation sends
 * the request.
 */
#include "app/config/texts.h"
#include "app/manager/constants/words.h"
#include "app/models/bag/BagModel.h"
#include "app/models/bag/recipes.h"
#include "app/views/bag/SellOrUseConfirmDialog.h"
#include "app/views/bag/screens.h"
#include "app/views/common/BuyDialog.h"

namespace bag {

/// Composes items of several others of one kind, after a confirmation.
class CompoundDialog : public QuantityDialog
{
public:
    explicit CompoundDialog(const BagItemRef& item) : CompoundDialog(item, recipeFor(item.entry)) {}

    void build() override
    {
        QuantityDialog::build();
        // If the stack doesn't suffice for a single composition, most_ is 0 and the dialog can be
        // looked at but not confirmed.
        okBtn->setEnabled(most_ > 0);
    }

private:
    static constexpr int64_t TEXT_COMPOSE = 2228;

    // owned_ has the same upper bound as the limit, so a larger stack is shown as MAX_AT_ONCE. For
    // a cost of 3, a quantity of 4 and an owned_ of 20, shownCounts gives 12 and 20.
    CompoundDialog(const BagItemRef& item, const Recipe& recipe)
        : QuantityDialog({item.entry}, {{recipe.target, 1}}, recipe.times(std::min(item.amount, MAX_AT_ONCE)),
                         {WORD_COMPOSE, WORD_CONFIRM, WORD_QUANTITY, WORD_GAINS}),
          recipe_(recipe), owned_(std::min(item.amount, MAX_AT_ONCE))
    {}

    /// Shows how many of the items are used up, and how many there are.
    std::pair<int64_t, int64_t> shownCounts() const override { return {quantity() * recipe_.cost, owned_}; }

    void changed() override
    {
        auto target = displayInfo(recipe_.target);
        amounts.front()->setText(fmt::format("{} ×{}", target.name, quantity()));
        amounts.front()->setColor(style::qualityInk(static_cast<int>(target.quality)));
    }

    void onOk() override
    {
        // Both numbers are copied into okFun, so it needs nothing of this dialog when it runs
        // later.
        int64_t target = recipe_.target, amount = quantity();
        vz::make<SellOrUseConfirmDialog>(
            SellOrUseConfirmDialog::Options{
                .title = TEXT_COMPOSE,
                .confirmTxt = text(TEXT_COMPOSE), // the same word again, above the item
                .item = {{target, amount, TYPE_ITEM}},
                .okFun = [target, amount] { BagModel::InventoryComposeReq(target, amount); },
            })
            ->open();
    }

    Recipe recipe_;
    int64_t owned_;
};

static const vz::RegisterScreen<CompoundDialog> registration{COMPOUND_DIALOG};
}
