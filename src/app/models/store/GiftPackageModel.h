#pragma once
#include "app/manager/events/store.h"
#include "app/models/ModelBase.h"
#include "app/rules/displayInfo.h"

namespace table {
class GiftPacks;
class GiftPacksActivityRecharge;
}

/// Packs for real money: permanent ones, and some that the operators offer for a time.
class GiftPackageModel : public ModelBase
{
public:
    GiftPackageModel();
    void requireMainData() { send(msg::GiftPacksQueryReq()); }

    struct Pack
    {
        std::string product_id;
        double price = 0;
        int64_t limit = 0; // how often it can be bought
        std::string description;
        Prizes prizes;
        int64_t discount = 100;
        int64_t start = 0, end = 0; // 0: permanent
        int64_t level = 0;          // player level from which on it is offered
    };
    /// Temporary packs first, then the permanent ones.
    std::vector<Pack> packs() const;
    int64_t bought(const std::string& product) const;

private:
    void onGiftPacksQueryRes(const msg::GiftPacksQueryRes& reply);
    void onGiftPacksNotify(const msg::GiftPacksNotify& notice);

    std::vector<const table::GiftPacksActivityRecharge*> temporaryProducts_; // one for each price
    std::vector<Pack> permanent_;
    std::vector<Pack> temporary_;
    std::map<std::string, int64_t> bought_; // by product id
};
