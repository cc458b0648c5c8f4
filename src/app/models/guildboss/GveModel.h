#pragma once
#include "app/manager/events/role.h"
#include "app/manager/screens/rankings.h"
#include "app/models/ModelBase.h"
#include "app/rules/displayInfo.h"
#include "app/rules/guildboss.h"
#include "message/guildboss.pb.h"

struct FightExit;

/// The guild's boss: its state and all requests. Belongs to the guild's model, so that it gets all notifications:
/// `app.GuildModel->gveModel()`.
class GveModel : public ModelBase
{
public:
    GveModel();

    vz::Events events;
    /// The whole state has been loaded. When no listener stops the event, the screen opens.
    static constexpr vz::Event<> GVE_ENTER_RES{"GVE_ENTER_RES"};
    /// Something has changed: the boss's health, who fights it, the fights left or the boxes.
    static constexpr vz::Event<> GVE_NOTIFY_VIEW{"GVE_NOTIFY_VIEW"};
    /// What members have found in a box of the boss.
    struct Box
    {
        int64_t stage = 0;
        int number = 1;
        std::vector<msg::GveKillBoxRecord> records = {};
        bool can_get = false;
    };
    static constexpr vz::Event<Box> PROGRESS_BOX_RES{"PROGRESS_BOX_RES"};
    static constexpr vz::Event<Prizes> SHOW_REWARD_PANEL{"SHOW_REWARD_PANEL"};

    // --- state
    const msg::GveEnterRes& getGveData() const { return data_; }
    int64_t getStage() const { return data_.stats().stage(); }
    /// Today's stage is OPEN or BEATEN. Stages before it are CLEARED if they were beaten today, else PAST.
    enum Stage : int { PAST, BEATEN, CLEARED = 3, LOCKED, OPEN };
    Stage getStageStats(int64_t stage) const;
    /// Whether the boxes of this stage can be opened.
    bool isTodayStage(int64_t stage) const;
    enum BoxState : int { READY = 1, CLAIMED, NOT_YET };
    BoxState getProgressBoxRecord(int64_t stage, int box) const;
    bool canGetProgressBox(int64_t stage) const;
    /// The stage's own box, which every member can claim once the guild has beaten the boss.
    BoxState getStageBox(int64_t stage) const;
    static int64_t getMonsterHp(int64_t stage) { return guildboss::healthOf(stage); }
    /// Whether another member is fighting the boss now.
    bool hasFighter() const;
    /// Whether another member's fight will probably finish the boss, so that a fight begun now would come too late.
    bool isLastHitNear() const;
    static bool isFightTimeEnabed();

    // --- requests
    /// Requests the state. The reply opens the screen at that stage, by default today's, and with these rankings if the
    /// player comes back from a duel.
    void gveEnterReq(int64_t stage = 0, const RankingReturn& rankings = {});
    void gveFightReq(int64_t stage) { ask(&msg::GveFightReq::set_stage, stage); }
    void gveGetStageBoxReq(int64_t stage) { ask(&msg::GveGetStageBoxReq::set_stage, stage); }
    /// `box` is 1 to 4 for the boxes along the health bar, or `guildboss::LAST_HIT_BOX`.
    void queryBox(int64_t stage, int box);
    /// Takes the prize under a lid, counted from 1.
    void openBox(int64_t stage, int box, int64_t lid);
    void buyGveTimesReq() { ask(&msg::GveBuyFightTimesReq::set_amount, 1); }
    void gveSetResetRuleReq(int64_t rule) { ask(&msg::GveSetResetRuleReq::set_rule, rule); }

private:
    void onGveEnterRes(const msg::GveEnterRes& reply);
    void onGveFightRes(const msg::GveFightRes& reply);
    void onGveGetStageBoxRes(const msg::GveGetStageBoxRes&, const msg::GveGetStageBoxReq& request);
    void onGveSetResetRuleRes(const msg::GveSetResetRuleRes&, const msg::GveSetResetRuleReq& request);
    void onGveBuyFightTimesRes(const msg::GveBuyFightTimesRes& reply);
    void onGveQueryProgressBoxRes(const msg::GveQueryProgressBoxRes& reply, const msg::GveQueryProgressBoxReq& request);
    void onGveQueryKillBoxRes(const msg::GveQueryKillBoxRes& reply, const msg::GveQueryKillBoxReq& request);
    void showBox(Box box, const google::protobuf::RepeatedPtrField<msg::GveKillBoxRecord>& records, bool canGet);
    template<class Reply, class Request>
    void onBoxOpened(const Reply&, const Request& request);
    template<class Request>
    void onBoxRefused(const Reply& reply);
    void update(const FieldValues& values);
    void onGveFightingNotify(const msg::GveFightingNotify& notice);

    msg::GveEnterRes data_;
    // With what the screen opens when the state arrives.
    int64_t stageToOpen_ = 0;
    RankingReturn rankingsToOpen_;
    // The model itself has asked for the state: the reply mustn't open a screen that the player has left.
    bool reloadsSilently_ = false;
};
