#include "app/models/store/GiftPackageModel.h"
#include "app/config/texts.h"
#include "app/models/RoleBase.h"
#include "app/models/store/RechargeModel.h"
#include "table/stores.pb.h"

/// Permanent packs stand in a table. Temporary ones come from the server; for these a table only has the products to
/// pay for, one for each price. Both tables have rows for each channel through which the game is sold.
GiftPackageModel::GiftPackageModel() : temporaryProducts_(rowsOfChannel<table::GiftPacksActivityRecharge>())
{
    for (auto pack : rowsOfChannel<table::GiftPacks>())
        permanent_.push_back({.product_id = pack->product_id(),
                              .price = pack->price(),
                              .limit = pack->times(),
                              .description = text(pack->description()),
                              .prizes = app.role().getItemsByDropId(pack->drop_id())});
    onReply(&GiftPackageModel::onGiftPacksQueryRes);
    onMessage(&GiftPackageModel::onGiftPacksNotify);
}

std::vector<GiftPackageModel::Pack> GiftPackageModel::packs() const
{
    auto all = temporary_;
    all.insert(all.end(), permanent_.begin(), permanent_.end());
    return all;
}

int64_t GiftPackageModel::bought(const std::string& product) const
{
    auto found = bought_.find(product);
    return found == bought_.end() ? 0 : found->second;
}

void GiftPackageModel::onGiftPacksQueryRes(const msg::GiftPacksQueryRes& reply)
{
    temporary_.clear();
    for (auto& offer : reply.activity_info()) {
        auto product = std::ranges::find(temporaryProducts_, offer.price(), [](auto row) { return row->price(); });
        if (product == temporaryProducts_.end())
            continue; // the player's channel has no product at this price
        bought_[(*product)->product_id()] = offer.times();
        temporary_.push_back({.product_id = (*product)->product_id(),
                              .price = offer.price(),
                              .limit = offer.max_times(),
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
        auto pack = std::ranges::find(temporary_, notice.u_money(), &Pack::price);
        if (pack != temporary_.end()) {
            app.events.dispatch(GIFT_PACK_SHOW_PRIZE, pack->prizes);
            bought_[pack->product_id] = notice.activity_times();
        }
    } else {
        for (auto& count : notice.times()) {
            auto pack = std::ranges::find(permanent_, count.id(), &Pack::product_id);
            if (count.times() > bought(count.id()) && pack != permanent_.end())
                app.events.dispatch(GIFT_PACK_SHOW_PRIZE, pack->prizes);
            bought_[count.id()] = count.times();
        }
    }
    app.events.dispatch(UPDATE_GIFT_PANEL);
}
