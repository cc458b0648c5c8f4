#pragma once
#include "app/manager/events/fight.h"
#include "app/models/PayingModel.h"
#include "app/rules/pagoda.h"
#include "message/pagoda.pb.h"

/// The tower: the state of the climb, and all requests. Exists once, as `app.paradiseModel`, as long as its screen.
class ParadiseModel : public PayingModel
{
public:
    ParadiseModel();

    /// Loads the state; the screen opens with the reply.
    static void enter();
    /// The same after a fight; the battle stays on the screen until then.
    static void back(const FightExit& fight);

    vz::Events events;
    static constexpr vz::Event<> GET_PAGODA_VIEW_MAIN_INFO_EVENT{"GET_PAGODA_VIEW_MAIN_INFO_EVENT"};
    /// Something that the panels show has changed: challenges left, stars, health, buffs or boxes.
    static constexpr vz::Event<> PARADISE_CHANGED{"PARADISE_CHANGED"};
    static constexpr vz::Event<> UPDATE_AFTER_BUY_PARADISE_CHALLENGE_TIME{"UPDATE_AFTER_BUY_PARADISE_CHALLENGE_TIME"};
    static constexpr vz::Event<> PARADISE_ENTRY_TOWER_EVENT{"PARADISE_ENTRY_TOWER_EVENT"};
    static constexpr vz::Event<> PARADISE_TOWER_TO_NEXT_EVENT{"PARADISE_TOWER_TO_NEXT_EVENT"};
    static constexpr vz::Event<> GIVE_UP_FROM_TOWER_EVENT{"GIVE_UP_FROM_TOWER_EVENT"};
    using Enemies = std::vector<msg::ParadiseEnemyOption>;
    static constexpr vz::Event<Enemies> SHOW_PARADISE_ENERMY_INFO{"SHOW_PARADISE_ENERMY_INFO"};
    static constexpr vz::Event<> OPEN_FLOOR_BUFF_DETAIL_INFO_EVENT{"OPEN_FLOOR_BUFF_DETAIL_INFO_EVENT"};
    static constexpr vz::Event<Prizes> OPEN_FLOOR_BOX_DETAIL_INFO_EVENT{"OPEN_FLOOR_BOX_DETAIL_INFO_EVENT"};
    static constexpr vz::Event<> OPEN_PARADISE_RELIVE_TIP_CALL{"OPEN_PARADISE_RELIVE_TIP_CALL"};
    static constexpr vz::Event<> PARADISE_ROLE_COST_RELIVE_EVENT{"PARADISE_ROLE_COST_RELIVE_EVENT"};
    static constexpr vz::Event<> PARADISE_GIVE_UP_RELIVE_EVENT{"PARADISE_GIVE_UP_RELIVE_EVENT"};
    static constexpr vz::Event<> OPEN_PARADISE_BOX_DETAIL_PANEL{"OPEN_PARADISE_BOX_DETAIL_PANEL"};
    static constexpr vz::Event<Prizes> UPDATE_AFTER_BUY_SUPER_BOX_EVENT{"UPDATE_AFTER_BUY_SUPER_BOX_EVENT"};
    static constexpr vz::Event<Prizes> GET_PARADISE_CHAPTER_BOX_SUCCESS_EVENT{"GET_PARADISE_CHAPTER_BOX_SUCCESS_EVENT"};
    /// The prizes of the next step of a sweep.
    static constexpr vz::Event<Prizes> GET_SWEEP_VIEW_INFO_EVENT{"GET_SWEEP_VIEW_INFO_EVENT"};

    // --- state
    const msg::PagodaEnterRes& getMainData() const { return data_; }
    const msg::PagodaClimb& climb() const { return data_.arg(); }
    int64_t status() const { return data_.status(); }
    /// Whether the boxes or buffs of floors that were skipped are still ahead.
    bool isSweeping() const { return status() == paradise::BOXES || status() == paradise::BUFFS; }
    /// Whether the climb has ended: at the top, or after a defeat.
    bool isOver() const { return status() >= paradise::FIRST_TOP; }
    /// Null when the chapter isn't open yet.
    const msg::PagodaChapter* getChapterStatus(int64_t chapter) const;
    /// The open chapters and the next three.
    std::vector<const table::PagodaChapterInfo*> getChapterInfo() const;
    /// The player's floor; null outside of the tower.
    const table::PagodaFloorInfo* floor() const;
    bool canSweep() const;
    /// The price for reviving after a defeat: the item and the amount.
    std::pair<int64_t, int64_t> getReliveCost() const;
    /// Whether the fight before was won, so that the figure has to move up. True only once.
    bool takeVictory() { return std::exchange(hasWon_, false); }
    /// Notes on the device that the chapter has been announced. Returns false if it had been before.
    bool markAnnounced(int64_t chapter);

    // --- requests
    void requestMainInfo() { send(msg::PagodaEnterReq()); }
    void chapterEnterCall(int64_t chapter) { ask(&msg::PagodaChooseChapterReq::set_chapter_entry, chapter); }
    void requestChapterBox(int64_t chapter) { ask(&msg::PagodaChapterAwardReq::set_chapter_entry, chapter); }
    void requestBuyNum(int64_t climbs) { ask(&msg::PagodaBuyTimesReq::set_num, climbs); }
    void buySuperBox(int64_t id);
    /// Opens what is on the player's floor: a fight, a box or a buff.
    void floorRenderCall();
    void challengeCall(int64_t difficulty) { ask(&msg::PagodaFightReq::set_diff, difficulty); }
    void costReliveCall() { send(msg::PagodaReviveReq()); }
    void giveUpReliveCall() { send(msg::PagodaNotReviveReq()); }
    void requestGiveUp() { send(msg::PagodaGiveUpReq()); }  // leaves the tower
    void requestQuit() { send(msg::PagodaQuitEventReq()); } // leaves a floor with buffs or a box
    /// Pays for opening the floor's box so many times, and opens it.
    void requestBoxOpenInfo(int64_t times) { ask(&msg::PagodaBoxReq::set_amount, times); }
    /// `place` counts from 1.
    void requestBuyBuffInfo(int64_t place) { ask(&msg::PagodaBuffReq::set_index, place); }
    // A sweep skips the fights, opens their boxes, goes on to the buffs, and from each offer of buffs to the next.
    void requestCleanInfo() { send(msg::PagodaCleanReq()); }
    void requestMultBoxOpenInfo(int64_t times) { ask(&msg::PagodaMultiBoxReq::set_amount, times); }
    void requestBuffInfo() { send(msg::PagodaNextStepReq()); }
    void requestNextBuffInfo() { send(msg::PagodaNextBuffReq()); }
    void requestAutoBuyBuffInfo() { send(msg::PagodaAutoBuffReq()); }

private:
    void query() override { requestMainInfo(); }
    void onPagodaEnterRes(const msg::PagodaEnterRes& reply);
    void onPagodaChooseChapterRes(const msg::PagodaChooseChapterRes& reply);
    void onPagodaGiveUpRes(const msg::PagodaGiveUpRes& reply);
    void onPagodaQueryEnemyRes(const msg::PagodaQueryEnemyRes& reply);
    void onPagodaFightRes(const msg::PagodaFightRes& reply);
    void onPagodaQueryBoxRes(const msg::PagodaQueryBoxRes& reply);
    void onPagodaBoxRes(const msg::PagodaBoxRes& reply);
    void onPagodaChapterAwardRes(const msg::PagodaChapterAwardRes& reply);
    void onPagodaSuperBoxRes(const msg::PagodaSuperBoxRes&, const msg::PagodaSuperBoxReq& request);
    void onPagodaChapterNotify(const msg::PagodaChapterNotify& notice);
    void onPagodaSuperBoxNotify(const msg::PagodaSuperBoxNotify& notice);
    /// Updates the climb with the fields that a reply has.
    template<class Reply>
    void updateClimb(const Reply& reply);
    /// The same, then dispatches the event.
    template<class Reply>
    void applyAndDispatch(const vz::Event<>& event);
    template<class Reply>
    void listenToSweep();
    Enemies getBossInfo(const table::PagodaFloorInfo& floor) const;
    msg::PagodaChapter* chapterToChange(int64_t chapter);
    msg::PagodaSuperBox* boxOf(int64_t id);

    msg::PagodaEnterRes data_;
    bool hasWon_ = false;
};
