#pragma once
#include "vz/Screens.h"

/// Sells gold for diamonds.
inline constexpr vz::Screen<> GOLD_POINTING_DIALOG{"GoldPointingDialog"};

/// Sells and uses items that restore energy, vitality, exploring tickets or steps.
struct BuyEnergy
{
    enum Kind { ENERGY = 1, VITALITY, TICKETS, STEPS };
    int eType = ENERGY;
    std::function<void()> closeHandle = {};
    int index = 0; // tab: 1 use, 2 buy; 0: use if there is any, otherwise buy
};
inline constexpr vz::Screen<BuyEnergy> BUY_ENERGY_DIALOG{"BuyEnergyDialog"};

/// The store to show, 0 for the first; and the items to mark in it.
struct StoreViewParam
{
    StoreViewParam(int64_t store = 0, std::vector<int64_t> items = {})
        : storeEntry(store), selectItems(std::move(items))
    {}
    int64_t storeEntry;
    std::vector<int64_t> selectItems;
};
inline constexpr vz::Screen<StoreViewParam> STORE_VIEW{"StoreView"};

enum MallPage : int { MALL_ANY_PAGE, MALL_GOODS, MALL_WEEK_GIFTS, MALL_VIP_GIFTS, MALL_TREASURY };
inline constexpr vz::Screen<int> VIP_STORE_VIEW{"VipStoreView"}; // takes the page

/// Takes the page: 1 VIP privileges, 2 products.
inline constexpr vz::Screen<int> RECHARGE_VIEW{"RechargeView"};
inline constexpr vz::Screen<> FIRST_PAY_VIEW{"FirstPayView"};
