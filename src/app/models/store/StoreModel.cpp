#include "app/models/store/StoreModel.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/constants/items.h"
#include "app/models/RoleModel.h"
#include "app/models/heroes/HeroModel.h"
#include "app/rules/protocol.h"
#include "message/login.pb.h"
#include "table/growth.pb.h"
#include "table/heroes.pb.h"
#include "table/items.pb.h"
#include "table/stores.pb.h"

namespace {

RoleModel::Heroes lineHeroes()
{
    RoleModel::Heroes heroes;
    for (int64_t entry : app.roleModel->getLineInfo())
        if (auto hero = entry ? app.roleModel->getHeroByHeroEntry(entry) : nullptr)
            heroes.push_back(hero);
    return heroes;
}

bool isOfClass(int64_t item, int64_t itemClass)
{
    auto row = app.configUtils->getItemInfoByEntry(item);
    return row && row->class_() == itemClass;
}

const table::HeroInfo* heroOfStone(int64_t item)
{
    return isOfClass(item, ITEM_SOUL_CLASS) ? app.configUtils->getHeroInfoByItem(item) : nullptr;
}

}

StoreModel::StoreModel()
{
    onMessage(&StoreModel::onStoreQueryRes); // whichever screen has asked: it has the store's present goods
    onReply(&StoreModel::onStoreRefreshRes); // only asked for here
    // Purchases are requests of the role model, so `onReply` and `onRefusal` don't hear of them.
    onMessage(&StoreModel::onStoreBuyGoodsRes);
    listen(app.sockets->events, EVENT_DATA_ERROR, [this](const Reply& reply) {
        auto refused = dynamic_cast<const msg::StoreBuyGoodsReq*>(reply.request);
        if (refused && refused->store_entry() == store_ && reply.head.status() == proto::GOODS_CHANGED)
            StoreQueryReq(store_);
    });
    // Sums up what the line-up needs for its next upgrades: now, and whenever that may have changed.
    listen(app.events, HERO_RED_POT_EVENT, &StoreModel::dealStoreNeedItemStatus);
    dealStoreNeedItemStatus();
}

// --- requests

void StoreModel::StoreQueryReq(int64_t store)
{
    store_ = store;
    ask(&msg::StoreQueryReq::set_store_entry, store);
}

void StoreModel::StoreRefreshReq(int64_t store)
{
    store_ = store;
    ask(&msg::StoreRefreshReq::set_store_entry, store);
}

void StoreModel::StoreBuyGoodsReq(const table::StoreGoodsInfo& goods, int64_t slot, std::optional<int64_t> quantity)
{
    msg::StoreBuyGoodsReq request;
    request.set_store_entry(goods.store());
    request.set_goods_idx(slot);
    if (quantity)
        request.set_quantity(*quantity);
    app.sockets->send(SOCKET_GAME, request, app.roleModel->ownerRef()); // there may be no `StoreModel`
}

// --- replies. Other screens have stores of their own, so only those for the store on the screen count.

template<class Reply>
void StoreModel::storeGoods(const Reply& reply)
{
    slots_.assign(reply.result().begin(), reply.result().end());
    refreshCost_ = reply.has_next_refresh_cost() ? reply.next_refresh_cost() : DEFAULT_REFRESH_COST;
    restRefreshes_ = reply.rest_pay_refresh_times();
}

void StoreModel::onStoreQueryRes(const msg::StoreQueryRes& reply)
{
    if (reply.store_entry() != store_)
        return;
    storeGoods(reply);
    args_.assign(reply.args().begin(), reply.args().end());
    app.events.dispatch(STORE_QUERY_SUCESS, store_);
}

void StoreModel::onStoreRefreshRes(const msg::StoreRefreshRes& reply)
{
    if (reply.store_entry() != store_)
        return;
    storeGoods(reply);
    app.events.dispatch(STORE_REFRESH_SUCESS, store_);
}

void StoreModel::onStoreBuyGoodsRes(const msg::StoreBuyGoodsRes& reply)
{
    if (reply.store_entry() != store_)
        return;
    auto slot = std::ranges::find(slots_, reply.goods_idx(), &msg::StoreGoodsData::goods_idx);
    if (slot == slots_.end())
        return;
    int64_t quantity = reply.has_quantity() ? reply.quantity() : 1;
    if (auto goods = app.configUtils->getStoreGoodsInfo(slot->goods_entry()))
        app.events.dispatch(
            PRIZES_GAINED,
            {{.entry = goods->item(), .amount = goods->amount() * quantity, .category = goods->drop_type()}});
    slot->set_sell_cnt(slot->sell_cnt() + quantity);
    app.events.dispatch(STORE_BUY_SUCESS, reply);
}

// --- goods

std::vector<msg::StoreGoodsData> StoreModel::getGoodsByTag(int64_t tag) const
{
    std::vector<msg::StoreGoodsData> found;
    for (auto& slot : slots_) {
        auto goods = app.configUtils->getStoreGoodsInfo(slot.goods_entry());
        if (!tag || (goods && goods->tag() == tag))
            found.push_back(slot);
    }
    return found;
}

int64_t StoreModel::getRoleArg(int64_t key) const
{
    auto found = std::ranges::find(args_, key, &msg::StoreRoleArg::key);
    return found == args_.end() ? 0 : found->arg();
}

// --- needs of the line-up. Its heroes are called "online", their partners in bonds "fetter"

/// Sums up what these heroes need for their next upgrades.
void StoreModel::dealStoreNeedItemStatus()
{
    needed_.clear();
    for (auto hero : lineHeroes())
        for (auto& needs : {hero->getEquipUpQualityNeed(), hero->getHeroUpStarNeed()})
            for (auto [item, amount] : needs)
                needed_[item] += amount;
    app.events.dispatch(STORE_NEED_ITEM_CHANGE);
}

bool StoreModel::isNeededItem(int64_t item)
{
    return std::ranges::any_of(lineHeroes(), [item](auto hero) { return hero->isNeededItem(item).value_or(false); });
}

bool StoreModel::isOnlineItem(int64_t item)
{
    auto hero = heroOfStone(item);
    return hero && app.roleModel->isLineHero(hero->entry());
}

bool StoreModel::isFetterItem(int64_t item)
{
    auto hero = heroOfStone(item);
    return hero && app.roleModel->isFetterHero(hero->entry());
}

bool StoreModel::isOnlineWeaponItem(int64_t item)
{
    if (!isOfClass(item, ITEM_AWAKEN_CLASS))
        return false;
    // An awakening needs two items: the first is the same for all weapons, the second belongs to one of them.
    auto awakening = app.configUtils->getWeaponAwakenConfigByItem2(item);
    auto hero = awakening ? app.configUtils->getHeroInfoByEquip(awakening->entry()) : nullptr;
    return hero && app.roleModel->isLineHero(hero->entry());
}
