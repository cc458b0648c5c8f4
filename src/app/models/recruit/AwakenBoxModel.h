#pragma once
#include "app/models/ModelBase.h"
#include "app/rules/things.h"
#include "message/draw.pb.h"

namespace table {
class StoreGoodsInfo;
}

/// The awakening box: what is known of its draws, and their prices.
class AwakenBoxModel : public ModelBase
{
public:
    AwakenBoxModel();

    vz::Events events;
    static constexpr vz::Event<> QUERY_AWAKEN_RES{"QUERY_AWAKEN_RES"};
    static constexpr vz::Event<Prizes> AWAKEN_BOX_RES{"AWAKEN_BOX_RES"};

    void queryAwakenBoxReq();
    /// Nothing happens while the answer to the last one is awaited.
    void awakenBoxReq(bool ten);

    struct AwakenBoxInfo
    {
        int64_t free_cd_time = 0; // the server's second from which a free draw waits
        int64_t rest_num_1 = 0;   // draws before the first sure prize, and the second
        int64_t rest_num_2 = 0;
        int64_t rest_times = 0; // today
        int64_t pay_times = 0;  // what the price follows
    };
    AwakenBoxInfo& getAwakenInfo() { return info_; }
    bool isKnown() const { return isKnown_; }
    bool isFree() const;

    /// Diamonds for one or ten more; matches go first, never mixed with diamonds.
    int64_t getCost(bool ten) const;
    int64_t getCostType() const;
    int64_t getMatchType() const;
    std::vector<const table::StoreGoodsInfo*> getStoreInfo() const;

private:
    template<class Reply>
    void take(const Reply& reply);
    void dealAwakenBoxReq(const msg::QueryAwakenBoxRes& reply);
    void dealAwakenBoxRes(const msg::AwakenBoxRes& reply);

    AwakenBoxInfo info_;
    bool isKnown_ = false;
};
