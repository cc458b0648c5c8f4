/*
 * Builds the monthly cards from configuration, then lays the server's state over them. Position
 * alone ties a configured card to its entry in the reply and to the index in an award request, so
 * their order must agree. Each reply updates the cards before its app event goes out.
 */
#include "app/models/store/MonthCardModel.h"
#include "app/config/ConfigUtils.h"
#include "app/rules/monthcards.h"
#include "vz/Clock.h"
#include "vz/at.h"
#include "vz/calendar.h"

/// The midnight that begins a day given as 20260901.
static int64_t midnightOf(int64_t digits)
{
    // For 20260901, dividing by 10000 leaves 2026, by 100 leaves 202609 and so month 9, by 1 day
    // 1.
    auto part = [digits](int64_t unit, int64_t size) { return static_cast<int>(digits / unit % size); };
    return vz::midnightOf(part(10000, 10000), part(100, 100), part(1, 100));
}

MonthCardModel::MonthCardModel()
{
    for (auto& card : app.configUtils->getVariable("MONTHLY_VIP_INFO").pairs()) {
        auto number = [&](MonthCard place) { return static_cast<int64_t>(vz::at(card, place)); };
        cards_.push_back(
            {.price = number(CARD_PRICE), .diamondReward = number(CARD_DIAMONDS), .rePayDay = number(CARD_REMINDER)});
    }
    onReply(&MonthCardModel::onMonthlyVipQueryRes);
    onReply(&MonthCardModel::onMonthlyVipAwardRes);
    reqMonthCardInfo();
}

void MonthCardModel::onMonthlyVipQueryRes(const msg::MonthlyVipQueryRes& reply)
{
    int64_t now = vz::Clock::get().serverTime();
    for (size_t i = 0; i < cards_.size() && i < static_cast<size_t>(reply.info_size()); i++) {
        auto& info = reply.info(static_cast<int>(i));
        auto& card = cards_[i];
        if (info.deadline() == 0) // never activated
            continue;
        int64_t daysLeft = vz::daysBetween(now, midnightOf(info.deadline()));
        // Zero days left still counts as Running here, though `Card::isRunning()` also wants
        // `leftTime` above 0.
        bool isRunning = daysLeft >= 0;
        card.isActivation = isRunning ? Card::Running : Card::Expired; // the card's state, in spite of its name
        // An expired card keeps `leftTime` and `dayStatus` from earlier replies.
        if (!isRunning)
            continue;
        card.leftTime = daysLeft;
        card.dayStatus = info.award_status() != 0; // whether today's diamonds have been claimed
    }
    app.events.dispatch(QUERY_MONTHCARDINFO_SUCESS);
}

void MonthCardModel::onMonthlyVipAwardRes(const msg::MonthlyVipAwardRes& reply, const msg::MonthlyVipAwardReq& request)
{
    // The index comes from the request, the prizes from the reply.
    cards_[static_cast<size_t>(request.which())].dayStatus = true;
    app.events.dispatch(GET_REWARD_RES, prizesOf(reply));
}
