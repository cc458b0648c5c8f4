#pragma once
#include "app/manager/events/fight.h"
#include "app/models/PayingModel.h"
#include "app/rules/displayInfo.h"
#include "message/temple.pb.h"

/// The temple, an older mode: a climb floor by floor: `app.templeModel`, while its screen is open.
class TempleModel : public PayingModel
{
public:
    TempleModel();
    /// Loads the state; the screen opens with the reply.
    static void enter();
    /// The same after a fight; the battle stays on the screen until then.
    static void back(const FightExit& fight);

    vz::Events events;
    /// The floor, the box or the number of sweeps has changed.
    static constexpr vz::Event<> GET_TEMPLE_VIEW_SERDATA_EVENT{"GET_TEMPLE_VIEW_SERDATA_EVENT"};
    static constexpr vz::Event<msg::TempleRecordRes> OPEN_BUDHHATEMPLE_RECORD_PANEL{"OPEN_BUDHHATEMPLE_RECORD_PANEL"};
    /// The prizes of a sweep or a box.
    static constexpr vz::Event<Prizes> UPDATE_AFTER_GET_TEMPLE_BOSS_BOX{"UPDATE_AFTER_GET_TEMPLE_BOSS_BOX"};

    const msg::TempleQueryRes& getData() const { return data_; }
    int64_t getCostByTime() const; // the price of the next sweep
    /// Whether the fight before was won; empty without one. Returned only once.
    std::optional<bool> takeFightResult() { return std::exchange(hasWonFight_, std::nullopt); }
    /// The prizes of a floor: first those of the first win, then those of every win.
    static Prizes getAllRewards(int64_t floor);
    static constexpr int64_t FLOORS_PER_GROUP = 20;
    /// The total prizes of every twenty floors.
    static std::vector<Prizes> getRewardInfosForRule();

    void requestRecordInfo() { send(msg::TempleRecordReq()); }
    void requestToChallenge() { send(msg::TempleChallengeReq()); }
    void requestSweep() { send(msg::TempleCleanReq()); }
    void requestGetBossBox() { send(msg::TempleBoxReq()); }
    void requestBuyNum() { send(msg::TempleBuyCleanReq()); }

private:
    void query() override { send(msg::TempleQueryReq()); }
    void onTempleQueryRes(const msg::TempleQueryRes& reply);
    void onTempleChallengeRes(const msg::TempleChallengeRes& reply);
    void onTempleCleanRes(const msg::TempleCleanRes& reply);
    void onTempleBoxRes(const msg::TempleBoxRes& reply);
    void onTempleBuyCleanRes(const msg::TempleBuyCleanRes& reply);

    msg::TempleQueryRes data_;
    std::optional<bool> hasWonFight_;
};
