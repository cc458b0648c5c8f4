#pragma once
#include "app/models/ModelBase.h"
#include "app/rules/displayInfo.h"
#include "message/recruit.pb.h"
#include "message/store.pb.h"

/// The wheel of fortune: its fields, the price of a spin, and the boxes for points.
class TurntableModel : public ModelBase
{
public:
    TurntableModel();

    vz::Events events;
    static constexpr vz::Event<> UPDATE_WHOLE_PANEL{"UPDATE_WHOLE_PANEL"};
    struct Result
    {
        Prizes awards;
        int64_t lastIndex = 0; // the field on which the wheel stops
    };
    static constexpr vz::Event<Result> SHOW_TURN_RESULT{"SHOW_TURN_RESULT"};
    static constexpr vz::Event<Prizes> SHOW_BOX_AWARDS{"SHOW_BOX_AWARDS"};

    void reqTurntableData() { send(msg::LuckyTurntableQueryReq()); }
    void spin(bool ten);
    /// Opens a box, from 1.
    void getBoxByIndex(int64_t box);

    const msg::LuckyTurntableQueryRes& state() const { return state_; }
    int64_t getRestTimes() const { return state_.day_times_limit() - state_.day_times(); }
    /// Free spins are only used when they cover the whole batch.
    bool isFree(bool ten) const { return state_.free_times() >= (ten ? 10 : 1); }
    /// Null until the server has answered.
    const msg::ClientPrizeEntry* getCost(bool ten) const;
    bool isClaimed(int64_t box) const;
    const msg::ClientPrizeEntry* getCheckAwards(int64_t position) const;

private:
    void onLuckyTurntableQueryRes(const msg::LuckyTurntableQueryRes& reply);
    void dealWithPlayRes(const msg::LuckyTurntableRes& reply);
    Result resultOf(const msg::LuckyTurntableRes& reply) const;
    void dealWithBoxRes(const msg::LuckyTurntableProcessBoxRes&, const msg::LuckyTurntableProcessBoxReq& request);
    void onRechargeNotify(const msg::RechargeNotify&) { reqTurntableData(); }

    msg::LuckyTurntableQueryRes state_;
};
