#pragma once
#include "app/manager/events/store.h"
#include "app/models/PayingModel.h"

/// Monthly cards. A payment activates one, and it gives diamonds every day until it ends.
class MonthCardModel : public PayingModel
{
public:
    struct Card
    {
        int64_t price = 0; // the payment that activates it
        int64_t diamondReward = 0;
        int64_t rePayDay = 0; // days left at which the player is reminded to renew it
        enum { Never, Running, Expired } isActivation = Never;
        int64_t leftTime = 0;   // days left
        bool dayStatus = false; // today's diamonds have been claimed

        bool isRunning() const { return isActivation == Running && leftTime > 0; }
    };

    MonthCardModel();
    void reqMonthCardInfo() { send(msg::MonthlyVipQueryReq()); }
    /// `card` counts from 0.
    void reqMonthReward(int card) { ask(&msg::MonthlyVipAwardReq::set_which, card); }
    const std::vector<Card>& getMonthCardInfo() const { return cards_; }

private:
    void query() override { reqMonthCardInfo(); }
    void onMonthlyVipQueryRes(const msg::MonthlyVipQueryRes& reply);
    void onMonthlyVipAwardRes(const msg::MonthlyVipAwardRes& reply, const msg::MonthlyVipAwardReq& request);

    std::vector<Card> cards_;
};
