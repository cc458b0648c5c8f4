#pragma once
#include "app/models/PayingModel.h"
#include "app/rules/displayInfo.h"
#include "message/pagoda.pb.h"

/// The tower in its older form, without chapters: a climb with three opponents a floor, a stock of buffs, boxes after
/// every fight, and a fast way past known floors. For servers that still have it.
class PagodaModel : public PayingModel
{
public:
    PagodaModel();

    vz::Events events;
    static constexpr vz::Event<msg::PagodaEnterRes> PAGODA_ENTER_RES{"PAGODA_ENTER_RES"};
    static constexpr vz::Event<msg::PagodaBuyBuffRes> PAGODA_BUY_BUFF_RES{"PAGODA_BUY_BUFF_RES"};
    static constexpr vz::Event<msg::PagodaUseBuffRes> PAGODA_USE_BUFF_RES{"PAGODA_USE_BUFF_RES"};
    static constexpr vz::Event<msg::PagodaFightEnterRes> PAGODA_FIGHT_ENTER_RES{"PAGODA_FIGHT_ENTER_RES"};
    static constexpr vz::Event<msg::PagodaFastPassRes> PAGODA_FAST_PASS_RES{"PAGODA_FAST_PASS_RES"};
    static constexpr vz::Event<msg::PagodaQuitBoxRes> PAGODA_QUIT_BOX_RES{"PAGODA_QUIT_BOX_RES"};
    static constexpr vz::Event<msg::PagodaBoxRes> PAGODA_BOX_RES{"PAGODA_BOX_RES"};
    static constexpr vz::Event<msg::PagodaChoiceRes> PAGODA_CHOICE_RES{"PAGODA_CHOICE_RES"};
    static constexpr vz::Event<msg::PagodaTotalBoxRewardRes> PAGODA_TOTAL_BOX_REWARD_RES{"PAGODA_TOTAL_BOX_REWARD_RES"};
    static constexpr vz::Event<> PAGODA_OWN_BUFF_USED_CHANGE{"PAGODA_OWN_BUFF_USED_CHANGE"};
    static constexpr vz::Event<> PAGODA_BOX_OPEN_NUM_CHANGE{"PAGODA_BOX_OPEN_NUM_CHANGE"};
    static constexpr vz::Event<> PAGODA_POINT_CHANGE{"PAGODA_POINT_CHANGE"};
    /// Whether a prize for a total of boxes can be claimed.
    static constexpr vz::Event<bool> PAGODA_REWARDS_RED_POINT_CHANGE{"PAGODA_REWARDS_RED_POINT_CHANGE"};

    static constexpr int64_t BOX_NOT_LOADED = -1; // the number of openings after a fight, until the box has been loaded

    /// The current floor, buffs, opponents and boxes.
    const msg::PagodaEnterRes& state() const { return state_; }
    const Prizes& getFloorRewards() const { return floorPrizes_; }
    const Prizes& getExtraRewards() const { return extraPrizes_; }
    int64_t getCurFloor() const { return std::max<int64_t>(1, state_.floor()); }
    int64_t getDifficulty() const { return std::max<int64_t>(1, state_.diff()); }

    void PagodaEnterReq() { send(msg::PagodaEnterReq()); }
    void PagodaBuyBuffReq() { send(msg::PagodaBuyBuffReq()); }
    void PagodaUseBuffReq(int64_t buff);
    void PagodaFightEnterReq() { send(msg::PagodaFightEnterReq()); }
    void PagodaFightFinishReq() { send(msg::PagodaFightFinishReq()); }
    void PagodaBoxReq(int64_t boxes) { ask(&msg::PagodaBoxReq::set_box_open_times, boxes); }
    void PagodaTotalBoxRewardReq(int64_t place) { ask(&msg::PagodaTotalBoxRewardReq::set_idx, place); }
    void PagodaFastPassReq() { send(msg::PagodaFastPassReq()); }
    void PagodaQuitBoxReq() { send(msg::PagodaQuitBoxReq()); }
    void PagodaChoiceReq(int64_t difficulty) { ask(&msg::PagodaChoiceReq::set_diff, difficulty); }

private:
    void query() override { PagodaEnterReq(); }
    void onPagodaEnterRes(const msg::PagodaEnterRes& reply);
    void onPagodaFightFinishRes(const msg::PagodaFightFinishRes& reply);
    void onPagodaQuitBoxRes(const msg::PagodaQuitBoxRes& reply);
    void setPoint(int64_t points);
    void setBoxOpenNum(int64_t openings);
    /// An empty list leaves the states unchanged.
    template<class List>
    void setRewardsState(const List& states);
    void lightDot();

    msg::PagodaEnterRes state_;
    Prizes floorPrizes_, extraPrizes_;
};
