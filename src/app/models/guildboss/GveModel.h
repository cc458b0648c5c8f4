#pragma once
#include "app/manager/events/role.h"
#include "app/manager/screens/rankings.h"
#include "app/models/ModelBase.h"
#include "app/rules/guildboss.h"
#include "app/rules/things.h"
#include "message/guildboss.pb.h"

struct FightExit;

/// The lion whom the guild trains on: how he stands, and what the player does to him. Belongs to the guild's model, so
/// that it hears of him all along: `app.GuildModel->gveModel()`.
class GveModel : public ModelBase
{
public:
    GveModel();

    vz::Events events;
    /// Everything about him has come anew. Whoever stops it shows it; else the screen opens.
    static constexpr vz::Event<> GVE_ENTER_RES{"GVE_ENTER_RES"};
    /// Something has changed: his life, who fights him, fights left, boxes.
    static constexpr vz::Event<> GVE_NOTIFY_VIEW{"GVE_NOTIFY_VIEW"};
    /// What members have found in a box, or in that of the last blow.
    struct Box
    {
        int64_t stage = 0;
        int number = 1;
        std::vector<msg::GveKillBoxRecord> records = {};
        bool can_get = false;
    };
    static constexpr vz::Event<Box> PROGRESS_BOX_RES{"PROGRESS_BOX_RES"};
    static constexpr vz::Event<Prizes> SHOW_REWARD_PANEL{"SHOW_REWARD_PANEL"};

    // --- how he stands
    const msg::GveEnterRes& getGveData() const { return data_; }
    int64_t getStage() const { return data_.stats().stage(); }
    enum Stage : int { PAST, BEATEN, CLEARED = 3, LOCKED, OPEN };
    Stage getStageStats(int64_t stage) const;
    /// Its boxes can be opened.
    bool isTodayStage(int64_t stage) const;
    enum BoxState : int { READY = 1, CLAIMED, NOT_YET };
    BoxState getProgressBoxRecord(int64_t stage, int box) const;
    bool canGetProgressBox(int64_t stage) const;
    /// The prize for passing a lesson.
    BoxState getStageBox(int64_t stage) const;
    static int64_t getMonsterHp(int64_t stage) { return guildboss::healthOf(stage); }
    /// Somebody is about to strike the last blow. Whoever went in now would come too late.
    bool isLastBlow() const;
    static bool isFightTimeEnabed();

    // --- requests
    /// The screen opens with the answer, at that lesson.
    void gveEnterReq(int64_t stage = 0, const RankingReturn& rankings = {});
    void gveFightReq(int64_t stage) { askOnce(&msg::GveFightReq::set_stage, stage); }
    void gveGetStageBoxReq(int64_t stage) { askOnce(&msg::GveGetStageBoxReq::set_stage, stage); }
    /// Those from 1 to 4 along his life, or `guildboss::LAST_BLOW`.
    void queryBox(int64_t stage, int box);
    /// Under which lid, from 1.
    void openBox(int64_t stage, int box, int64_t lid);
    void buyGveTimesReq() { askOnce(&msg::GveBuyFightTimesReq::set_amount, 1); }
    void gveSetResetRuleReq(int64_t rule) { ask(&msg::GveSetResetRuleReq::set_rule, rule); }

private:
    void entered(const msg::GveEnterRes& reply);
    void begun(const msg::GveFightRes& reply);
    void passed(const msg::GveGetStageBoxRes&, const msg::GveGetStageBoxReq& asked);
    void ruled(const msg::GveSetResetRuleRes&, const msg::GveSetResetRuleReq& asked);
    void bought(const msg::GveBuyFightTimesRes& reply);
    void tellBox(const google::protobuf::RepeatedPtrField<msg::GveKillBoxRecord>& records, bool canGet);
    void markOpen();
    /// Also when somebody else was faster with a lid.
    void lookAgain() { queryBox(asked_.stage, asked_.number); }
    void update(const FieldValues& values);
    void showFighter(const msg::GveFightingNotify& notice);

    msg::GveEnterRes data_;
    // What the last requests were about.
    int64_t stage_ = 0;
    RankingReturn rankings_;
    Box asked_;
    bool looksAgain_ = false; // by itself, which opens no screen that the player has left
};
