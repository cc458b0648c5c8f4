#include "app/models/pagoda/PagodaModel.h"
#include "app/config/ConfigUtils.h"

PagodaModel::PagodaModel()
{
    onMessage(&PagodaModel::onPagodaEnterRes);
    onMessage(&PagodaModel::onPagodaFightFinishRes);
    onMessage(&PagodaModel::onPagodaQuitBoxRes);
    onMessage<msg::PagodaBuyBuffRes>([this](auto& reply) {
        *state_.mutable_buff() = reply.buff();
        events.dispatch(PAGODA_BUY_BUFF_RES, reply);
    });
    onMessage<msg::PagodaUseBuffRes>([this](auto& reply) {
        *state_.mutable_buff() = reply.buff();
        *state_.mutable_buff_used() = reply.buff_used();
        events.dispatch(PAGODA_OWN_BUFF_USED_CHANGE);
        events.dispatch(PAGODA_USE_BUFF_RES, reply);
    });
    onMessage<msg::PagodaBoxRes>([this](auto& reply) {
        extraPrizes_ = prizesOf(reply.result());
        setBoxOpenNum(reply.box_open_times());
        events.dispatch(PAGODA_BOX_RES, reply);
    });
    onMessage<msg::PagodaFastPassRes>([this](auto& reply) {
        floorPrizes_ = prizesOf(reply.result());
        setPoint(reply.points());
        events.dispatch(PAGODA_FAST_PASS_RES, reply);
    });
    onMessage<msg::PagodaChoiceRes>([this](auto& reply) {
        state_.set_diff(reply.diff());
        events.dispatch(PAGODA_CHOICE_RES, reply);
    });
    onMessage<msg::PagodaTotalBoxRewardRes>([this](auto& reply) {
        setRewardsState(reply.box_reward_stats());
        events.dispatch(PAGODA_TOTAL_BOX_REWARD_RES, reply);
    });
    forwardAs<msg::PagodaFightEnterRes>(PAGODA_FIGHT_ENTER_RES, events);
}

void PagodaModel::PagodaUseBuffReq(int64_t buff)
{
    ask<msg::PagodaUseBuffReq>([&](auto& request) {
        request.set_buff_entry(buff);
        request.set_buff_num(1);
    });
}

/// Takes over the whole state. The server may leave out which prizes are claimed: then that hasn't changed.
void PagodaModel::onPagodaEnterRes(const msg::PagodaEnterRes& reply)
{
    auto knownClaims = state_.box_reward_stats();
    state_ = reply;
    *state_.mutable_box_reward_stats() = knownClaims; // until `setRewardsState` replaces them
    events.dispatch(PAGODA_OWN_BUFF_USED_CHANGE);
    events.dispatch(PAGODA_BOX_OPEN_NUM_CHANGE);
    setRewardsState(reply.box_reward_stats());
    events.dispatch(PAGODA_ENTER_RES, reply);
    events.dispatch(PAGODA_POINT_CHANGE);
}

void PagodaModel::onPagodaFightFinishRes(const msg::PagodaFightFinishRes& reply)
{
    setBoxOpenNum(BOX_NOT_LOADED); // the fight has left a new box, which isn't loaded yet
    setPoint(reply.points());
}

/// Each floor ends with a box. Leaving it leads to the next floor, with an enemy for each difficulty.
void PagodaModel::onPagodaQuitBoxRes(const msg::PagodaQuitBoxRes& reply)
{
    state_.set_floor(reply.floor());
    *state_.mutable_enemy() = reply.enemy();
    *state_.mutable_enemy_unit_easy() = reply.enemy_unit_easy();
    *state_.mutable_enemy_unit_normal() = reply.enemy_unit_normal();
    *state_.mutable_enemy_unit_hard() = reply.enemy_unit_hard();
    state_.set_diff(reply.diff());
    state_.set_total_box(reply.total_box());
    lightDot();
    events.dispatch(PAGODA_QUIT_BOX_RES, reply);
}

void PagodaModel::setPoint(int64_t points)
{
    state_.set_points(points);
    events.dispatch(PAGODA_POINT_CHANGE);
}

void PagodaModel::setBoxOpenNum(int64_t openings)
{
    state_.set_box_open_num(openings);
    events.dispatch(PAGODA_BOX_OPEN_NUM_CHANGE);
}

template<class List>
void PagodaModel::setRewardsState(const List& states)
{
    if (!states.empty())
        *state_.mutable_box_reward_stats() = states;
    std::ranges::sort(*state_.mutable_box_reward_stats(), {}, &msg::PagodaBoxRewardState::idx);
    lightDot();
}

/// Whether the player has opened enough boxes for a prize that he hasn't claimed yet.
static bool canClaimPrize(const msg::PagodaEnterRes& state)
{
    auto goals = app.configUtils->getVariable("PAGODA_BOX_NUM_PRIZE").pairs(); // each a number of boxes and its prize
    auto count = std::min(goals.size(), static_cast<size_t>(state.box_reward_stats_size()));
    for (size_t i = 0; i < count; i++) {
        bool isReached = !goals[i].empty() && static_cast<double>(state.total_box()) >= goals[i][0];
        bool isClaimed = state.box_reward_stats(static_cast<int>(i)).is_got();
        if (isReached && !isClaimed)
            return true;
    }
    return false;
}

/// Shows or hides the red dot for prizes that can be claimed.
void PagodaModel::lightDot()
{
    events.dispatch(PAGODA_REWARDS_RED_POINT_CHANGE, canClaimPrize(state_));
}
