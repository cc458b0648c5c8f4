#pragma once
#include "app/manager/events/role.h"
#include "app/models/ModelBase.h"
#include "app/rules/displayInfo.h"
#include <map>
#include <optional>

class HeroModel;
struct FightParam;
struct RoleState;

namespace msg {
class DailyStats;
class FightResult;
class RoleStats;
}
namespace table {
class Function;
class ItemInfo;
}

struct OwnedItem
{
    int64_t entry = 0;
    int64_t amount = 0;
    const table::ItemInfo* info = nullptr; // null for an item that the tables don't have
};

/// What most features need to know about the player: `app.role()`. For everything else include `RoleModel`.
class RoleBase : public ModelBase
{
public:
    explicit RoleBase(RoleState state);
    ~RoleBase() override;

    // --- player
    int64_t getRoleId() const;
    const std::string& getRoleGuid() const;
    int64_t getDistrict() const;
    /// The key under which the device stores what belongs to this player.
    std::string getRoleIDAndDistrict() const;
    const std::string& getServerName() const;
    const std::string& getNickName() const;
    int64_t getAvatar() const;
    int64_t getRoleFrame() const;
    int64_t getPlayerModel() const;
    int64_t getRoleLevel() const;
    int64_t getRoleExp() const;
    int64_t getVip() const;
    int64_t getVipExp() const;
    int64_t getTotalAbility() const;
    int64_t getRoleCreatedDays() const;
    const std::string& getPhone() const;
    int64_t getServerOpenDays() const;
    int64_t getGold() const;
    int64_t getDiamond() const;
    int64_t getEnergy() const;
    int64_t getVitality() const;
    int64_t getSpellPoint() const;
    msg::RoleStats& getRoleStats();
    /// Empty before the first snapshot.
    const msg::DailyStats& getDailyStats() const;
    bool isInGuild() const;
    bool equalGuid(std::string_view guid) const;
    bool equalGuildId(std::string_view guid) const;
    /// The value of a privilege at the player's VIP level, and at the highest.
    double getVipTimes(int64_t privilege) const;
    double getVipMaxTimes(int64_t privilege) const;

    // --- inventory
    /// What the player has of an item; null if he never had it. The tables' function of the same name describes the
    /// item itself.
    const OwnedItem* getItemInfoByEntry(int64_t entry) const;
    int64_t getItemNum(int64_t entry) const;
    /// What a drop can give at the player's level: each item once, in the order of first appearance.
    Prizes getItemsByDropId(int64_t drop) const;
    /// Adds up the amounts, so that each item appears once.
    static Prizes merged(const Prizes& prizes);

    // --- stages
    /// Whether the stage is passed; without a stage (0), the elite stage. True when both are 0.
    bool getStageStatusByEntry(int64_t stage, int64_t eliteStage) const;
    bool hasCleared(int64_t stage) const { return getStageStatusByEntry(stage, 0); }

    // --- heroes
    int64_t getHeroCount() const;
    HeroModel* getHeroByHeroEntry(int64_t hero) const;
    HeroModel* getNotOwnedHeroByEntry(int64_t hero) const;
    /// The owned hero, or the preview.
    HeroModel* getHeroModeByEntry(int64_t hero) const;
    /// Whether the player has the hero. With `saysIfNot` a message says so when not.
    bool heroOwnedFlagJudge(int64_t hero, bool saysIfNot = false) const;

    // --- replays
    /// Loads a stored fight and plays it. `like` has what the report lacks, such as the prizes and the screen to return
    /// to.
    void reportFight(const std::vector<std::string>& reports, int64_t stage, const FightParam& like);
    /// Plays results that the client still has, without a request.
    void replayFight(const std::vector<msg::FightResult>& results, const FightParam& like);

    // --- line-ups
    using Units = std::vector<int64_t>; // six hero entries, 0 = empty
    /// The main line-up, or that of another kind of fight.
    Units getLineInfo() const { return mainLineup(); }
    Units getLineInfo(int64_t lineType, std::optional<int> team = {}, bool fillFromMain = false) const;
    bool isLineHero(int64_t hero) const;

    // --- unlocking
    struct Unlock
    {
        bool isOpen = false;
        std::string lockText;
        int64_t level = 0; // the player level that unlocks it
        explicit operator bool() const { return isOpen; }
    };
    enum LockHint { TellNothing = 0, TellIfLocked = 1, PreviewIfLocked = 2, TellAndPreviewIfLocked = 3 };
    /// Whether the player may use a function. When not, `tell` decides whether a message says why and a panel shows
    /// what the function offers.
    Unlock conditionsTest(int64_t function, LockHint tell = TellAndPreviewIfLocked) const;
    bool isOpen(int64_t function) const { return conditionsTest(function, TellNothing).isOpen; }
    std::string getFunctionLockText(const table::Function* function) const;
    /// Nine days after the server opened, the second ranking takes the place of the first.
    bool isNextWeek() const;
    /// Whether the operators have closed the function.
    bool isFunctionBlack(int64_t function) const;

    // --- red dots
    int64_t redDot(std::string_view key) const;
    int64_t redDot(int64_t function) const { return redDot(std::to_string(function)); }

    // --- activities
    /// Whether an activity of the operators opens the function, as `updateFlag` last found.
    bool getFlag(int64_t function) const;
    /// The factor by which an activity multiplies prizes of this kind now.
    int64_t getActivityDropValueByType(int64_t kind) const;

protected:
    std::vector<int64_t> mainLineup() const;
    std::string getLineKey(int64_t lineType, std::optional<int> team) const;

    std::unique_ptr<RoleState> ownedState_;
    RoleState& state_ = *ownedState_;
    HeroEntries lineHeroes_;
};
