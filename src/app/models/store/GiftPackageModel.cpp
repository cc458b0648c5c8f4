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

/// Shows the prizes of a pack that was just bought. For permanent packs the server sends all counts: it is the one
/// whose count has risen.
void GiftPackageModel::onGiftPacksNotify(const msg::GiftPacksNotify& notice)
{
    auto show = [](const std::vector<Pack>& packs, auto test) {
        auto pack = std::ranges::find_if(packs, test);
        if (pack != packs.end())
            app.events.dispatch(GIFT_PACK_SHOW_PRIZE, pack->prizes);
        return pack != packs.end() ? pack->product_id : "";
    };
    if (notice.activity_times() > 0) {
        auto product = show(timed_, [&](auto& pack) { return pack.price == notice.u_money(); });
        bought_[product] = notice.activity_times();
    } else {
        for (auto& pack : notice.times()) {
            if (pack.times() > bought(pack.id()))
                show(fixed_, [&](auto& own) { return own.product_id == pack.id(); });
            bought_[pack.id()] = pack.times();
        }
    }
    app.events.dispatch(UPDATE_GIFT_PANEL);
}
