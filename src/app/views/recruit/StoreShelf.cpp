#include "app/views/recruit/StoreShelf.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/events/store.h"
#include "app/views/store/StoreItem.h"

namespace recruit {

void StoreShelf::build()
{
    constexpr float GAP = 8;
    constexpr auto CARD = store::StoreItem::SIZE;
    auto across = std::floor(size.w / CARD.w);
    vz::GridOptions options{.view = size, .cell = CARD};
    options.gap = {std::min(GAP, (size.w - across * CARD.w) / std::max(across - 1, 1.f)), GAP};
    if (size.h < 2 * CARD.h + GAP) { // a single row that scrolls sideways
        options.way = vz::ScrollView::Way::Sideways;
        options.margin.top = (size.h - CARD.h) / 2;
    } else {
        options.columns = static_cast<int>(across);
    }
    goods_ =
        add<vz::GridView<msg::StoreGoodsData>>({.anchor = {0, 0}}, options, [](const msg::StoreGoodsData& slot, int) {
            return vz::make<store::StoreItem>(*app.configUtils->getStoreGoodsInfo(slot.goods_entry()), slot);
        });
    listen(app.events, STORE_QUERY_SUCESS, &StoreShelf::showGoods);
    for (int64_t store : stores_)
        models_.emplace_back().StoreQueryReq(store);
}

void StoreShelf::showGoods()
{
    std::vector<msg::StoreGoodsData> slots;
    for (auto& model : models_)
        std::ranges::copy_if(model.getStoreGoodsDatas(), std::back_inserter(slots), [](auto& slot) {
            return app.configUtils->getStoreGoodsInfo(slot.goods_entry()) != nullptr;
        });
    goods_->refill(slots);
}

}
