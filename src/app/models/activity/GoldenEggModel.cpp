#include "app/models/activity/GoldenEggModel.h"
#include "app/manager/constants/words.h"
#include "app/manager/gained.h"
#include "app/manager/prizetext.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/rules/protocol.h"
#include "message/store.pb.h"

GoldenEggModel::GoldenEggModel()
{
    onReply(&GoldenEggModel::onHitGoldenEggsQueryRes);
    onReply(&GoldenEggModel::onHitGoldenEggsReceiveRes);
    onReply(&GoldenEggModel::onHitGoldenEggsPlayRes);
    onRefusal(&GoldenEggModel::onRefused);
    onMessage<msg::RechargeNotify>([this](auto&) { onPaid(); });
    query();
}

void GoldenEggModel::onHitGoldenEggsQueryRes(const msg::HitGoldenEggsQueryRes& reply)
{
    state_ = reply;
    hammer_ = parsePrize(reply.info().recharge_get_item());
    unit_ = parsePrize(reply.info().get_item()); // every egg holds this at least once
    events.dispatch(EGGS_CHANGED);
}

void GoldenEggModel::onPaid()
{
    tapsWithoutHammer_ = 0;
    query();
}

int64_t GoldenEggModel::owned() const
{
    return app.role().getItemNum(hammer_.refer());
}

/// How many more hammers the player can get today by paying. The server reports those that he already got as an amount
/// of money, 6 for each, whatever a hammer really costs.
int64_t GoldenEggModel::leftToday() const
{
    constexpr int64_t REPORTED_PER_HAMMER = 6;
    int64_t received = state_.recharge_amount() / REPORTED_PER_HAMMER;
    return std::max<int64_t>(0, rules().max_times() - received);
}

/// Claims the hammers that the player has earned by paying.
void GoldenEggModel::claim()
{
    send(msg::HitGoldenEggsReceiveReq());
}

void GoldenEggModel::onHitGoldenEggsReceiveRes(const msg::HitGoldenEggsReceiveRes& reply)
{
    state_.set_times(reply.times()); // earned hammers that are still to be claimed
    showGained(prizesOf(reply));
    events.dispatch(EGGS_CHANGED);
}

/// Breaks an egg. A player without a hammer is told so. If he has paid nothing today and goes on tapping, he is told
/// that tapping doesn't help.
void GoldenEggModel::hit(int egg)
{
    constexpr int64_t TEXT_IN_VAIN = 48475, TEXT_NO_HAMMER = 48476;
    constexpr int MANY_TAPS = 10;
    if (owned() <= 0) {
        toast(tapsWithoutHammer_ >= MANY_TAPS ? TEXT_IN_VAIN : TEXT_NO_HAMMER);
        tapsWithoutHammer_ = state_.recharge_amount() ? 0 : tapsWithoutHammer_ + 1;
        return;
    }
    ask(&msg::HitGoldenEggsPlayReq::set_postion, egg);
}

void GoldenEggModel::onHitGoldenEggsPlayRes(const msg::HitGoldenEggsPlayRes& reply,
                                            const msg::HitGoldenEggsPlayReq& request)
{
    auto prizes = prizesOf(reply);
    // Every egg holds the same prize, a unit, but by luck several times. The screen shows how many times.
    int64_t usualAmount = std::max<int64_t>(1, unit_.amount());
    int64_t times = prizes.empty() ? 0 : prizes[0].amount() / usualAmount;
    int64_t unitsWon = reply.get_times(); // from all eggs so far, this one included
    *state_.mutable_eggs() = reply.eggs();
    state_.set_award_times(unitsWon);
    events.dispatch(
        EGG_BROKEN,
        {.egg = static_cast<int>(request.postion()), .prizes = prizes, .times = times, .unitsWon = unitsWon});
}

vz::Pass GoldenEggModel::onRefused(const Reply& reply)
{
    if (reply.head.status() == proto::NOT_HERE) {
        toast(WORD_EVENT_OVER);
        return vz::Pass::Stop;
    }
    if (!is<msg::HitGoldenEggsQueryRes>(reply.body))
        query();
    return vz::Pass::On;
}
