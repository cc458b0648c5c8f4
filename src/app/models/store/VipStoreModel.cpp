/*
 * Keeps the player's mall purchases, the VIP gifts already bought and the goods of the dragon's
 * treasury, and tells the screens of each change through events. A query's reply replaces its part
 * of this state, while a purchase's reply changes it in place, without another query. The handlers
 * of mall and gift purchases read what was bought from the request, and the treasury's handler
 * reads it from the reply. Limits and gifts come from config rows with one cell for each VIP
 * level.
 */
#include "app/models/store/VipStoreModel.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/constants/stores.h"
#include "app/models/RoleBase.h"
#include "app/rules/prize.h"
#include "table/player.pb.h"
#include "table/stores.pb.h"

namespace {

// Returns the cell of a config row for a VIP level, or empty text if the row is missing or the
// level is outside it. The range is checked on 64 bits before the cast, so a huge level can't wrap
// into a valid index. The view doesn't own its text.
std::string_view privilege(int entry, int64_t vip)
{
    auto row = app.configUtils->getVipInfo(entry);
    return row && vip >= 0 && vip < row->vip_size() ? std::string_view(row->vip(static_cast<int>(vip))) : "";
}

}

VipStoreModel::VipStoreModel()
{
    onReply(&VipStoreModel::onMallQueryRes);
    onReply(&VipStoreModel::onMallBuyGoodsRes);
    onReply(&VipStoreModel::onVipWeekGiftQueryRes);
    onReply(&VipStoreModel::onBuyVipWeekGiftRes);
    onReply(&VipStoreModel::onBuyVipGiftRes);
    // `onMessage` also hears the replies to other models, which can buy in the dragon's treasury too.
    onMessage(&VipStoreModel::onStoreQueryRes);
    onMessage(&VipStoreModel::onStoreBuyGoodsRes);
    // These gifts are also sold on the screen of VIP privileges.
    listen(app.events, UPDATE_UI_AFTER_BUY_VIP_GIFT, [this](const VipGiftBought& gift) {
        mark(*gifts_.mutable_buy_vip_status(), gift.vip);
        app.events.dispatch(VIP_GIFT_DATA_CHANGE);
    });
}

void VipStoreModel::query()
{
    MallQueryReq();
    VipWeekGiftQueryReq();
    DragonStoreReq();
}

// --- goods

void VipStoreModel::MallBuyGoodsReq(int64_t goods, int64_t count)
{
    msg::MallBuyGoodsReq request;
    request.set_goods_entry(goods);
    request.set_goods_buy_count(count);
    send(request);
}

void VipStoreModel::onMallQueryRes(const msg::MallQueryRes& reply)
{
    // The reply is taken as the full state: goods that it leaves out count as not bought.
    bought_.clear();
    for (auto& goods : reply.goods_list())
        bought_[goods.goods_entry()] = goods.goods_buy_count();
    app.events.dispatch(MALL_QUERY_RES);
}

void VipStoreModel::onMallBuyGoodsRes(const msg::MallBuyGoodsRes&, const msg::MallBuyGoodsReq& request)
{
    int64_t goods = request.goods_entry(), count = request.goods_buy_count();
    // Without a config row no prize is announced, but the purchase below still counts towards the
    // limit.
    if (auto row = app.configUtils->getMallGoodsInfoConfigByEntry(goods))
        app.events.dispatch(
            PRIZES_GAINED,
            {{.entry = row->item_id(), .amount = row->item_amount() * count, .category = row->category()}});
    bought_[goods] += count;
    app.events.dispatch(MALL_QUERY_RES);
}

int64_t VipStoreModel::bought(int64_t goods) const
{
    auto found = bought_.find(goods);
    return found == bought_.end() ? 0 : found->second;
}

int64_t VipStoreModel::getMallBuyMaxByEntry(int64_t goods)
{
    // A row holds a goods entry and its limit, so COUNT is 2, the fewest cells that a row needs to
    // be read. With the rows (101, 5) and (102, 10), goods 102 give 10.
    enum Column { GOODS, LIMIT, COUNT };
    for (auto& row : Setting(privilege(VIP_MALL_LIMIT_ENTRY, app.role().getVip())).pairs())
        if (row.size() >= COUNT && row[GOODS] == static_cast<double>(goods))
            return static_cast<int64_t>(row[LIMIT]);
    return 0;
}

// --- gifts

VipGift VipStoreModel::weekGift(int64_t vip)
{
    return vipGiftAt(VIP_WEEK_GIFT_ENTRY, vip);
}

VipGift VipStoreModel::vipGift(int64_t vip)
{
    return vipGiftAt(VIP_ONLY_ONE_GIFT_ENTRY, vip);
}

int64_t VipStoreModel::levels()
{
    // Levels start at 0, so the last valid one is one less than this count.
    auto row = app.configUtils->getVipInfo(VIP_ONLY_ONE_GIFT_ENTRY);
    return row ? row->vip_size() : 0;
}

void VipStoreModel::mark(Marks& marks, int64_t vip)
{
    // Replies may list fewer levels than exist. Marking level 5 in a list of 3 grows it to 6:
    // levels 3 and 4 become false and 5 true. The level must not be negative.
    if (marks.size() <= vip)
        marks.Resize(static_cast<int>(vip) + 1, false);
    marks[static_cast<int>(vip)] = true;
}

void VipStoreModel::onVipWeekGiftQueryRes(const msg::VipWeekGiftQueryRes& reply)
{
    gifts_ = reply;
    app.events.dispatch(VIP_GIFT_DATA_CHANGE);
}

void VipStoreModel::onBuyVipWeekGiftRes(const msg::BuyVipWeekGiftRes&, const msg::BuyVipWeekGiftReq& request)
{
    // The mark comes before the event, so that listeners already see the gift as bought.
    mark(*gifts_.mutable_buy_vip_week_status(), request.vip());
    app.events.dispatch(VIP_GIFT_DATA_CHANGE);
    auto prizes = app.role().getItemsByDropId(weekGift(request.vip()).drop);
    // Without this check, `resize` would turn an empty list into one blank prize.
    if (prizes.size() > 1)
        prizes.resize(1); // by the rules of this gift only the first is shown; all were listed beside the price
    app.events.dispatch(SHOW_BUY_VIP_GIFT_REWARDS, prizes);
}

void VipStoreModel::onBuyVipGiftRes(const msg::BuyVipGiftRes&, const msg::BuyVipGiftReq& request)
{
    mark(*gifts_.mutable_buy_vip_status(), request.vip());
    app.events.dispatch(VIP_GIFT_DATA_CHANGE);
    app.events.dispatch(SHOW_BUY_VIP_GIFT_REWARDS, app.role().getItemsByDropId(vipGift(request.vip()).drop));
}

// --- the dragon's treasury

void VipStoreModel::DragonStoreReq()
{
    ask(&msg::StoreQueryReq::set_store_entry, STORE_DRAGON_ENTRY);
}

void VipStoreModel::onStoreQueryRes(const msg::StoreQueryRes& reply)
{
    // Other stores' replies arrive here as well and must not replace the treasury.
    if (reply.store_entry() != STORE_DRAGON_ENTRY)
        return;
    treasury_.assign(reply.result().begin(), reply.result().end());
    app.events.dispatch(DRAGON_STORE_QUERY_RES);
}

void VipStoreModel::onStoreBuyGoodsRes(const msg::StoreBuyGoodsRes& reply)
{
    auto slot = std::ranges::find(treasury_, reply.goods_idx(), &msg::StoreGoodsData::goods_idx);
    // The index alone isn't enough, because another store's goods can have the same one.
    if (reply.store_entry() != STORE_DRAGON_ENTRY || slot == treasury_.end())
        return;
    // A reply without a quantity stands for one purchase. With 2 sold before and a quantity of 3,
    // the slot then has 5.
    int64_t quantity = reply.has_quantity() ? reply.quantity() : 1;
    slot->set_sell_cnt(slot->sell_cnt() + quantity);
    app.events.dispatch(STORE_BUY_SUCESS, reply);
    auto goods = app.configUtils->getStoreGoodsInfo(slot->goods_entry());
    if (!goods)
        return;
    app.events.dispatch(SHOW_BUY_VIP_GIFT_REWARDS,
                        {makePrize(goods->item(), goods->amount() * quantity, goods->drop_type())});
}
