#pragma once
#include "app/models/RoleBase.h"
#include <set>

struct Artifact;
struct HeroPair;
struct SimpleActivity;
struct TeamInvite;

namespace msg {
class CarnivalShopQueryRes;
class CarnivalTaskData;
class ChapterRecord;
class ClientNotification;
class DailyChapterRecord;
class DailyStageRecord;
class DipperTask;
class DiscountActivity;
class DragonCrystalRecord;
class ElementJewelRecord;
class ElementSpriteRecord;
class ExploreBossBuyItemFightRes;
class FightReporterRes;
class FundQueryRes;
class GeneralTeamInviteNotify;
class GuildInfoChangeNotify;
class HeroGetNotify;
class InventoryItem;
class LoginAccumulateData;
class LotteryQueryRes;
class QueryMyselfActivityRes;
class QueryMyselfHeroRes;
class QueryMyselfRes;
class QueryMyselfStageRes;
class QueryPayBackPlayerRes;
class RoleInfo;
class RuneRecord;
class SetLineupRes;
class StageRecord;
class TalentUpgradeConfirmRes;
class TaskRecord;
}
namespace table {
class FriendshipInfo;
class HeroInfo;
}

/// Records of the player by entry or id. A map, so that pointers to them stay valid when it grows.
template<class Record>
using ById = std::map<int64_t, Record>;

/// The player's state, in one place: `app.roleModel`. Four messages fill it after signing in, the server's change
/// notifications keep it up to date, and events say what has changed. Each group below has a source file of its own in
/// `role/`.
class RoleModel : public RoleBase
{
public:
    RoleModel();
    explicit RoleModel(RoleState state);
    ~RoleModel() override;
    /// The state, for the model that takes this one's place.
    RoleState takeState();
    const RoleState& state() const;

    // --- loading
    void syncPacket(const msg::QueryMyselfRes& snapshot);
    void syncHeroPacket(const msg::QueryMyselfHeroRes& snapshot);
    void syncStagePacket(const msg::QueryMyselfStageRes& snapshot);
    void syncActivityPacket(const msg::QueryMyselfActivityRes& snapshot);
    /// Builds the state from the four snapshots, after signing in and on a new day.
    void initLoadingData(const std::function<void()>& done = {});
    bool isInitSuccess() const;
    /// Subscribes to one of `proto::SUB` while a screen needs it.
    void registerSocketNotify(int64_t kind);
    void unRegisterSocketNotify(int64_t kind);

    // --- notifications
    /// Applies the changes, then announces them to the screens.
    void dealNotification(const msg::ClientNotification& notification);
    /// While this is on, only changes of items are announced, but all are applied. Switching it off announces the last
    /// notification, and none before it. No screen uses this at present.
    void setIgnore(bool ignores);

    // --- player
    void setNickName(const std::string& name);
    void setAvatar(int64_t avatar);
    void setRoleFrame(int64_t frame);
    void setPlayerModel(int64_t model);
    int64_t getCreatedTime() const;
    /// Requests to rate the game that the player has answered, one bit for each.
    int64_t getCommented() const;
    void setCommented(int64_t bits);
    void setPhone(const std::string& phone);
    /// The most that a player can hold. Energy only refills up to `refillLimit`.
    static constexpr int64_t getMaxEnergy() { return 11111; }
    int64_t get_server_open_time() const;
    bool getLevelUpFlag() const;
    void setLevelUpFlag(bool flag);
    int getHomeBgStat() const;
    void setHomeBgStat(int stat);
    /// Counts one more swap of two heroes.
    void setTransferTimes();
    /// One-time markers, from 1. They are only ever set.
    void setCommonStatus(int64_t marker);
    bool getCommonStatus(int64_t marker) const;
    struct ArenaId
    {
        int64_t player = 0;
        bool isRobot = false;
    };
    static ArenaId getArenaIdByRuid(std::string_view ruid);
    struct PlayerBefore
    {
        int64_t level, power, energy; // `power` is his vitality
    };
    PlayerBefore getLastPlayerInfo() const;

    // --- inventory
    const ById<OwnedItem>& getInventory() const;
    std::vector<const OwnedItem*> getItemsByClassAndTag(int64_t itemClass, int64_t tag) const;
    const std::set<int64_t>& getLastChangedItemList() const;
    bool getBagRedStatus() const;
    void inventoryComposeReq(int64_t item, int64_t amount);
    /// A value that the device stores for this player.
    std::string getRoleItem(const std::string& key) const;
    void setRoleItem(const std::string& key, const std::string& value);

    // --- stages
    const ById<msg::StageRecord>& getStages() const;
    const ById<msg::ChapterRecord>& getChapters() const;
    ById<msg::DailyChapterRecord>& getDailyChapters();
    const std::map<int64_t, ById<msg::DailyStageRecord>>& getDailyStages() const;
    void updateChapterInfo(int64_t chapter, int box);
    void updateAfterGainBox(int64_t stage);
    void updateDailyChapterInfo(int64_t chapter, int64_t challenges, int64_t bought);
    void updateDailyStageInfo(int64_t stage);
    bool getDailyCanPlay() const;

    // --- heroes
    const ById<std::shared_ptr<HeroModel>>& getHeroList() const;
    const std::vector<std::shared_ptr<HeroModel>>& getNotOwnedHeroes() const;
    using Heroes = std::vector<HeroModel*>;
    /// The strongest first.
    Heroes getOrderHeroList() const;
    enum class Order { Strength, BondsFirst, SpritesFirst };
    /// The main line-up's heroes in front.
    Heroes getOrderHeroesData(Order order = Order::Strength) const;
    Heroes getAllHeroes() const;
    struct GhostStone
    {
        const table::HeroInfo* info;
        int64_t amount; // of soul stones
        bool canActive;
        bool isFetter;
    };
    /// Heroes that the player doesn't have and can get for soul stones ("ghost stones").
    std::vector<GhostStone> getGhostStone() const;
    bool isHeroView() const;
    void setHeroView(bool open);
    void setOldHeroList();
    using HeroPair = ::HeroPair;
    /// A hero at the last `setOldHeroList` and now, changed or not. Empty if the player didn't have him at both times.
    std::optional<HeroPair> getOneChangedHero(int64_t hero) const;
    std::vector<HeroPair> getChangedHeroes() const;
    void heroActiveReq(int64_t hero);
    void heroUpSpellReq(int64_t hero, int64_t spellIndex);
    void soulStoneConvertReq(int64_t godItem, int64_t soulItem, int64_t amount);
    /// Sends a request that makes a hero grow. The next notice of gained attributes names this `kind` (AttrStyleTYPE).
    void sendUpgrade(const Message& request, int kind, int64_t position = 0);

    // --- line-ups
    void setLineInfo(int64_t lineType, const Units& units, std::optional<int> team = {});
    int64_t getTeamSpellIndex() const;
    void setTeamSpellIndex(int64_t spell);
    Units getSuperSequence() const;
    struct LineUpLimit
    {
        int64_t now = 0, sinceLevel = 0, next = 0, nextLevel = 0;
    };
    /// How many heroes may fight at the player's level, and from which level on it is more.
    LineUpLimit getCanLineUpNum() const;
    /// Whether there is room for one more hero, in the main line-up or another.
    bool canHeroLineUp() const;
    bool canHeroLineUp(int64_t lineType) const;
    bool getLineUpReq() const;
    void setLineUpReq(bool requested);

    // --- bonds
    /// The heroes who share a bond ("fetter") with somebody in the main line-up.
    HeroEntries getLineHeroFetterInfo() const;
    bool isFetterHero(int64_t hero) const { return getLineHeroFetterInfo().contains(hero); }
    std::vector<const table::FriendshipInfo*> getFetterConfigByEntry(int64_t hero) const;
    /// Whether the goal of a friendship is reached. "Fetter" means a friendship in some names, a bond in others.
    bool getFetterStatusByConfig(const table::FriendshipInfo& friendship) const;
    /// Announces friendships whose goals the main line-up's heroes have just reached; with `hero` only his.
    void lineHeroFetterJudge(int64_t hero = 0) const;
    void ActiveFriendshipReq(int64_t hero, int64_t order);
    /// Raises a bond by one level.
    void FetterUpgradeReq(int64_t hero, int64_t bond);

    // --- equipment and artifacts
    using Artifacts = std::vector<const Artifact*>;
    const ById<Artifact>& getAllArtifacts() const;
    const Artifact* getArtifactById(int64_t id) const;
    Artifacts getArtifactByHeroEntry(int64_t hero) const;
    /// Artifacts that no hero wears, to choose from. Those that complete a bond of the hero come first.
    Artifacts getArtifacts(int64_t hero = 0) const;
    /// Unworn artifacts that were never refined, to be used up for others: by catalog, the least valuable first.
    Artifacts getAllArtifactsBySort() const;
    /// The least valuable of them that together give so much experience, at least one, or all if that isn't enough.
    /// Trained ones come last. Those of high quality are never chosen, except if they are only material.
    Artifacts chooseMaterials(int64_t experience) const;
    Artifacts getAllArtifactByHeroEntry(int64_t artifact) const;
    int64_t getArtifactCount(int64_t artifact) const;
    int64_t getCatalogArtifactCount(int64_t catalog) const;
    int64_t getQualityArtifactCount(int64_t quality) const;
    int64_t getAllArtifactCount() const;
    bool isHaveArtifactByCatalog(int64_t catalog) const { return catalog && getCatalogArtifactCount(catalog) > 0; }
    struct ArtifactStorage
    {
        int64_t unequipped, limit;
    };
    ArtifactStorage getUnEquipArtifacts() const;
    bool isArtifactCanCompose(int64_t artifact) const;
    bool isHaveArtifactCanCompose() const;
    /// The player's gems for artifacts.
    std::vector<const OwnedItem*> getAllFuwen() const;
    struct ReachedLevel
    {
        int64_t level, rest; // experience left over
    };
    /// The level that an artifact reaches with so much more experience, as far as the player's own level allows.
    ReachedLevel getMaxLevel(const Artifact& artifact, int64_t experience) const;
    /// The experience that an artifact needs to reach a level.
    static int64_t artifactLevelCost(int64_t level, int64_t quality);
    /// The experience that it gives to another artifact when it is used up for it.
    static int64_t artifactMaterialExp(const Artifact& artifact);
    int64_t getCommonEquipCurMaxLevel() const;
    int64_t getEquipUpLimitMaxLevelByPosition(int64_t position) const;
    struct RefineLimit
    {
        int64_t level, steps; // small steps within a level, where there are any
    };
    RefineLimit getEquipRefineLimitMaxLevelByPosition(int64_t position) const;
    RefineLimit getArtifactRefineLimitMaxLevelByPosition() const;
    /// How many levels in a row the player's gold pays for, at most five.
    int64_t getEquipCanUpLevelTimes(int64_t position, int64_t level) const;
    void heroEquipUpLevelReq(int64_t hero, int64_t position, int64_t level, int64_t item = 0, int64_t amount = 0);
    void HeroEquipUpqualityReq(int64_t hero, int64_t position);
    void HeroEquipRefineReq(int64_t hero, int64_t position, int64_t item, int64_t amount);
    void heroEquipUpgradeReq(int64_t hero, int64_t position);
    void heroEquipAwakenReq(int64_t hero, int64_t position);
    void ArtifactRefineReq(int64_t artifact, const std::vector<int64_t>& materials);
    const ById<msg::RuneRecord>& getRunes() const;
    void setOneRuneData(int64_t id, const msg::RuneRecord* rune = nullptr);

    // --- spirits, crystals, dragon souls
    const ById<msg::ElementSpriteRecord>& getElementSprites() const;
    /// All element spirits, as they were before the last change.
    const ById<msg::ElementSpriteRecord>& getOldElementSprites() const;
    std::vector<const msg::ElementSpriteRecord*> getHeroElementSprites(int64_t hero) const;
    const ById<msg::ElementJewelRecord>& getElementJewels() const;
    /// The jewels in a spirit, by slot.
    std::map<int64_t, const msg::ElementJewelRecord*> getSpriteElementJewels(int64_t spirit) const;
    int64_t getSpriteAbility(const msg::ElementSpriteRecord& spirit) const;
    const ById<msg::DragonCrystalRecord>& getDragonCrystals() const;
    void setDragonCrystalChanged(int64_t hole, int64_t crystal);
    void reloadDragonSoulInfo(const ById<msg::DragonSoulRecord>& souls);
    bool getDragonSoulRedPot() const;

    // --- red dots
    /// The red dot of a function; 0 for none, and while it is locked, unless `isCheckOpen` is false. What other values
    /// mean depends on the function.
    int64_t getRedPointState(int64_t function, bool isCheckOpen = true) const;
    void setRedPointState(int64_t function, int64_t state);
    /// Whether a hero of the main line-up can be upgraded, or a new one called.
    bool canHeroUpdate() const;
    int64_t activityDot(std::string_view key) const;
    enum class ActivityScreen { Hub = 1, Festival = 2 };
    bool isShowActivityRedPot(ActivityScreen screen) const;
    /// Hides the red dot outside of a store until there is something new.
    void closeStoreOutSideRedPoint(int64_t store);
    bool isActivityGiftPackOpen() const;
    /// Whether a page of the welfare hub (福利) has a red dot.
    bool getFuLiRedStatus() const;
    bool getActivityRedStatus() const;
    bool getVIPGiftRedStatus() const { return redDot("red_vip_gift") > 0 || redDot("red_vip_week_gift") > 0; }
    bool getStoreRedStatus() const;
    bool getFirstPayRedStatus() const;
    bool getActivityEggRedPot() const;
    bool getActivityLoginRedPot() const;
    bool getHonorSigninRedStatus() const { return redDot("red_honor_signin") > 0; }
    void queryRedPointReq();

    // --- tasks
    const ById<msg::TaskRecord>& getTasks() const;
    const ById<msg::TaskRecord>& getSpecialTasks() const;
    bool getSpecialTaskRedPot() const;
    /// Marks a task as claimed, or all claimable ones of a class.
    void markTaskClaimed(int64_t task);
    void markTasksClaimed(int64_t taskClass);
    const msg::CarnivalTaskData* getCarnivalByEntry(int64_t entry) const;
    void setCarnivalInfo(int64_t entry);
    const std::map<int64_t, int64_t>& getCarnivalShop() const;
    void setCarnivalShop(int64_t day, int64_t amount);
    void carnivalShopQueryReq(int64_t carnival);
    const std::vector<msg::DipperTask>& getDipperTasks() const;
    const std::vector<msg::DipperTask>& getPrevDipperTasks() const;
    int64_t getLastTalentEntry() const;
    void setLastTalentEntry(int64_t talent);

    // --- activities
    const std::vector<SimpleActivity>& getSimpleData() const;
    /// False for a timed activity that the operators don't let run now. True for all other functions.
    bool isRunningIfTimed(int64_t function) const;
    void updateFlag(int64_t function);
    /// The discount ("distance") that the operators give on a function, or null.
    const msg::DiscountActivity* getDistanceInfoByFuncId(int64_t function) const;
    const msg::ClientActivitySwitch& getTarotTime() const;
    bool getHomeUIActivityRed(int64_t function) const;
    void setHomeUIActivityRed(int64_t function, bool on);
    /// Notes and returns whether the draw for a hero of limited time ("limite god") is shown now.
    bool updateLimiteGodFlag();
    void setLimitedGodFlag(bool open);
    /// Whether there are missed prizes that the player can still get.
    bool getRecoveryFlag() const;
    void setRecoveryFlag(bool flag);
    void fundInfoReq();
    const std::optional<msg::FundQueryRes>& getFund() const;
    void markFundBought();
    void markFundClaimed(int tier);
    bool isShowFund() const;
    /// The prizes for signing in on several days.
    const std::vector<msg::LoginAccumulateData>& getLoginAccumulate() const;
    void markLoginClaimed(int64_t days);
    bool getFundRedPotState() const;
    /// Whether the growth fund is bought and one of its prizes can be claimed.
    bool canClaimFund() const;
    void payBackReq();
    void payBackAwardReq();
    const std::optional<msg::QueryPayBackPlayerRes>& getPayBack() const;
    /// Notes that no refund is left to claim.
    void setPayBack();
    /// The daily guess of three heroes.
    void reqLuckWish();
    int64_t getLuckWishRed() const;
    void setLuckWishRed(int64_t dot);
    const std::vector<TeamInvite>& getTeamInviteList(int64_t kind, int64_t subKind);
    void ignoreOneInviteTeam(int64_t kind, int64_t subKind, std::string_view room);
    int64_t getStoreFreeTimeByEntry(int64_t store) const;
    enum class Ladder { Open = 1, Rest = 2, OffSeason = 3 }; // it rests between the day's fighting hours
    Ladder getRealTimePVPState() const;
    const std::vector<int64_t>& getMonsterList() const;
    void gachaWeekHeroReq();

    // --- other requests
    void buyItem(int64_t item, int64_t amount);
    void syncSpellPointReq();
    void buySpellPointReq();
    void queryBuySpellPointReq();
    void phoneBindReq(const std::string& phone);

private:
    struct Changes;
    void listenToReplies();
    void listenToUpgradeReplies();
    void listenToRecords();
    void listenToNotices();
    void onFightReporterRes(const msg::FightReporterRes& reply);
    void onFightReporterRefused();

    void updateRoleInfo(const msg::RoleInfo& role);
    void updateRoleStats(const msg::RoleStats& stats);
    void setOldEnergyAndPower();
    void updateInventory(const google::protobuf::RepeatedPtrField<msg::InventoryItem>& items);
    void bagRedPointDeal();
    void applySnapshots();
    void applyStages(const msg::QueryMyselfStageRes& snapshot);
    void applyHeroes(const msg::QueryMyselfHeroRes& snapshot);
    void applyActivities(const msg::QueryMyselfActivityRes& snapshot);
    void updateTaskInfo(const google::protobuf::RepeatedPtrField<msg::TaskRecord>& tasks);
    void storeTask(const msg::TaskRecord& task);
    void taskRedPointDeal();
    void createNotOwnedHeroModel();
    void storeRedExtraDeal(const std::set<std::string>& changed);

    // One for each kind of notification. Events for the screens are collected in `Changes` and sent at the end.
    using Delta = msg::NotificationDelta;
    void apply(const Delta& delta, Changes& changes);
    void dispatchChanges(const Changes& changes) const;
    void playerChanged(const Delta& delta, Changes& changes);
    void playerStatsChanged(const Delta& delta);
    void dailyStatsChanged(const Delta& delta);
    void avatarFrameChange(const Delta& delta);
    void heroChanged(const Delta& delta, Changes& changes);
    void equipChanged(const Delta& delta, Changes& changes);
    void itemChanged(const Delta& delta, Changes& changes);
    void stageChanged(const Delta& delta);
    void chapterChanged(const Delta& delta);
    void dailyStageChanged(const Delta& delta);
    void redDotsChanged(const Delta& delta);
    void activityChanged(const Delta& delta);
    void taskChanged(const Delta& delta);
    void carnivalChanged(const Delta& delta);
    void dipperTaskChanged(const Delta& delta);
    void artifactChanged(const Delta& delta, Changes& changes);
    void fetterChanged(const Delta& delta);
    void elementJewelChanged(const Delta& delta);
    void elementSpriteChanged(const Delta& delta);
    void updateSpiritsBefore(int64_t spiritToChange);
    void dragonCrystalChanged(const Delta& delta);

    void onHeroGetNotify(const msg::HeroGetNotify& notice);
    void onGuildInfoChangeNotify(const msg::GuildInfoChangeNotify& notice);
    void onGeneralTeamInviteNotify(const msg::GeneralTeamInviteNotify& notice);
    void onSetLineupRes(const msg::SetLineupRes& reply);
    void onSetLineupRefused();
    void onCarnivalShopQueryRes(const msg::CarnivalShopQueryRes& reply);
    int64_t getCarnivalBegin() const;
    void onTalentUpgradeConfirmRes(const msg::TalentUpgradeConfirmRes& reply);
    void onExploreBossBuyItemFightRes(const msg::ExploreBossBuyItemFightRes& reply);
    void dealPayBack(const msg::QueryPayBackPlayerRes& reply);
    void dealLuckWish(const msg::LotteryQueryRes& reply);

    bool upgradesAllPieces_ = false; // the last upgrade of equipment was for all pieces of the hero
    struct
    {
        int64_t item = 0, amount = 0;
    } conversion_;
    FriendshipOpened friendship_{};
    bool bagChanged_ = false;
    bool tasksChanged_ = false;
};
