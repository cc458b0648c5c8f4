/*
 * Trades a stack of one item for the target of its recipe. The public constructor looks the recipe
 * up and hands it to the private one, which describes both sides of the trade to the base class.
 * When the player confirms, onOk takes the target back from that trade and sends one of two
 * requests, depending on isCrystal_.
 */
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/manager/constants/words.h"
#include "app/models/RoleModel.h"
#include "app/models/bag/BagModel.h"
#include "app/models/bag/recipes.h"
#include "app/views/bag/TradeDialog.h"
#include "app/views/bag/screens.h"
#include "vz/Text.h"

namespace bag {

/// Composes a gem of smaller ones, or a dragon crystal of its pieces; one at a time.
class ComposeDialog : public TradeDialog
{
public:
    explicit ComposeDialog(const BagItemRef& item) : ComposeDialog(item, recipeFor(item.entry)) {}

private:
    static constexpr int64_t TEXT_CRYSTAL = 996076;

    // The stack is cut to MAX_AT_ONCE before recipe.times works on it, so the limit applies to the
    // items that are used up, not to the results.
    ComposeDialog(const BagItemRef& item, const Recipe& recipe)
        : TradeDialog({
              .title = text(WORD_COMPOSE),
              .button = text(WORD_CONFIRM),
              .from = {{item.entry, recipe.cost}, app.roleModel->getItemNum(item.entry)},
              .to = {{recipe.target, {}, recipe.isCrystal ? TYPE_DRAGON_CRYSTAL : TYPE_ITEM}, ownedOf(recipe)},
              .cost = recipe.cost,
              .most = recipe.times(std::min(item.amount, MAX_AT_ONCE)),
              .hint = recipe.isCrystal ? text(TEXT_CRYSTAL) : "",
          }),
          isCrystal_(recipe.isCrystal)
    {}

    static int64_t ownedOf(const Recipe& recipe)
    {
        if (!recipe.isCrystal)
            return app.roleModel->getItemNum(recipe.target);
        // Each owned crystal is a map entry of its own, so the number owned is found by counting
        // those with the target's entry.
        return std::ranges::count_if(app.roleModel->getDragonCrystals(),
                                     [&](auto& owned) { return owned.second.entry() == recipe.target; });
    }

    void onOk() override
    {
        int64_t target = trade.to.item.entry;
        isCrystal_ ? BagModel::DragonCrystalComposeReq(target, quantity())
                   : BagModel::InventoryComposeReq(target, quantity());
    }

    bool isCrystal_;
};

static const vz::RegisterScreen<ComposeDialog> registration{COMPOSE_DIALOG};
}
