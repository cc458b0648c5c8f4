#pragma once
#include "app/models/PayingModel.h"
#include "message/activity.pb.h"

/// The growth fund: bought once, it pays diamonds at every fifth level.
class FundModel : public PayingModel
{
public:
    FundModel();
    std::function<void()> onChange;

    struct Tier
    {
        int64_t level, prize; // a drop
        int index;            // from 1
        enum State { Closed, Claimable, Claimed } state = Closed;
    };
    /// The fund's prizes, in the order of the setting.
    std::vector<Tier> tiers() const;
    bool isBought() const;

    void buy() { send(msg::FundBuyReq()); }
    void claimTier(int tier) { ask(&msg::FundAwardReq::set_which, tier - 1); }
    /// Shows a message that says why a tier can't be claimed yet.
    void explain(const Tier& tier) const;
    /// Clears the fund's red dot for today.
    void markSeen();

private:
    void query() override;
    void onFundBuyRes(const msg::FundBuyRes&);
    void onFundAwardRes(const msg::FundAwardRes& reply, const msg::FundAwardReq& request);
};
