#include "app/models/recruit/TurntableModel.h"
#include "app/config/ConfigUtils.h"
#include "app/manager/constants/items.h"
#include "app/rules/prize.h"
#include "message/login.pb.h"

TurntableModel::TurntableModel()
{
    onReply(&TurntableModel::onLuckyTurntableQueryRes);
    onReply(&TurntableModel::dealWithPlayRes);
    onReply(&TurntableModel::dealWithBoxRes);
    onMessage(&TurntableModel::onRechargeNotify);
    reqTurntableData();
}

void TurntableModel::spin(bool ten)
{
    ask(&msg::LuckyTurntableReq::set_ten, ten);
}

void TurntableModel::getBoxByIndex(int64_t box)
{
    ask(&msg::LuckyTurntableProcessBoxReq::set_grade, box);
}

void TurntableModel::onLuckyTurntableQueryRes(const msg::LuckyTurntableQueryRes& reply)
{
    state_ = reply;
    auto& boxes = *state_.mutable_lt_data()->mutable_process_awards();
    std::ranges::stable_sort(boxes, {}, [](auto& box) { return box.points(); });
    events.dispatch(UPDATE_WHOLE_PANEL);
}

const msg::ClientPrizeEntry* TurntableModel::getCost(bool ten) const
{
    auto& costs = ten ? state_.lt_data().cost_goods_ten() : state_.lt_data().cost_goods();
    return costs.empty() ? nullptr : &costs[0];
}

bool TurntableModel::isClaimed(int64_t box) const
{
    auto& all = state_.process_box_status();
    auto found = std::ranges::find(all, box, &msg::TurntableBoxStatus::index);
    return found != all.end() && found->staus();
}

/// The prize in a field of the wheel. The messages call the fields "check" and number them by `position`.
const msg::ClientPrizeEntry* TurntableModel::getCheckAwards(int64_t position) const
{
    for (auto& slot : state_.lt_data().check_awards())
        if (slot.position() == position && !slot.awards().empty())
            return &slot.awards(0);
    return nullptr;
}

/// What the player has won: the prizes of the fields on which the wheel has stopped, the coins that each spin may give,
/// and in front of them the gifts that come with every prize.
TurntableModel::Result TurntableModel::resultOf(const msg::LuckyTurntableRes& reply) const
{
    Result result;
    for (int64_t position : reply.turn_path()) {
        if (auto prize = getCheckAwards(position))
            result.awards.push_back(*prize);
        result.lastIndex = position;
    }
    if (state_.per_coin_num() > 0)
        result.awards.push_back(makePrize(ITEM_LUCKY_PANEL_COIN, state_.per_coin_num() * reply.turn_path_size()));
    int64_t prizeCount = std::ssize(result.awards); // by the rules the coins count as one, too
    auto gifts = prizesOf(app.configUtils->getVariable("LUCKEY_TURNTABLE_GIVEBACK_ITEM"), prizeCount);
    result.awards.insert(result.awards.begin(), gifts.begin(), gifts.end());
    return result;
}

/// The wheel has been spun, once or ten times. `turn_path` has the field on which each spin has stopped.
void TurntableModel::dealWithPlayRes(const msg::LuckyTurntableRes& reply)
{
    int64_t spins = reply.turn_path_size();
    state_.set_day_times(reply.day_times());
    state_.set_points(state_.points() + spins * state_.per_score_num());
    bool wereFree = state_.free_times() >= spins; // else the player has paid for all of them
    if (wereFree)
        state_.set_free_times(state_.free_times() - spins);
    events.dispatch(SHOW_TURN_RESULT, resultOf(reply));
}

void TurntableModel::dealWithBoxRes(const msg::LuckyTurntableProcessBoxRes&,
                                    const msg::LuckyTurntableProcessBoxReq& request)
{
    for (auto& status : *state_.mutable_process_box_status())
        if (status.index() == request.grade())
            status.set_staus(true);
    for (auto& box : state_.lt_data().process_awards())
        if (box.index() == request.grade())
            events.dispatch(SHOW_BOX_AWARDS, prizesOf(box.awards()));
}
