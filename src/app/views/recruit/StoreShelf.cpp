#include "app/views/recruit/StoreShelf.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/events/store.h"
#include "app/views/store/StoreItem.h"

namespace recruit {

void StoreShelf::build()
{
    constexpr float GAP = 8;
    auto columns = static_cast<int>((size.w + GAP) / (store::StoreItem::SIZE.w + GAP));
    goods_ = add<vz::GridView<msg::StoreGoodsData>>(
        {.anchor = {0, 0}},
        vz::GridOptions{.view = size, .cell = store::StoreItem::SIZE, .columns = columns, .gap = {GAP, 10}},
        [](const msg::StoreGoodsData& slot, int) {
            return vz::make<store::StoreItem>(*app.configUtils->getStoreGoodsInfo(slot.goods_entry()), slot);
        });
    listen(app.events, STORE_QUERY_SUCESS, &StoreShelf::showGoods);
    model_.StoreQueryReq(store_);
}

void StoreShelf::showGoods()
{
    auto slots = model_.getStoreGoodsDatas();
    std::erase_if(slots, [](auto& slot) { return !app.configUtils->getStoreGoodsInfo(slot.goods_entry()); });
    goods_->refill(slots);
}

}
