#pragma once
#include "app/manager/events/store.h"
#include "app/models/PayingModel.h"

/// Cards that one payment starts, and that give diamonds every day until they end.
class MonthCardModel : public PayingModel
{
public:
    struct Card
    {
        int64_t price = 0; // what one payment has to be worth
        int64_t diamondReward = 0;
        int64_t rePayDay = 0; // with so many days left the player is reminded
        enum { Never, Running, Expired } isActivation = Never;
        int64_t leftTime = 0;   // days
        bool dayStatus = false; // today's diamonds are claimed

        bool isRunning() const { return isActivation == Running && leftTime > 0; }
    };

    MonthCardModel();
    void reqMonthCardInfo() { send(msg::MonthlyVipQueryReq()); }
    /// Cards count from 0.
    void reqMonthReward(int card) { askOnce(&msg::MonthlyVipAwardReq::set_which, card); }
    const std::vector<Card>& getMonthCardInfo() const { return cards_; }

private:
    void query() override { reqMonthCardInfo(); }
    void update(const msg::MonthlyVipQueryRes& reply);
    void claimed(const msg::MonthlyVipAwardRes& reply, const msg::MonthlyVipAwardReq& asked);

    std::vector<Card> cards_;
};
