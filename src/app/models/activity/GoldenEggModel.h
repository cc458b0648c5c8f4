#pragma once
#include "app/models/ModelBase.h"
#include "app/rules/things.h"
#include "message/activity.pb.h"

/// The goose's three eggs, and the hammers that payments bring.
class GoldenEggModel : public ModelBase
{
public:
    GoldenEggModel();

    struct Find
    {
        int egg; // from 0, the left one
        Prizes prizes;
        int64_t times; // as much as usual
        int64_t total; // units won so far, these included
    };
    vz::Events events;
    static constexpr vz::Event<> EGGS_CHANGED{"EGGS_CHANGED"};
    static constexpr vz::Event<Find> EGG_BROKEN{"EGG_BROKEN"};

    void query() { send(msg::HitGoldenEggsQueryReq()); }
    void claim();
    /// Nothing happens while the answer to the last blow is awaited.
    void hit(int egg);

    bool isKnown() const { return state_.has_info(); }
    const msg::HitGoldenEggsActivity& rules() const { return state_.info(); }
    bool isBroken(int egg) const { return egg < state_.eggs_size() && state_.eggs(egg); }
    const msg::ClientPrizeEntry& hammer() const { return hammer_; }
    /// The thing of which every egg holds at least one.
    const msg::ClientPrizeEntry& unit() const { return unit_; }
    int64_t owned() const;
    int64_t unclaimed() const { return state_.times(); }
    int64_t leftToday() const;
    int64_t unitsWon() const { return state_.award_times(); }

private:
    void take(const msg::HitGoldenEggsQueryRes& reply);
    void claimed(const msg::HitGoldenEggsReceiveRes& reply);
    void broken(const msg::HitGoldenEggsPlayRes& reply, const msg::HitGoldenEggsPlayReq& asked);
    void paid();
    vz::Pass hasBeenRefused(const Reply& reply);

    msg::HitGoldenEggsQueryRes state_;
    msg::ClientPrizeEntry hammer_, unit_;
    int fruitless_ = 0; // taps without a hammer, of who has never paid
};
