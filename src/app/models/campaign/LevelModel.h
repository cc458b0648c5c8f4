#pragma once
#include "app/manager/constants/fights.h"
#include "app/models/ModelBase.h"
#include "app/models/campaign/Stage.h"
#include "message/campaign.pb.h"
#include "message/team.pb.h"
#include <optional>

struct FightEnd;
struct FightParam;
namespace table {
class ChapterInfo;
class DailyChapterInfo;
class TeamstageInfo;
}

/// The campaign: its stages, what is unlocked, prices and limits: `app.levelModel`. It stores no progress; that is part
/// of the player's state.
class LevelModel : public ModelBase
{
public:
    enum Kind : int64_t { Normal = 1, Elite = 2, Daily = RES_DUNGEON_TYPE, Team = 9 };
    enum Status { Passed = 1, Current = 2, Locked = 3 };

    LevelModel();

    static FightParam fightOf(const msg::StageChallengeRes& reply);

    // --- stages and chapters
    std::optional<Stage> stage(int64_t entry) const;
    std::vector<Stage> stagesOf(int64_t chapter) const;
    /// The kind of a stage; 0 for an unknown entry.
    int64_t getLevelTypeByStageEntry(int64_t stage) const;
    /// The furthest stage that the player may fight; for daily stages, the furthest that the player has won.
    int64_t getLastStageEntry(int64_t kind) const;
    /// The position of that stage's chapter, from 1.
    int64_t getLastChapterIndex(int64_t kind) const;
    Status getStageStatus(int64_t stage, int64_t kind) const;
    int64_t starsOf(int64_t stage) const;

    /// Why the player can't enter a stage yet. False when nothing is missing.
    struct Lock
    {
        int64_t level = 0; // the player level that it requires
        int64_t stage = 0; // the stage that must be passed first
        explicit operator bool() const { return level || stage; }
    };
    Lock lockOf(const Stage& stage) const;
    /// How often a stage can still be fought today; empty: no limit.
    std::optional<int64_t> restTimes(const Stage& stage) const;
    bool canSweep(const Stage& stage) const;
    /// The lowest VIP level that may sweep daily stages; 0 when none may.
    int64_t getSweepVip() const;
    /// The stage that brings most of an item, of those that the player has reached; 0 for none. Of equal ones it takes
    /// one from the furthest chapter, if possible one that can be swept. Locked ones, and those without any tries left
    /// today, only count if no other has the item.
    int64_t reachedStageWith(int64_t item, int64_t kind) const;
    /// The first stage that drops the item, whether the player has reached it or not.
    std::optional<Stage> firstStageWith(int64_t item, int64_t kind) const;

    /// Passed stages whose stories can be watched again.
    std::vector<Stage> getUnLockStoryInfo() const;

    // --- daily resources
    /// The chapter that the campaign screen shows, or showed last.
    int64_t curChapterEntry = 0;
    static bool isChapterOpen(int64_t chapter);
    /// Chapters that are open today come first.
    std::vector<const table::DailyChapterInfo*> getDailyChapterInfo() const;
    int64_t getLastDailyStageEntry(int64_t chapter) const;
    Status getDailyStageStatus(int64_t stage) const;
    bool isWonOnce(int64_t dailyStage) const;
    /// Challenges left in the chapter that is shown; -1 until the player's state is loaded.
    int64_t getDailyChallengeTime() const;
    /// How many challenges can be bought until that chapter is full, and how many were bought today.
    int64_t dailyRoom() const;
    int64_t dailyBought() const;

    // --- new chapters
    int64_t getLastTipIndex(int64_t kind) const; // of the latest chapter that was announced
    void setLastTipIndex(int64_t chapterIndex, int64_t kind);
    /// Announces the latest normal or elite chapter, once on each device.
    void newChapterOpenTipCall(int64_t kind);

    // --- team stages
    enum class TeamStageOpen { Open = 0, FunctionLocked = 1, NotYet = 2, LevelTooLow = 3, Unknown = 99 };
    bool conditionsTestTeam() const;
    /// The furthest team stage that is open; 0: all of them.
    int64_t getTeamLastStageEntry() const;
    TeamStageOpen testTeamStageOpen(int64_t stage) const;
    /// Whether the player hasn't won the stage yet.
    bool isTeamLevelFrist(int64_t stage) const;
    void requestTeamInfo() { send(msg::TeamInfoReq()); }
    /// Empty until the server has answered.
    std::optional<msg::TeamInfoRes> teamInfo;
    std::string lastTeamReport; // of the latest fight that the team's screen has shown

    // --- requests
    /// Asks the server for a fight; the battle screen opens with its reply.
    void requestChallenges(const Stage& stage);
    /// Asks who has cleared a stage.
    void requestRecentPassInfo(int64_t stage) { sendOnce(&msg::StageRecordReq::set_stage_entry, stage); }
    /// Sweeps a stage. With `item`, the sweeps end as soon as they have brought that `amount` of it.
    void requestSweepReward(const Stage& stage, int64_t times, int64_t item = 0, int64_t amount = 0);
    int64_t getCostForReset(int64_t reset) const;
    /// Buys more fights of a stage for today.
    void requestRest(int64_t stage);
    void requestGainStarBox(int64_t chapter, int64_t box);
    void requestOneGetBoxs(int64_t chapter); // opens all its star boxes
    void requestDailyBuyTimes(int64_t chapter, int64_t times);

private:
    void startStage(int64_t stage);
    void onStageChallengeRes(const msg::StageChallengeRes& reply);
    void onFightEnd(const FightEnd& end);
    void onDailyStageChallengeRes(const msg::DailyStageChallengeRes& reply);
    void onStageCleanRes(const msg::StageCleanRes& reply);
    void onDailyStageCleanRes(const msg::DailyStageCleanRes& reply);
    void onDailyChapterBuyCntRes(const msg::DailyChapterBuyCntRes& reply);
    void onStageChapterRewardRes(const msg::StageChapterRewardRes& reply);
    void onStageBoxOnekeyRes(const msg::StageBoxOnekeyRes& reply);
    void onTeamInfoRes(const msg::TeamInfoRes& reply);
    void onTeamBuyChallengeRes(const msg::TeamBuyChallengeRes& reply);
};
