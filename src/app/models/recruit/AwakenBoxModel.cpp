#include "app/models/recruit/AwakenBoxModel.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/stores.h"
#include "message/login.pb.h"
#include "table/recruit.pb.h"
#include "table/stores.pb.h"
#include "vz/Clock.h"

constexpr int64_t BOX = 4000; // its row in the table of pools

AwakenBoxModel::AwakenBoxModel()
{
    onReply(&AwakenBoxModel::dealAwakenBoxReq); // gets the box's state, the reply to a query, in spite of its name
    onReply(&AwakenBoxModel::dealAwakenBoxRes); // gets the result of a draw
    // If the server refuses a draw, the shown price may be out of date: loads the state again.
    onRefusal<msg::AwakenBoxRes>(&AwakenBoxModel::queryAwakenBoxReq);
}

void AwakenBoxModel::queryAwakenBoxReq()
{
    send(msg::QueryAwakenBoxReq());
}

void AwakenBoxModel::awakenBoxReq(bool ten)
{
    msg::AwakenBoxReq request;
    request.set_ten(ten);
    request.set_free(!ten && isFree());
    send(request);
}

template<class Reply>
void AwakenBoxModel::setState(const Reply& reply)
{
    info_ = {reply.free_cd_time(), reply.rest_num_1(), reply.rest_num_2(), reply.rest_times(), reply.pay_times()};
    isLoaded_ = true;
}

/// The reply to `queryAwakenBoxReq`, in spite of the name.
void AwakenBoxModel::dealAwakenBoxReq(const msg::QueryAwakenBoxRes& reply)
{
    setState(reply);
    events.dispatch(QUERY_AWAKEN_RES);
}

/// The reply to a draw.
void AwakenBoxModel::dealAwakenBoxRes(const msg::AwakenBoxRes& reply)
{
    setState(reply);
    events.dispatch(AWAKEN_BOX_RES, prizesOf(reply));
}

bool AwakenBoxModel::isFree() const
{
    return isLoaded_ && info_.free_cd_time <= vz::Clock::get().serverTime();
}

int64_t AwakenBoxModel::getCost(bool ten) const
{
    auto tiers = app.configUtils->getVariable("AWAKEN_BOX_COST").pairs();
    return tiers.empty() ? 0 : priceOfMore(tiers, info_.pay_times, ten ? 10 : 1);
}

int64_t AwakenBoxModel::getCostType() const
{
    auto row = app.configUtils->getGachaInfoConfigByEntry(BOX);
    return row ? row->cost_type() : int64_t{ITEM_DIAMOND_ENTRY};
}

int64_t AwakenBoxModel::getTicketItem() const
{
    auto row = app.configUtils->getGachaInfoConfigByEntry(BOX);
    return row && row->rep_type() ? row->rep_type() : int64_t{ITEM_TAVERN_AWAKE_PIECE};
}

std::vector<const table::StoreGoodsInfo*> AwakenBoxModel::getStoreInfo() const
{
    std::vector<const table::StoreGoodsInfo*> goods;
    for (auto& row : app.configUtils->getStoreInfoByStoreType(STORE_AWAKEN_ENTRY))
        goods.push_back(&row);
    return goods;
}
