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
    void buyGold(int64_t times) { buy(&msg::BuyGoldReq::set_num, times); }
    /// `position` counts from 1.
    void claimGoldBox(int position) { sendOnce(&msg::GetBuyGoldBoxReq::set_idx, position - 1); }
    void buyPellets(int64_t pellet, int64_t amount);
    void usePellets(int64_t pellet, int64_t amount);

    /// The price of `more` purchases today in diamonds, and the gold that they bring, not counting luck.
    static int64_t goldCost(int64_t bought, int64_t more);
    static double goldGain(int64_t bought, int64_t more);

private:
    void query() override { queryGold(); }
    /// Does nothing while another purchase is unanswered, also one from before the screen was opened again: it may
    /// raise the price that is shown.
    template<class Request>
    void buy(void (Request::*set)(int64_t), int64_t amount)
    {
        static vz::OwnerRef lastBuyer; // perhaps the model of a screen that has been closed since
        bool isBuying = app.sockets->isPending(lastBuyer, [](auto& request) { return is<Request>(request); });
        if (!isBuying && claim(set, amount))
            lastBuyer = ownerRef();
    }
    template<class Body, class Data>
    void announce(const vz::Event<Data>& event);
};
