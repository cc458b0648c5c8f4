#pragma once
#include "app/manager/events/store.h"
#include "app/models/PayingModel.h"
#include "message/bag.pb.h"

/// Buys gold, energy, vitality and tickets for diamonds. App events announce the replies; changes come as notifications
/// of the player's state.
class DiamondSwitchModel : public PayingModel
{
public:
    DiamondSwitchModel();

    void queryGold() { send(msg::QueryBuyGoldReq()); }
    void buyGold(int64_t times) { ask(&msg::BuyGoldReq::set_num, times); }
    /// `position` counts from 1.
    void claimGoldBox(int position) { ask(&msg::GetBuyGoldBoxReq::set_idx, position - 1); }
    void buyPellets(int64_t pellet, int64_t amount);
    void usePellets(int64_t pellet, int64_t amount);

    /// The price of `more` purchases today in diamonds, and the gold that they bring, not counting luck.
    static int64_t goldCost(int64_t bought, int64_t more);
    static double goldGain(int64_t bought, int64_t more);

private:
    void query() override { queryGold(); }
    template<class Body, class Data>
    void announce(const vz::Event<Data>& event);
};
