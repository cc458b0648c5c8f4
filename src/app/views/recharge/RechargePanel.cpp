#include "app/views/recharge/RechargePanel.h"
#include "app/config/texts.h"
#include "app/models/store/RechargeModel.h"
#include "app/views/common/cardsIn.h"
#include "table/stores.pb.h"

namespace recharge {

namespace {

constexpr vz::Size CELL{178, 232};
enum Text { TEXT_FIRST = 99000010, TEXT_EXTRA };

}

void RechargePanel::build()
{
    products_ = add<vz::GridView<const table::RechargeInfo*>>(
        {.anchor = {0, 0}}, cardsIn(size, CELL, 4),
        [this](const table::RechargeInfo* product, int) { return productCell(*product); });
    updateUI({});
}

void RechargePanel::updateUI(const Purchases& purchases)
{
    bought_.clear();
    for (auto& purchase : purchases)
        bought_[purchase.product_id()] = purchase.times();
    std::vector<const table::RechargeInfo*> shown;
    std::ranges::copy_if(app.rechargeModel->products(), std::back_inserter(shown),
                         [](auto product) { return product->display(); });
    products_->refill(shown);
}

vz::Ptr<vz::Node> RechargePanel::productCell(const table::RechargeInfo& product)
{
    auto cell = vz::make<vz::Node>(CELL);
    float middle = CELL.w / 2;
    bool isFirst = !bought_[product.product_id()];
    kit::row(*cell, {.at = cell->center()}, CELL, isFirst ? kit::Row::Mine : kit::Row::Plain);
    kit::label(*cell, {.at = {middle, CELL.h - 28}}, text(product.name()), style::PAPER.sized(21))
        ->shrinkTo(CELL.w - 20);
    // The more, the higher the heap.
    auto heap = cell->add<vz::Node>({.at = {middle, 134}, .anchor = {.5f, .5f}}, vz::Size{120, 90});
    int64_t gems = std::clamp<int64_t>(product.icon(), 1, 8);
    for (int64_t i = 0; i < gems; i++) {
        float row = i < 4 ? 0 : i < 7 ? 1 : 2, inRow = static_cast<float>(i < 4 ? i : i < 7 ? i - 4 : 0);
        float width = std::min<float>(static_cast<float>(gems), 4 - row) - 1;
        heap->add<vz::Sprite>(
                {.at = heap->center() + vz::Vec2{(inRow - width / 2) * 26, row * 20 - (gems > 4 ? 14 : 0)},
                 .z = static_cast<int>(-row)},
                "ui/res_diamond")
            ->size = {gems > 1 ? 58.f : 76.f, gems > 1 ? 58.f : 76.f};
    }
    int64_t extra = isFirst ? product.first_rebates() : product.rebates();
    if (extra > 0)
        kit::label(*cell, {.at = {middle, 72}}, text(TEXT_EXTRA, {extra}), style::PAPER.sized(17).colored(style::COST));
    if (isFirst)
        kit::tag(*cell, {.at = {-2, 167}, .anchor = {0, .5f}, .z = 3}, text(TEXT_FIRST));
    auto buy = kit::button(
        *cell, {.at = {middle, 34}}, fmt::format("¥{}", product.price()), kit::ButtonKind::Small,
        [&product] { RechargeModel::buyProduct(static_cast<double>(product.price()), product.product_id()); },
        CELL.w - 28);
    buy->label()->setStyle(style::BLUE_BUTTON.sized(22));
    return cell;
}

}
