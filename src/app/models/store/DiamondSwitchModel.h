#pragma once
#include "app/manager/events/store.h"
#include "app/models/PayingModel.h"
#include "message/bag.pb.h"

/// Turns diamonds into gold, energy, vitality and tickets. Tells the answers in app events; what they change comes by
/// the player's state.
class DiamondSwitchModel : public PayingModel
{
public:
    DiamondSwitchModel();

    void queryGold() { send(msg::QueryBuyGoldReq()); }
    void buyGold(int64_t times) { claim(&msg::BuyGoldReq::set_num, times); }
    /// Boxes count from 1.
    void claimGoldBox(int position) { askOnce(&msg::GetBuyGoldBoxReq::set_idx, position - 1); }
    void buyPellets(int64_t pellet, int64_t amount);
    void usePellets(int64_t pellet, int64_t amount);

    /// Diamonds for so many more purchases today, and the gold that they bring without luck.
    static int64_t goldCost(int64_t bought, int64_t more);
    static double goldGain(int64_t bought, int64_t more);

private:
    void query() override { queryGold(); }
    template<class Body, class Data>
    void announce(const vz::Event<Data>& event);
};
