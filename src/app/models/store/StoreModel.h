#pragma once
#include "app/manager/events/store.h"
#include "app/models/ModelBase.h"

namespace table {
class StoreGoodsInfo;
}

/// The goods of the store that was requested last, and which of them are useful for the main line-up.
class StoreModel : public ModelBase
{
public:
    StoreModel();

    void StoreQueryReq(int64_t store);
    void StoreRefreshReq(int64_t store);
    /// Whether other goods are being loaded, for example at noon. Until they come, those before are shown.
    bool isLoading() const { return awaits<msg::StoreQueryReq>(); }
    /// Works without a store's screen, too. An open one gets the reply.
    static void StoreBuyGoodsReq(const table::StoreGoodsInfo& goods, int64_t slot,
                                 std::optional<int64_t> quantity = {});

    int64_t store() const { return store_; }
    const std::vector<msg::StoreGoodsData>& getStoreGoodsDatas() const { return slots_; }
    std::vector<msg::StoreGoodsData> getGoodsByTag(int64_t tag) const;
    int64_t getCurRefreshCost() const { return refreshCost_; }
    int64_t getRestPayRefreshTimes() const { return restRefreshes_; }
    /// A value of the player, such as a rank, on which a prize store's goods depend; 0 without one.
    int64_t getRoleArg(int64_t key) const;

    /// Amounts that the main line-up's heroes need for their next upgrades, by item.
    const std::map<int64_t, int64_t>& getStoreNeedItems() const { return needed_; }
    /// Whether a hero of the main line-up needs this star item and the player has none.
    static bool isNeededItem(int64_t item);
    /// Whether these are soul stones of a hero in the main line-up, or of such a hero's partner in a bond.
    static bool isOnlineItem(int64_t item);
    static bool isFetterItem(int64_t item);
    /// Whether the item awakens the weapon of a hero in the main line-up.
    static bool isOnlineWeaponItem(int64_t item);

private:
    static constexpr int64_t DEFAULT_REFRESH_COST = 20;

    template<class Reply>
    void storeGoods(const Reply& reply);
    void onStoreQueryRes(const msg::StoreQueryRes& reply);
    void onStoreRefreshRes(const msg::StoreRefreshRes& reply);
    void onStoreBuyGoodsRes(const msg::StoreBuyGoodsRes& reply);
    void dealStoreNeedItemStatus();

    int64_t store_ = 0;
    std::vector<msg::StoreGoodsData> slots_;
    int64_t refreshCost_ = DEFAULT_REFRESH_COST;
    int64_t restRefreshes_ = 0;
    std::vector<msg::StoreRoleArg> args_;
    std::map<int64_t, int64_t> needed_;
};
