#pragma once
#include "app/manager/events/fight.h"
#include "app/models/PayingModel.h"
#include "app/rules/things.h"
#include "message/temple.pb.h"

/// The climb from hand to hand up the first lamplighter. `app.templeModel`, while its screen is there.
class TempleModel : public PayingModel
{
public:
    TempleModel();
    /// Asks where the player stands; the answer opens the screen.
    static void enter();
    /// The same after a fight, which stays until then.
    static void back(const FightExit& fight);

    vz::Events events;
    /// Another floor, box or number of quick passes.
    static constexpr vz::Event<> GET_TEMPLE_VIEW_SERDATA_EVENT{"GET_TEMPLE_VIEW_SERDATA_EVENT"};
    static constexpr vz::Event<msg::TempleRecordRes> OPEN_BUDHHATEMPLE_RECORD_PANEL{"OPEN_BUDHHATEMPLE_RECORD_PANEL"};
    /// The prizes of a quick pass, or out of a box.
    static constexpr vz::Event<Prizes> UPDATE_AFTER_GET_TEMPLE_BOSS_BOX{"UPDATE_AFTER_GET_TEMPLE_BOSS_BOX"};

    const msg::TempleQueryRes& getData() const { return data_; }
    int64_t getCostByTime() const; // of the next quick pass
    /// Whether the fight that led here was won, told once.
    std::optional<bool> takeEnding() { return std::exchange(ending_, std::nullopt); }
    /// What a floor's first win brings, then what every win does.
    static Prizes getAllRewards(int64_t floor);
    /// What twenty floors bring together, for every twenty.
    static std::vector<Prizes> getRewardInfosForRule();

    void requestRecordInfo() { send(msg::TempleRecordReq()); }
    void requestToChallenge() { claim(msg::TempleChallengeReq()); }
    void requestSweep() { claim(msg::TempleCleanReq()); }
    void requestGetBossBox() { claim(msg::TempleBoxReq()); }
    void requestBuyNum() { claim(msg::TempleBuyCleanReq()); }

private:
    void query() override { send(msg::TempleQueryReq()); }
    void entered(const msg::TempleQueryRes& reply);
    void fight(const msg::TempleChallengeRes& reply);
    void swept(const msg::TempleCleanRes& reply);
    void boxOpened(const msg::TempleBoxRes& reply);
    void bought(const msg::TempleBuyCleanRes& reply);

    msg::TempleQueryRes data_;
    std::optional<bool> ending_;
};
