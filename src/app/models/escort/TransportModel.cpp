#include "app/models/escort/TransportModel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/constants/activities.h"
#include "app/manager/constants/fights.h"
#include "app/manager/events/fight.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/rules/bonusHours.h"
#include "app/rules/escort.h"
#include "message/login.pb.h"
#include "table/contests.pb.h"
#include "table/stages.pb.h"
#include "vz/Clock.h"
#include "vz/Json.h"

static constexpr int64_t TEXT_THERE = 2162;
static constexpr int64_t LOWEST_QUALITY = 1; // of the goods, with which each transport begins

TransportModel::TransportModel()
{
    onReply(&TransportModel::onTransportEnterRes);
    onReply(&TransportModel::onTransportRefreshGoodsRes);
    onReply(&TransportModel::onTransportBeginRes);
    onReply(&TransportModel::onTransportRefreshBestGoodsRes);
    onReply(&TransportModel::onTransportOnekeyRes);
    onReply(&TransportModel::onTransportDirectRes);
    onReply(&TransportModel::onTransportRefreshEnemyRes);
    onReply(&TransportModel::onTransportQueryGoodsRes);
    onReply(&TransportModel::onTransportArrivedRes);
    onReply(&TransportModel::onTransportRobRes);
    onReply(&TransportModel::onTransportBuyRobTimesRes);
    onMessage(&TransportModel::onTransportLevelNotify);
    // The model needs nothing of these two replies: it passes them on to the screen.
    forwardAs(TRANSPORT_QUERY_CONVOY_RES, events);
    forwardAs(TRANSPORT_LOG_RES, events);
    onMessage<msg::LoginRes>([this](auto&) { query(); });         // after a lost connection
    onMessage<msg::MyselfZeroNotify>([this](auto&) { query(); }); // another day
    query();
}

int64_t TransportModel::drawPrice() const
{
    // Goes below 0 when the player pays for more than the free draws: -2 means two paid ones.
    int64_t drawsLeft = state_.refresh_times_gold();
    return priceOfDraw(app.configUtils->getVariable("TRANSPORT_QUALITY_REFRESH_COST").pairs(), drawsLeft);
}

int64_t TransportModel::prizeFactor()
{
    auto activityFactor = static_cast<int64_t>(app.role().getActivityDropValueByType(ACTIVITY_TRANSPORT));
    return activityFactor * (isBonusNow(ESCORT_BONUS_HOURS, vz::Clock::get().serverTime()) ? 2 : 1);
}

void TransportModel::finishTransport()
{
    state_.clear_arrive_time();
    state_.set_gold_goods_quality(LOWEST_QUALITY);
    events.dispatch(TRANSPORT_ARRIVE_TIME_CHANGE);
    events.dispatch(TRANSPORT_STATE_CHANGE);
}

// --- requests

static int64_t entryOf(int64_t quality)
{
    auto goods = app.configUtils->getTransportConfigByQuality(quality);
    return goods ? goods->entry() : 0;
}

void TransportModel::TransportBeginReq()
{
    ask(&msg::TransportBeginReq::set_goods_entry, entryOf(state_.gold_goods_quality()));
}

void TransportModel::TransportOnekeyReq()
{
    ask(&msg::TransportOnekeyReq::set_goods_entry, entryOf(state_.gold_goods_quality()));
}

void TransportModel::TransportQueryGoodsReq(const msg::EscortCarrier& carrier)
{
    ask<msg::TransportQueryGoodsReq>([&](auto& request) {
        request.set_goods_guid(carrier.guid());
        request.set_idx(carrier.idx());
    });
}

/// Another player's carrier has reached the end of the road: asks which one takes its place.
void TransportModel::TransportArrivedReq(const msg::EscortCarrier& carrier)
{
    ask<msg::TransportArrivedReq>([&](auto& request) {
        request.set_guid(carrier.guid());
        request.set_idx(carrier.idx());
    });
}

void TransportModel::TransportRobReq(const std::string& guid, int64_t quality)
{
    robbedQuality_ = quality;
    ask<msg::TransportRobReq>([&](auto& request) { request.set_guid(guid); });
}

// --- replies

void TransportModel::onTransportEnterRes(const msg::TransportEnterRes& reply)
{
    state_ = reply;
    refreshableAt_ = static_cast<int64_t>(vz::Clock::get().serverTime()) + reply.rest_refresh_time();
    events.dispatch(TRANSPORT_ROB_GOODS_CHANGE);
    events.dispatch(TRANSPORT_STATE_CHANGE);
    events.dispatch(TRANSPORT_ARRIVE_TIME_CHANGE);
    events.dispatch(TRANSPORT_ENTER_RES);
}

void TransportModel::onTransportRefreshGoodsRes(const msg::TransportRefreshGoodsRes& reply)
{
    state_.set_gold_goods_quality(reply.quality());
    state_.set_refresh_times_gold(reply.refresh_times_gold());
    events.dispatch(TRANSPORT_STATE_CHANGE);
}

template<class Reply>
void TransportModel::startTransport(const Reply& reply)
{
    state_.set_rest_gold_times(reply.rest_gold_times());
    state_.set_my_quality(reply.quality());
    state_.set_my_catalog(reply.catalog());
    state_.set_my_number(reply.num());
    state_.set_arrive_time(reply.arrive_time());
    events.dispatch(TRANSPORT_STATE_CHANGE);
    events.dispatch(TRANSPORT_ARRIVE_TIME_CHANGE);
}

void TransportModel::onTransportBeginRes(const msg::TransportBeginRes& reply)
{
    // The next transport has free draws again.
    state_.set_refresh_times_gold(
        static_cast<int64_t>(app.configUtils->getVariable("TRANSPORT_QUALITY_REFRESH_FREE").number()));
    startTransport(reply);
}

void TransportModel::onTransportRefreshBestGoodsRes(const msg::TransportRefreshBestGoodsRes& reply)
{
    startTransport(reply);
}

/// The player has paid for goods to arrive at once, without a time on the road. The next transport begins with the
/// lowest quality again, but not with new free draws: goods that are paid for bring none. The server counts the same
/// way.
void TransportModel::onTransportOnekeyRes(const msg::TransportOnekeyRes& reply)
{
    state_.set_rest_gold_times(reply.rest_gold_times());
    state_.set_gold_goods_quality(LOWEST_QUALITY);
    events.dispatch(TRANSPORT_STATE_CHANGE);
    toast(TEXT_THERE);
}

/// The player has paid for goods that were on the road to arrive now.
void TransportModel::onTransportDirectRes(const msg::TransportDirectRes&)
{
    finishTransport();
    toast(TEXT_THERE);
}

void TransportModel::onTransportRefreshEnemyRes(const msg::TransportRefreshEnemyRes& reply)
{
    refreshableAt_ = static_cast<int64_t>(vz::Clock::get().serverTime() +
                                          app.configUtils->getVariable("TRANSPORT_RESET_COOLDOWN").number());
    *state_.mutable_rob_goods() = reply.rob_goods();
    events.dispatch(TRANSPORT_REFRESH_ENEMY_RES);
}

void TransportModel::removeCarrier(int64_t slot)
{
    auto& all = *state_.mutable_rob_goods();
    all.erase(std::remove_if(all.begin(), all.end(), [slot](auto& carrier) { return carrier.idx() == slot; }),
              all.end());
}

void TransportModel::replaceCarrier(const msg::EscortCarrier& next)
{
    for (auto& carrier : *state_.mutable_rob_goods())
        if (carrier.idx() == next.idx())
            carrier = next;
}

/// The carrier in this slot is gone. `next` takes its place; it is empty if there is no other one.
void TransportModel::changeRobGoods(const msg::EscortCarrier& next, int64_t slot)
{
    bool hasNext = next.idx() != 0; // a carrier's slot, from 1
    hasNext ? replaceCarrier(next) : removeCarrier(slot);
}

/// Shows the carrier that the player has tapped, unless another one has taken its place meanwhile.
void TransportModel::onTransportQueryGoodsRes(const msg::TransportQueryGoodsRes& reply)
{
    if (!reply.is_new())
        return void(events.dispatch(TRANSPORT_QUERY_GOODS_RES, reply));
    changeRobGoods(reply.goods(), reply.idx());
    events.dispatch(TRANSPORT_ROB_GOODS_CHANGE);
}

/// Another player's carrier has arrived. The reply has the carrier that takes its slot in the list, if there is one.
void TransportModel::onTransportArrivedRes(const msg::TransportArrivedRes& reply)
{
    changeRobGoods(reply.goods_new(), reply.idx());
    events.dispatch(TRANSPORT_ROB_GOODS_CHANGE);
}

/// The fight is shown whether the robbery succeeded or not.
void TransportModel::onTransportRobRes(const msg::TransportRobRes& reply)
{
    if (reply.result()) // another carrier takes the slot of the robbed one
        changeRobGoods(reply.goods(), reply.idx());
    state_.set_rest_rob_times(reply.rest_rob_times());
    events.dispatch(TRANSPORT_STATE_CHANGE);
    vz::Json shown{{"quality", robbedQuality_}}; // for the result panel
    if (reply.has_old_level())                   // the player has got experience for his escort level
        shown.update({{"old_level", reply.old_level()}, {"old_exp", reply.old_exp()}, {"add_xp", reply.add_exp()}});
    app.role().reportFight({reply.fight_result().reporter_id()}, COMPETE_STAGE_ENTRY,
                           {.prizes = prizesOf(reply), .resultExtraData = shown.dump()});
}

void TransportModel::onTransportBuyRobTimesRes(const msg::TransportBuyRobTimesRes& reply)
{
    state_.set_cost_next(reply.cost_next());
    state_.set_rest_rob_times(reply.rest_rob_times());
    events.dispatch(TRANSPORT_STATE_CHANGE);
}

void TransportModel::onTransportLevelNotify(const msg::TransportLevelNotify& notice)
{
    state_.set_t_level(notice.t_level());
    state_.set_t_exp(notice.t_exp());
    events.dispatch(TRANSPORT_STATE_CHANGE);
}
