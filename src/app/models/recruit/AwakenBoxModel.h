#pragma once
#include "app/models/ModelBase.h"
#include "app/rules/displayInfo.h"
#include "message/recruit.pb.h"

namespace table {
class StoreGoodsInfo;
}

/// The awakening box: the state of its draws, and their prices.
class AwakenBoxModel : public ModelBase
{
public:
    AwakenBoxModel();

    vz::Events events;
    static constexpr vz::Event<> QUERY_AWAKEN_RES{"QUERY_AWAKEN_RES"};
    static constexpr vz::Event<Prizes> AWAKEN_BOX_RES{"AWAKEN_BOX_RES"};

    void queryAwakenBoxReq();
    void awakenBoxReq(bool ten);

    struct AwakenBoxInfo
    {
        int64_t free_cd_time = 0; // server time in seconds from which on a draw is free
        int64_t rest_num_1 = 0;   // draws left until the first and the second guaranteed prize
        int64_t rest_num_2 = 0;
        int64_t rest_times = 0; // draws left today
        int64_t pay_times = 0;  // number of paid draws, on which the price depends
    };
    AwakenBoxInfo& getAwakenInfo() { return info_; }
    bool isLoaded() const { return isLoaded_; }
    bool isFree() const;

    /// The price in diamonds for one or ten more draws. With enough tickets the player pays with those instead; the two
    /// are never mixed.
    int64_t getCost(bool ten) const;
    int64_t getCostType() const;
    int64_t getTicketItem() const;
    std::vector<const table::StoreGoodsInfo*> getStoreInfo() const;

private:
    template<class Reply>
    void setState(const Reply& reply);
    void dealAwakenBoxReq(const msg::QueryAwakenBoxRes& reply);
    void dealAwakenBoxRes(const msg::AwakenBoxRes& reply);

    AwakenBoxInfo info_;
    bool isLoaded_ = false;
};
