#pragma once
#include "app/models/PayingModel.h"
#include "message/escort.pb.h"

/// Escorts: the player's own transport, and those of others that can be robbed. Lives with its screen.
class TransportModel : public PayingModel
{
public:
    TransportModel();

    vz::Events events;
    static constexpr vz::Event<> TRANSPORT_ENTER_RES{"TRANSPORT_ENTER_RES"};
    static constexpr vz::Event<> TRANSPORT_ROB_GOODS_CHANGE{"TRANSPORT_ROB_GOODS_CHANGE"};
    static constexpr vz::Event<> TRANSPORT_REFRESH_ENEMY_RES{"TRANSPORT_REFRESH_ENEMY_RES"};
    static constexpr vz::Event<> TRANSPORT_ARRIVE_TIME_CHANGE{"TRANSPORT_ARRIVE_TIME_CHANGE"};
    /// The counters, the chosen goods or the level have changed.
    static constexpr vz::Event<> TRANSPORT_STATE_CHANGE{"TRANSPORT_STATE_CHANGE"};
    static constexpr vz::Event<msg::TransportQueryGoodsRes> TRANSPORT_QUERY_GOODS_RES{"TRANSPORT_QUERY_GOODS_RES"};
    static constexpr vz::Event<msg::TransportQueryConvoyRes> TRANSPORT_QUERY_CONVOY_RES{"TRANSPORT_QUERY_CONVOY_RES"};
    static constexpr vz::Event<msg::TransportLogRes> TRANSPORT_LOG_RES{"TRANSPORT_LOG_RES"};

    const msg::TransportEnterRes& state() const { return state_; }
    /// The price of drawing other goods, in diamonds; 0: free.
    int64_t drawPrice() const;
    /// The factor by which activities and bonus hours multiply the prizes now.
    static int64_t prizeFactor();
    bool isOnTheRoad() const { return state_.arrive_time() > 0; }
    /// Server time in seconds from which on the list of opponents can be refreshed.
    int64_t refreshableAt() const { return refreshableAt_; }

    /// To be called when the player's own goods arrive. The server knows that by itself.
    void finishTransport();

    void TransportRefreshGoodsReq() { send(msg::TransportRefreshGoodsReq()); }
    void TransportRefreshBestGoodsReq() { send(msg::TransportRefreshBestGoodsReq()); }
    void TransportBeginReq();
    void TransportOnekeyReq();
    /// Lets the transport arrive at once.
    void TransportDirectReq() { send(msg::TransportDirectReq()); }
    void TransportQueryConvoyReq() { send(msg::TransportQueryConvoyReq()); }
    void TransportRefreshEnemyReq() { send(msg::TransportRefreshEnemyReq()); }
    void TransportQueryGoodsReq(const msg::EscortCarrier& carrier);
    void TransportArrivedReq(const msg::EscortCarrier& carrier);
    void TransportRobReq(const std::string& guid, int64_t quality);
    void TransportBuyRobTimesReq() { send(msg::TransportBuyRobTimesReq()); }
    void TransportLogReq() { send(msg::TransportLogReq()); }

private:
    void query() override { send(msg::TransportEnterReq()); }
    void onTransportEnterRes(const msg::TransportEnterRes& reply);
    void onTransportRefreshGoodsRes(const msg::TransportRefreshGoodsRes& reply);
    void onTransportBeginRes(const msg::TransportBeginRes& reply);
    void onTransportRefreshBestGoodsRes(const msg::TransportRefreshBestGoodsRes& reply);
    void onTransportOnekeyRes(const msg::TransportOnekeyRes& reply);
    void onTransportDirectRes(const msg::TransportDirectRes& reply);
    void onTransportRefreshEnemyRes(const msg::TransportRefreshEnemyRes& reply);
    void onTransportQueryGoodsRes(const msg::TransportQueryGoodsRes& reply);
    void onTransportArrivedRes(const msg::TransportArrivedRes& reply);
    void onTransportRobRes(const msg::TransportRobRes& reply);
    void onTransportBuyRobTimesRes(const msg::TransportBuyRobTimesRes& reply);
    void onTransportLevelNotify(const msg::TransportLevelNotify& notice);
    template<class Reply>
    void startTransport(const Reply& reply);
    void removeCarrier(int64_t slot);
    void replaceCarrier(const msg::EscortCarrier& next);
    void changeRobGoods(const msg::EscortCarrier& next, int64_t slot);

    msg::TransportEnterRes state_;
    int64_t refreshableAt_ = 0;
    int64_t robbedQuality_ = 1;
};
