#pragma once
#include "app/manager/events/store.h"
#include "app/models/ModelBase.h"

namespace table {
class StoreGoodsInfo;
}

/// What lies in the store that was asked for last, and which of it the main line-up can use.
class StoreModel : public ModelBase
{
public:
    StoreModel();

    void StoreQueryReq(int64_t store);
    /// Nothing happens while the answer to the last one is awaited: the next may cost something.
    void StoreRefreshReq(int64_t store);
    /// Without a model too: the reply finds the screen's own.
    static void StoreBuyGoodsReq(const table::StoreGoodsInfo& goods, int64_t slot,
                                 std::optional<int64_t> quantity = {});

    int64_t store() const { return store_; }
    const std::vector<msg::StoreGoodsData>& getStoreGoodsDatas() const { return slots_; }
    std::vector<msg::StoreGoodsData> getGoodsByTag(int64_t tag) const;
    int64_t getCurRefreshCost() const { return refreshCost_; }
    int64_t getRestPayRefreshTimes() const { return restRefreshes_; }
    /// A value of the player that a reward store shows, 0 without one.
    int64_t getRoleArg(int64_t key) const;

    /// What the heroes of the main line-up need for their next steps, by item.
    const std::map<int64_t, int64_t>& getStoreNeedItems() const { return needed_; }
    /// A star item that one of them needs and the player hasn't got.
    static bool isNeededItem(int64_t item);
    /// Soul stones of heroes in the main line-up, and of their bond partners.
    static bool isOnlineItem(int64_t item);
    static bool isFetterItem(int64_t item);
    /// Awakens the weapon of a hero in the main line-up.
    static bool isOnlineWeaponItem(int64_t item);

private:
    static constexpr int64_t USUAL_COST = 20;

    template<class Reply>
    void keep(const Reply& reply);
    void showStore(const msg::StoreQueryRes& reply);
    void showRefreshed(const msg::StoreRefreshRes& reply);
    void countSold(const msg::StoreBuyGoodsRes& reply);
    void dealStoreNeedItemStatus();

    int64_t store_ = 0;
    std::vector<msg::StoreGoodsData> slots_;
    int64_t refreshCost_ = USUAL_COST;
    int64_t restRefreshes_ = 0;
    std::vector<msg::StoreRoleArg> args_;
    std::map<int64_t, int64_t> needed_;
};
