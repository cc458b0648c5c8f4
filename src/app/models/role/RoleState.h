#pragma once
#include "app/models/RoleModel.h"
#include "app/models/heroes/Artifact.h"
#include "app/models/heroes/HeroModel.h"
#include "message/activity.pb.h"
#include "message/battle.pb.h"
#include "message/common.pb.h"
#include "message/crossteam.pb.h"
#include "message/login.pb.h"
#include "message/player.pb.h"
#include "message/rune.pb.h"
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

struct FightParam;

struct SimpleActivity
{
    int64_t ac_type;
    msg::ClientSimpleActivityInfo info;
};

struct TeamInvite
{
    std::string id; // id of the room
    int64_t created;
    msg::TeamInviteLeader leader;
};

/// The whole state of the player. At the day change the new `RoleModel` takes it over.
struct RoleState
{
    // The player
    msg::RoleInfo role;
    msg::RoleStats stats;
    std::optional<msg::DailyStats> daily;
    bool levelUpFlag = false; // a new level is being shown
    int64_t levelBefore = 0;  // level, energy and vitality before the last level-up
    int64_t energyBefore = 0;
    int64_t vitalityBefore = 0;
    int64_t serverOpenDays = 0;
    int64_t serverOpenTime = 0;
    bool canRecoverMissedPrizes = false;
    std::optional<std::set<int64_t>> blacklist;
    int homeBgStat = 0;

    // Items
    ById<OwnedItem> inventory;
    std::set<int64_t> lastChangedItems;
    std::map<int64_t, msg::OverdueItem> overdueItems;
    bool bagDot = false;
    ById<Artifact> artifacts;
    std::map<int64_t, std::vector<int64_t>> wornArtifacts; // ids by hero, in the order of equipping
    ById<msg::RuneRecord> runes;

    // Heroes
    ById<std::shared_ptr<HeroModel>> heroes;
    std::vector<std::shared_ptr<HeroModel>> previews; // heroes that the player can get for soul stones
    ById<HeroModel> heroesBefore;
    bool heroViewIsOpen = false;
    ById<msg::ElementSpriteRecord> spirits;
    ById<msg::ElementSpriteRecord> spiritsBefore;
    std::optional<int64_t> lastChangedSpirit;            // since the snapshot; its change isn't in `spiritsBefore` yet
    std::map<int64_t, std::vector<int64_t>> heroSpirits; // ids, in the order of equipping
    ById<msg::ElementJewelRecord> jewels;
    ById<msg::DragonCrystalRecord> crystals;
    ById<msg::DragonSoulRecord> dragonSouls;
    std::vector<int64_t> superPriorities;
    bool lineUpRequested = false;

    // Stages
    ById<msg::StageRecord> stages;
    ById<msg::ChapterRecord> chapters;
    ById<msg::DailyChapterRecord> dailyChapters;
    std::map<int64_t, ById<msg::DailyStageRecord>> dailyStages; // by chapter

    // Tasks
    ById<msg::TaskRecord> tasks;
    ById<msg::TaskRecord> specialTasks;
    ById<msg::CarnivalTaskData> carnivals;
    std::map<int64_t, int64_t> carnivalShop; // bought by day
    std::vector<msg::DipperTask> dipperTasks;
    std::vector<msg::DipperTask> prevDipperTasks;

    // Red dots
    std::map<std::string, int64_t, std::less<>> redDots;
    std::map<std::string, int64_t, std::less<>> activityDots;
    bool storeDotsCopied = false;
    std::set<int64_t> homeActivityDots;
    int64_t luckWishDot = 0;

    // Activities
    std::vector<msg::NActivityDrop> activityDrops;
    std::vector<SimpleActivity> simpleData;
    std::map<int64_t, bool> openFlags; // by function, for those that the operators switch
    ById<msg::DiscountActivity> discounts;
    std::optional<bool> eggIsOpen; // empty until the server has sent it
    std::optional<bool> tarotIsOpen;
    msg::ClientActivitySwitch tarotTime;
    std::optional<msg::ClientActivitySwitch> timedHero;
    bool timedHeroIsOpen = false;
    std::optional<msg::ClientActivitySwitch> heroTransform;
    std::optional<bool> loginIsOpen;
    std::vector<msg::LoginAccumulateData> loginAccumulate;
    std::vector<int64_t> monstersInBook; // those that the player has met
    std::optional<msg::FundQueryRes> fund;
    std::optional<msg::QueryPayBackPlayerRes> payBack;
    std::map<std::pair<int64_t, int64_t>, std::vector<TeamInvite>> teamInvites; // by kind and sub-kind, newest first

    std::shared_ptr<FightParam> report; // the replay that was requested

    // Snapshots, until `initLoadingData` applies them
    std::optional<msg::QueryMyselfRes> roleSnapshot;
    std::optional<msg::QueryMyselfHeroRes> heroSnapshot;
    std::optional<msg::QueryMyselfStageRes> stageSnapshot;
    std::optional<msg::QueryMyselfActivityRes> activitySnapshot;
    bool isInitSuccess = false; // from then on changes are announced

    // See `RoleModel::setIgnore`
    bool ignoresNotifications = false;
    std::optional<msg::ClientNotification> lastNotification;
    std::vector<msg::ClientNotification> earlyNotifications; // newer than the snapshots that aren't applied yet
};
