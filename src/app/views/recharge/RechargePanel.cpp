/*
 * Shows the purchasable products as a grid of cards and marks the one that suits the player's next
 * VIP level. updateUI() takes the list of earlier purchases, stores it by product id and refills
 * the grid, which calls productCell() for the cards. The cards read that stored state and
 * app.rechargeModel, so the model must exist before build().
 */
#include "app/views/recharge/RechargePanel.h"
#include "app/config/texts.h"
#include "app/manager/App.h"
#include "app/models/RoleBase.h"
#include "app/models/store/RechargeModel.h"
#include "app/views/common/cardGrid.h"
#include "app/views/common/roundCorners.h"
#include "table/stores.pb.h"

namespace recharge {

namespace {

constexpr vz::Size CELL{178, 236};
// TEXT_EXTRA follows implicitly as 99000011.
enum Text { TEXT_FIRST = 99000010, TEXT_EXTRA };

}

void RechargePanel::build()
{
    constexpr int COLUMNS = 4;
    auto cards = cardGrid(size, CELL, COLUMNS);
    cards.margin.top = 16; // for the tags
    cards.gap.y = 10;
    // Four columns have five spaces, counting both margins. A width of 892 leaves 892 - 712 = 180,
    // so 36 for each; a narrow panel keeps the grid's own gap.
    if (float even = (size.w - COLUMNS * CELL.w) / (COLUMNS + 1); even > cards.gap.x)
        cards.gap.x = cards.margin.left = even; // spread out on wide screens
    products_ = add<vz::GridView<const table::RechargeInfo*>>(
        {.anchor = {0, 0}}, cards, [this](const table::RechargeInfo* product, int) { return productCell(*product); });
    updateUI({}); // what was bought before isn't known yet
}

void RechargePanel::updateUI(const Purchases& purchases)
{
    // The list replaces the old state completely: a product missing from it counts as never
    // bought. The map must be filled before the refill, because the cards read it.
    bought_.clear();
    for (auto& purchase : purchases)
        bought_[purchase.product_id()] = purchase.times();
    std::vector<const table::RechargeInfo*> shown;
    std::ranges::copy_if(app.rechargeModel->products(), std::back_inserter(shown),
                         [](auto product) { return product->display(); });
    products_->refill(shown);
}

/// The cheapest product that brings the next VIP level; null when none does, or when there is no next level.
const table::RechargeInfo* RechargePanel::productForNextLevel() const
{
    auto& role = app.role();
    auto& model = *app.rechargeModel;
    if (model.isMaxVIP(role.getVip()))
        return nullptr;
    int64_t next = role.getVip() + 1;
    // If the next level needs 300 and the player has 240, 60 are missing: products with 60 and
    // with 300 experience both qualify, and the cheaper one wins. At equal prices the earlier one
    // stays.
    int64_t missing = model.getNextVipExp(next) - role.getVipExp(); // takes the level to be reached
    const table::RechargeInfo* best = nullptr;
    for (auto product : model.products())
        if (product->display() && product->xp() >= missing && (!best || product->price() < best->price()))
            best = product;
    return best;
}

/// Each product has its own picture of diamonds.
static void showHeap(vz::Node& cell, const table::RechargeInfo& product, bool isFirst)
{
    constexpr vz::Size PICTURE{162, 126};
    auto ground = cell.add<vz::Node>({.at = {CELL.w / 2, CELL.h - 8}, .anchor = {.5f, 1}}, PICTURE);
    // The light and the rays are larger than the picture area and would otherwise spill over the
    // card.
    ground->clips = true;
    ground->add<vz::ColorRect>({.anchor = {0, 0}}, PICTURE, vz::Color(0x4a54b4));
    ground->add<vz::Sprite>({.at = {PICTURE.w / 2, 56}}, "ui/light_round_blue")->size = {210, 170};
    auto rays = ground->add<vz::Sprite>({.at = {PICTURE.w / 2, 50}}, "ui/fx_rays");
    rays->size = {300, 300};
    rays->opacity = .3f;
    // There are pictures 1 to 8; an icon number of 0 shows the first, 12 the last.
    auto heap = ground->add<vz::Sprite>({.at = ground->center()},
                                        fmt::format("ui/recharge_heap_{}", std::clamp<int64_t>(product.icon(), 1, 8)));
    heap->scale = {.85f, .85f};
    roundCorners(*ground, isFirst ? ON_GOLD : ON_PARCHMENT);
}

static void addBuyButton(vz::Node& cell, const table::RechargeInfo& product, bool isHighlighted)
{
    // The click handler keeps a reference to the product, not a copy, so the product has to
    // outlive the card.
    auto buy = kit::button(
        cell, {.at = {CELL.w / 2, 31}}, fmt::format("¥{}", product.price()),
        isHighlighted ? kit::ButtonKind::SmallYellow : kit::ButtonKind::Small,
        [&product] { RechargeModel::buyProduct(static_cast<double>(product.price()), product.product_id()); },
        CELL.w - 24);
    buy->label()->setStyle((isHighlighted ? style::YELLOW_BUTTON : style::BLUE_BUTTON).sized(22));
}

/// A product's card. It is golden before the first purchase, which brings more. The cheapest product that brings the
/// next VIP level is highlighted.
vz::Ptr<vz::Node> RechargePanel::productCell(const table::RechargeInfo& product)
{
    auto cell = vz::make<vz::Node>(CELL);
    float middle = CELL.w / 2;
    // The lookup inserts 0 for an unknown product, which makes it a first purchase; this is also
    // why the method can't be const. Comparing addresses works because the grid and
    // productForNextLevel() take their pointers from the same model.
    bool isFirst = !bought_[product.product_id()], isHighlighted = &product == productForNextLevel();
    if (isHighlighted)
        kit::glow(*cell, CELL);
    kit::row(*cell, {.at = cell->center()}, CELL, isFirst ? kit::Row::Gold : kit::Row::Plain);
    showHeap(*cell, product, isFirst);
    kit::label(*cell, {.at = {middle, 88}}, text(product.name()), style::PAPER.sized(22))->shrinkTo(CELL.w - 20);
    int64_t extra = isFirst ? product.first_rebates() : product.rebates();
    if (extra > 0)
        kit::label(*cell, {.at = {middle, 64}}, text(TEXT_EXTRA, {extra}),
                   style::PAPER.sized(17).colored(style::NOT_ENOUGH));
    // Sticks out 6 to the left and above the card's edge; the grid's top margin in build() leaves
    // room for it.
    if (isFirst)
        kit::tag(*cell, {.at = {-6, CELL.h - 6}, .anchor = {0, .5f}, .z = 3}, text(TEXT_FIRST));
    addBuyButton(*cell, product, isHighlighted);
    return cell;
}

}
