#pragma once
#include "app/models/ModelBase.h"
#include "app/rules/displayInfo.h"
#include "message/activity.pb.h"

/// The game of the three golden eggs, and the hammers that the player gets for payments.
class GoldenEggModel : public ModelBase
{
public:
    GoldenEggModel();

    struct BrokenEgg
    {
        int egg; // from 0, the left one
        Prizes prizes;
        int64_t times;    // factor by which the prize was multiplied
        int64_t unitsWon; // from all eggs so far, this one included
    };
    vz::Events events;
    static constexpr vz::Event<> EGGS_CHANGED{"EGGS_CHANGED"};
    static constexpr vz::Event<BrokenEgg> EGG_BROKEN{"EGG_BROKEN"};

    void query() { send(msg::HitGoldenEggsQueryReq()); }
    void claim();
    void hit(int egg);

    bool isLoaded() const { return state_.has_info(); }
    const msg::HitGoldenEggsActivity& rules() const { return state_.info(); }
    bool isBroken(int egg) const { return egg < state_.eggs_size() && state_.eggs(egg); }
    const msg::ClientPrizeEntry& hammer() const { return hammer_; }
    /// The item that every egg contains at least once.
    const msg::ClientPrizeEntry& unit() const { return unit_; }
    int64_t owned() const;
    int64_t unclaimed() const { return state_.times(); }
    int64_t leftToday() const;
    int64_t unitsWon() const { return state_.award_times(); }

private:
    void onHitGoldenEggsQueryRes(const msg::HitGoldenEggsQueryRes& reply);
    void onHitGoldenEggsReceiveRes(const msg::HitGoldenEggsReceiveRes& reply);
    void onHitGoldenEggsPlayRes(const msg::HitGoldenEggsPlayRes& reply, const msg::HitGoldenEggsPlayReq& request);
    void onPaid();
    vz::Pass onRefused(const Reply& reply);

    msg::HitGoldenEggsQueryRes state_;
    msg::ClientPrizeEntry hammer_, unit_;
    int tapsWithoutHammer_ = 0; // taps without a hammer, by a player who has paid nothing today
};
