#pragma once
#include "app/manager/events/fight.h"
#include "app/models/PayingModel.h"
#include "app/rules/pagoda.h"
#include "message/pagoda.pb.h"

/// The tower of a thousand lamps: how the climb stands, and every step of it. There is one at a time,
/// `app.paradiseModel`; it goes with the screen.
class ParadiseModel : public PayingModel
{
public:
    ParadiseModel();

    /// Asks how the climb stands; the screen opens with the answer.
    static void enter();
    /// The same after a fight, which stays until then.
    static void back(const FightExit& fight);

    vz::Events events;
    static constexpr vz::Event<> GET_PAGODA_VIEW_MAIN_INFO_EVENT{"GET_PAGODA_VIEW_MAIN_INFO_EVENT"};
    /// Challenges left, stars, wounds, buffs, boxes: what the panels show.
    static constexpr vz::Event<> PARADISE_CHANGED{"PARADISE_CHANGED"};
    static constexpr vz::Event<> UPDATE_AFTER_BUY_PARADISE_CHALLENGE_TIME{"UPDATE_AFTER_BUY_PARADISE_CHALLENGE_TIME"};
    static constexpr vz::Event<> PARADISE_ENTRY_TOWER_EVENT{"PARADISE_ENTRY_TOWER_EVENT"};
    static constexpr vz::Event<> PARADISE_TOWER_TO_NEXT_EVENT{"PARADISE_TOWER_TO_NEXT_EVENT"};
    static constexpr vz::Event<bool> GIVE_UP_FROM_TOWER_EVENT{"GIVE_UP_FROM_TOWER_EVENT"}; // opened a new chapter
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
    /// A sweep goes on: with what the step has brought.
    static constexpr vz::Event<Prizes> GET_SWEEP_VIEW_INFO_EVENT{"GET_SWEEP_VIEW_INFO_EVENT"};

    // --- how it stands
    const msg::PagodaEnterRes& getMainData() const { return data_; }
    const msg::PagodaClimb& climb() const { return data_.arg(); }
    int64_t status() const { return data_.status(); }
    /// None when the chapter isn't open yet.
    const msg::PagodaChapter* getChapterStatus(int64_t chapter) const;
    /// Those that are open, and the three after them.
    std::vector<const table::PagodaChapterInfo*> getChapterInfo() const;
    /// Where the player stands; none outside.
    const table::PagodaFloorInfo* floor() const;
    /// Floors of this climb can be skipped now.
    bool canSweep() const;
    /// What getting up again costs: the item and how much of it.
    std::pair<int64_t, int64_t> getReliveCost() const;
    /// The fight that led here was won: the figure still has to go up.
    bool takeVictory() { return std::exchange(hasWon_, false); }
    /// True once for each chapter that has opened.
    bool isNewChapter(int64_t chapter);

    // --- requests
    void requestMainInfo() { send(msg::PagodaEnterReq()); }
    void chapterEnterCall(int64_t chapter) { claim(&msg::PagodaChooseChapterReq::set_chapter_entry, chapter); }
    void requestChapterBox(int64_t chapter) { claim(&msg::PagodaChapterAwardReq::set_chapter_entry, chapter); }
    void requestBuyNum(int64_t climbs) { claim(&msg::PagodaBuyTimesReq::set_num, climbs); }
    void buySuperBox(int64_t id);
    /// To whatever the floor holds.
    void floorRenderCall();
    void challengeCall(int64_t difficulty) { claim(&msg::PagodaFightReq::set_diff, difficulty); }
    void costReliveCall() { claim(msg::PagodaReviveReq()); }
    void giveUpReliveCall() { claim(msg::PagodaNotReviveReq()); }
    void requestGiveUp() { claim(msg::PagodaGiveUpReq()); }
    void requestQuit() { claim(msg::PagodaQuitEventReq()); }
    void requestBoxOpenInfo(int64_t times) { claim(&msg::PagodaBoxReq::set_amount, times); }
    /// From 1.
    void requestBuyBuffInfo(int64_t place) { claim(&msg::PagodaBuffReq::set_index, place); }
    void requestCleanInfo() { claim(msg::PagodaCleanReq()); }
    void requestMultBoxOpenInfo(int64_t times) { claim(&msg::PagodaMultiBoxReq::set_amount, times); }
    void requestBuffInfo() { claim(msg::PagodaNextStepReq()); }
    void requestNextBuffInfo() { claim(msg::PagodaNextBuffReq()); }
    void requestAutoBuyBuffInfo() { claim(msg::PagodaAutoBuffReq()); }

private:
    void query() override { requestMainInfo(); }
    void entered(const msg::PagodaEnterRes& reply);
    void chose(const msg::PagodaChooseChapterRes& reply);
    void gaveUp(const msg::PagodaGiveUpRes& reply);
    void metEnemies(const msg::PagodaQueryEnemyRes& reply);
    void begun(const msg::PagodaFightRes& reply);
    void foundBox(const msg::PagodaQueryBoxRes& reply);
    void openedBox(const msg::PagodaBoxRes& reply);
    void claimed(const msg::PagodaChapterAwardRes& reply);
    void boughtBox(const msg::PagodaSuperBoxRes&, const msg::PagodaSuperBoxReq& asked);
    void starsChanged(const msg::PagodaChapterNotify& news);
    void boxesCame(const msg::PagodaSuperBoxNotify& news);
    /// Whatever the reply says of the climb.
    template<class Reply>
    void take(const Reply& reply);
    /// That, and then what has happened.
    template<class Reply>
    void takeAnd(const vz::Event<>& event);
    template<class Reply>
    void sweeps();
    Enemies getBossInfo(const table::PagodaFloorInfo& floor) const;
    msg::PagodaChapter* chapterOf(int64_t entry);
    msg::PagodaSuperBox* boxOf(int64_t id);

    msg::PagodaEnterRes data_;
    bool hasWon_ = false;
};
