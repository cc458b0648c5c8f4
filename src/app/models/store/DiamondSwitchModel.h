#pragma once
#include "app/manager/events/store.h"
#include "app/models/ModelBase.h"
#include "message/bag.pb.h"

/// Turns diamonds into gold, energy, vitality and tickets. Tells the answers in app events; what they change comes by
/// the player's state.
class DiamondSwitchModel : public ModelBase
{
public:
    DiamondSwitchModel();

    void queryGold() { send(msg::QueryBuyGoldReq()); }
    /// The next costs more, so it waits for the answer to the last.
    void buyGold(int64_t times);
    /// Boxes count from 1. A box is claimed once until the answer has come.
    void claimGoldBox(int position);
    void buyPellets(int64_t pellet, int64_t amount);
    void usePellets(int64_t pellet, int64_t amount);

    /// Diamonds for so many more purchases today, and the gold that they bring without luck.
    static int64_t goldCost(int64_t bought, int64_t more);
    static double goldGain(int64_t bought, int64_t more);

private:
    template<class Body, class Data>
    void announce(const vz::Event<Data>& event);

    void boxClaimed(const msg::GetBuyGoldBoxRes& reply);
    void goldAnswered() { isBuyingGold_ = false; }
    void goldBought(const msg::BuyGoldRes&) { goldAnswered(); }
    void boxAnswered() { claiming_.erase(claiming_.begin()); }

    bool isBuyingGold_ = false;
    std::vector<int> claiming_; // boxes whose answers are still to come, in their order
};
