#pragma once
#include "app/rules/displayInfo.h"
#include "message/common.pb.h"
#include "message/store.pb.h"
#include "vz/Events.h"
#include <vector>

// Replies to purchases for diamonds.
inline constexpr vz::Event<msg::QueryBuyGoldRes> QUERY_BUY_GOLD_RES{"QUERY_BUY_GOLD_RES"};
inline constexpr vz::Event<msg::BuyGoldRes> BUY_GOLD_RES{"BUY_GOLD_RES"};
inline constexpr vz::Event<msg::GetBuyGoldBoxRes> GET_BUY_GOLD_BOX_RES{"GET_BUY_GOLD_BOX_RES"};
inline constexpr vz::Event<> BUY_ENERGY_RES{"BUY_ENERGY_RES"};
inline constexpr vz::Event<> BUY_POWER_RES{"BUY_POWER_RES"};
inline constexpr vz::Event<> USE_RES{"USE_RES"};

/// Gold was bought on a page of an activity hub: the result, and the point from which the coins fly.
struct PointedGold
{
    float x = 0, y = 0; // the middle of the button, on the screen
    int num = 0;        // 1 or 10
    msg::BuyGoldRes goldData;
};
inline constexpr vz::Event<PointedGold> POINT_GOLD_SUCESS{"POINT_GOLD_SUCESS"};

/// The player's payments. Comes after every payment, too.
inline constexpr vz::Event<msg::QueryRechargeInfoRes> RECHRGE_CHANGED_RES{"RECHRGE_CHANGED_RES"};
/// What a development server still gives today.
inline constexpr vz::Event<int64_t> RECHRGE_DEV_INFO_RES{"RECHRGE_DEV_INFO_RES"};
struct VipGiftBought
{
    int64_t vip = 0;
    Prizes rewards;
};
inline constexpr vz::Event<VipGiftBought> UPDATE_UI_AFTER_BUY_VIP_GIFT{"UPDATE_UI_AFTER_BUY_VIP_GIFT"};

// Events of the open store. They carry its entry.
inline constexpr vz::Event<int64_t> STORE_QUERY_SUCESS{"STORE_QUERY_SUCESS"};
inline constexpr vz::Event<int64_t> STORE_REFRESH_SUCESS{"STORE_REFRESH_SUCESS"};
inline constexpr vz::Event<msg::StoreBuyGoodsRes> STORE_BUY_SUCESS{"STORE_BUY_SUCESS"};
inline constexpr vz::Event<> STORE_NEED_ITEM_CHANGE{"STORE_NEED_ITEM_CHANGE"};
/// The player has marked an item to look for in the stores, or unmarked it.
struct StoreHighlight
{
    int64_t entry = 0;
    bool status = false;
};
inline constexpr vz::Event<StoreHighlight> STORE_HIGHLIGHT_ITEM{"STORE_HIGHLIGHT_ITEM"};

// The VIP mall.
inline constexpr vz::Event<> MALL_QUERY_RES{"MALL_QUERY_RES"};
inline constexpr vz::Event<> VIP_GIFT_DATA_CHANGE{"VIP_GIFT_DATA_CHANGE"};
inline constexpr vz::Event<> DRAGON_STORE_QUERY_RES{"DRAGON_STORE_QUERY_RES"};
/// The contents of a gift, or of a purchase in the dragon's treasury.
inline constexpr vz::Event<Prizes> SHOW_BUY_VIP_GIFT_REWARDS{"SHOW_BUY_VIP_GIFT_REWARDS"};

// Month cards and gift packs.
inline constexpr vz::Event<> QUERY_MONTHCARDINFO_SUCESS{"QUERY_MONTHCARDINFO_SUCESS"};
inline constexpr vz::Event<Prizes> GET_REWARD_RES{"GET_REWARD_RES"};
inline constexpr vz::Event<> UPDATE_GIFT_PANEL{"UPDATE_GIFT_PANEL"};
/// The contents of a gift pack that was just bought.
inline constexpr vz::Event<Prizes> GIFT_PACK_SHOW_PRIZE{"GIFT_PACK_SHOW_PRIZE"};
