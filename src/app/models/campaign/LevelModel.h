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

/// The campaign: its stages, how far the player has come, what its counts cost. `app.levelModel`
/// It keeps no progress of its own: that is the player's state.
class LevelModel : public ModelBase
{
public:
    enum Kind : int64_t { Normal = 1, Elite = 2, Daily = RES_DUNGEON_TYPE, Team = 9 };
    enum Status { Passed = 1, Current = 2, Locked = 3 };

    LevelModel();

    /// The fight that a challenge has begun.
    static FightParam fightOf(const msg::StageChallengeRes& reply);

    // --- stages and chapters
    std::optional<Stage> stage(int64_t entry) const;
    /// In the order of the road.
    std::vector<Stage> stagesOf(int64_t chapter) const;
    /// 0 for an entry that is no stage.
    int64_t getLevelTypeByStageEntry(int64_t stage) const;
    /// The furthest stage that the player may fight; of daily stages the furthest that he has won.
    int64_t getLastStageEntry(int64_t kind) const;
    /// The place of its chapter, from 1.
    int64_t getLastChapterIndex(int64_t kind) const;
    Status getStageStatus(int64_t stage, int64_t kind) const;
    int64_t starsOf(int64_t stage) const;

    /// What keeps the player from a stage.
    struct Lock
    {
        int64_t level = 0; // of the player, that it asks for
        int64_t stage = 0; // that he has to pass first
        explicit operator bool() const { return level || stage; }
    };
    Lock lockOf(const Stage& stage) const;
    /// How often a stage can still be fought today. Nothing: as often as the player likes.
    std::optional<int64_t> restTimes(const Stage& stage) const;
    bool canSweep(const Stage& stage) const;
    /// The lowest VIP level that may sweep daily stages; 0 when none may.
    int64_t getSweepVip() const;
    /// The furthest stage on which the player can find an item; 0 for none.
    int64_t stageWith(int64_t item, int64_t kind) const;
    /// The first one that has it, also when the player hasn't come that far.
    std::optional<Stage> firstStageWith(int64_t item, int64_t kind) const;

    /// Passed stages with a story to be seen again.
    std::vector<Stage> getUnLockStoryInfo() const;

    // --- daily resources
    /// The chapter that the campaign screen shows, or showed last.
    int64_t curChapterEntry = 0;
    static bool isChapterOpen(int64_t chapter);
    /// Those that are open today first.
    std::vector<const table::DailyChapterInfo*> getDailyChapterInfo() const;
    int64_t getLastDailyStageEntry(int64_t chapter) const;
    Status getDailyStageStatus(int64_t stage) const;
    bool isWonOnce(int64_t dailyStage) const;
    /// The count of challenges in the chapter that is shown; -1 before the player's state is there.
    int64_t getDailyChallengeTime() const;
    /// Challenges of the chapter that is shown: how many more it can hold, and how many were bought today.
    int64_t dailyRoom() const;
    int64_t dailyBought() const;

    // --- new chapters
    int64_t getLastTipIndex(int64_t kind) const;
    void setLastTipIndex(int64_t chapterIndex, int64_t kind);
    /// Tells once of each.
    void newChapterOpenTipCall(int64_t kind);

    // --- team stages
    enum class TeamStageOpen { Open = 0, FunctionLocked = 1, NotYet = 2, LevelTooLow = 3, Unknown = 99 };
    bool conditionsTestTeam() const;
    /// 0: all of them are open.
    int64_t getTeamLastStageEntry() const;
    TeamStageOpen testTeamStageOpen(int64_t stage) const;
    /// Its first win is still ahead.
    bool isTeamLevelFrist(int64_t stage) const;
    void requestTeamInfo() { send(msg::TeamInfoReq()); }
    /// Nothing before the first answer.
    std::optional<msg::TeamInfoRes> teamInfo;

    // --- requests
    /// Leads to the battle screen when the server allows it.
    void requestChallenges(const Stage& stage);
    void requestRecentPassInfo(int64_t stage) { askOnce(&msg::StageRecordReq::set_stage_entry, stage); }
    /// The item is one that the player collects: the sweeps end when he has that much more of it.
    void requestSweepReward(const Stage& stage, int64_t times, int64_t item = 0, int64_t amount = 0);
    int64_t getCostForReset(int64_t reset) const;
    void requestRest(int64_t stage);
    void requestGainStarBox(int64_t chapter, int64_t box);
    void requestOneGetBoxs(int64_t chapter);
    void requestDailyBuyTimes(int64_t chapter, int64_t times);

private:
    void startStage(int64_t stage);
    void fight(const msg::StageChallengeRes& reply);
    void fought(const FightEnd& end);
    void fightDaily(const msg::DailyStageChallengeRes& reply);
    void swept(const msg::StageCleanRes& reply);
    void dailySwept(const msg::DailyStageCleanRes& reply);
    void timesBought(const msg::DailyChapterBuyCntRes& reply);
    void boxTaken(const msg::StageChapterRewardRes& reply);
    void boxesTaken(const msg::StageBoxOnekeyRes& reply);
    void teamChanged(const msg::TeamInfoRes& reply);
    void teamFightsBought(const msg::TeamBuyChallengeRes& reply);
};
