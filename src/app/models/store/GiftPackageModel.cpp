#include "app/models/store/GiftPackageModel.h"
#include "app/config/texts.h"
#include "app/models/RoleBase.h"
#include "app/models/store/RechargeModel.h"
#include "table/stores.pb.h"

GiftPackageModel::GiftPackageModel() : prices_(rowsOfChannel<table::GiftPacksActivityRecharge>())
{
    for (auto pack : rowsOfChannel<table::GiftPacks>())
        fixed_.push_back({.product_id = pack->product_id(),
                          .price = pack->price(),
                          .times = pack->times(),
                          .description = text(pack->description()),
                          .prizes = app.role().getItemsByDropId(pack->drop_id())});
    onReply(&GiftPackageModel::onGiftPacksQueryRes);
    onMessage(&GiftPackageModel::onGiftPacksNotify);
}

std::vector<GiftPackageModel::Pack> GiftPackageModel::packs() const
{
    auto all = timed_;
    all.insert(all.end(), fixed_.begin(), fixed_.end());
    return all;
}

int64_t GiftPackageModel::bought(const std::string& product) const
{
    auto found = bought_.find(product);
    return found == bought_.end() ? 0 : found->second;
}

void GiftPackageModel::onGiftPacksQueryRes(const msg::GiftPacksQueryRes& reply)
{
    timed_.clear();
    for (auto& offer : reply.activity_info()) {
        auto price = std::ranges::find(prices_, offer.price(), [](auto row) { return row->price(); });
        if (price == prices_.end())
            continue; // the player's channel has no product at this price
        bought_[(*price)->product_id()] = offer.times();
        timed_.push_back({.product_id = (*price)->product_id(),
                          .price = offer.price(),
                          .times = offer.max_times(),
                          .description = offer.des(),
                          .prizes = prizesOf(offer),
                          .discount = offer.has_discount() ? offer.discount() : 100,
                          .start = offer.switch_().start_time(),
                          .end = offer.switch_().end_time(),
                          .level = offer.level()});
    }
    for (auto& pack : reply.times())
        bought_[pack.id()] = pack.times();
    app.events.dispatch(UPDATE_GIFT_PANEL);
}

/// The player has bought a pack: shows its prizes. If it is a temporary pack, the server names its price. If it is a
/// permanent one, the server only sends how often each has been bought, so the pack is found by its higher number.
void GiftPackageModel::onGiftPacksNotify(const msg::GiftPacksNotify& notice)
{
    if (notice.activity_times() > 0) {
        auto pack = std::ranges::find(timed_, notice.u_money(), &Pack::price);
        if (pack != timed_.end()) {
            app.events.dispatch(GIFT_PACK_SHOW_PRIZE, pack->prizes);
            bought_[pack->product_id] = notice.activity_times();
        }
    } else {
        for (auto& count : notice.times()) {
            auto pack = std::ranges::find(fixed_, count.id(), &Pack::product_id);
            if (count.times() > bought(count.id()) && pack != fixed_.end())
                app.events.dispatch(GIFT_PACK_SHOW_PRIZE, pack->prizes);
            bought_[count.id()] = count.times();
        }
    }
    app.events.dispatch(UPDATE_GIFT_PANEL);
}
