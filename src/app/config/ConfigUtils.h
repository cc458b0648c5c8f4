#pragma once
#include "app/config/Configs.h"
#include "app/config/Setting.h"
#include "app/config/Template.h"
#include <map>

namespace table {
class ActivityTaskInfo;
class ArtifactInfo;
class ArtifactLevelup;
class ArtifactRefine;
class AttributeInfo;
class BattleBuild;
class BountyInfo;
class ChampionshipScoreLevel;
class ChapterInfo;
class DailyChapterInfo;
class DailyStageInfo;
class DipperAccelerateInfo;
class DipperChestInfo;
class DipperLevelInfo;
class DipperPrizePoolInfo;
class DragonCrystalInfo;
class DragonCrystalLevelUp;
class DragonCrystalStarUp;
class DragonSoul;
class DragonSoulUpgrade;
class DropBase;
class DropSelect;
class DungeonProgress;
class ElementBook;
class ElementJewel;
class ElementSprite;
class ElementSpriteExtraAttr;
class ElementSpriteLevel;
class EquipAwakenInfo;
class EquipInfo;
class EquipLevelupCost;
class EquipRefineNormalInfo;
class EquipRefineSpecialInfo;
class EquipUpqualityInfo;
class ExploreDropInfo;
class ExploreEventInfo;
class Expression;
class FetterInfo;
class FetterUpgradeInfo;
class FriendshipInfo;
class Function;
class GachaInfo;
class GiftPacksActivityRecharge;
class GlobalTimedHeroInfo;
class GuildBadgeInfo;
class GuildExchangeInfo;
class GuildJobInfo;
class GuildLevelInfo;
class GuildNpcInfo;
class GuildRedPacketsInfo;
class GuildTechLevelup;
class GveInfo;
class GvePoolInfo;
class HeroAdvanceInfo;
class HeroInfo;
class HeroLevelup;
class HeroModelInfo;
class HeroQualityInfo;
class HeroSpellInfo;
class HeroStarInfo;
class HeroUpgrade;
class ItemAttrInfo;
class ItemCompose;
class ItemInfo;
class MallGoodsInfo;
class MasterInfo;
class MineInfo;
class MineralInfo;
class MiningLadder;
class ModelHeight;
class NewPlayerGuideInfo;
class NoticeInfo;
class NpcGroupInfo;
class NpcInfo;
class PagodaFloorInfo;
class PlayerLevelup;
class PokedexHero;
class PokedexNpc;
class RecommendHeroInfo;
class RelicTaskInfo;
class ResourceGetbackInfo;
class SpellInfo;
class SpellInitiativeEffect;
class SpellTeamUpgrade;
class StageInfo;
class StageInfoScene;
class StoreGoodsInfo;
class StoreInfo;
class StoryStageInfo;
class TalentAttrMax;
class TalentInfo;
class TalentTreeInfo;
class TalentUpgradeCost;
class TaskInfo;
class TeamstageInfo;
class TimedHeroInfo;
class TowerBuff;
class TowerProgress;
class TransportGoodsInfo;
class TransportGoodsLevelNum;
class TrialsInfo;
class Variables;
class VipInfo;
class WeaponAwakenInfo;
}

/// Finds rows of the data tables. Rows are shared and never freed; copy one to change it. The columns are described in
/// the header of the feature, such as "table/items.pb.h".
///
///     auto floor = tables().row<table::TowerProgress>(progress);         // one row, or nothing
///     for (auto& trial : tables().rows<table::TrialsInfo>("class", 2))   // several, or none
///
/// New tables only need these functions. The getters below are older names for the same.
class ConfigUtils
{
public:
    explicit ConfigUtils(Configs& configs) : configs_(configs) {}

    /// A whole table in the order of its file.
    template<class Row>
    Rows<Row> getTable()
    {
        const Table* table = configs_.table(*Row::descriptor());
        return table ? table->rows<Row>() : Rows<Row>();
    }
    /// The row with this key, or null: row<table::HeroUpgrade>(hero, grade). A table may have several keys: this uses
    /// the first that has as many columns as there are values.
    template<class Row, class... Values>
    const Row* row(const Values&... key)
    {
        const Table* table = configs_.table(*Row::descriptor());
        return table ? table->row<Row>({Key(key)...}) : nullptr;
    }
    /// All rows with this value in a column. The column has to be declared as a key or list in the table's definition.
    template<class Row>
    Rows<Row> rows(std::string_view column, Key value)
    {
        const Table* table = configs_.table(*Row::descriptor());
        return table ? table->rows<Row>(column, value) : Rows<Row>();
    }
    /// Loads a table unless it is already loaded. The login screen loads one in each step of its progress bar.
    bool loadConfigData(std::string_view name) { return configs_.loadLuaByProto(name); }

    // Texts and settings

    /// Empty when the language has no such text. The arguments replace the placeholders %{1}, %{2} and so on.
    std::optional<std::string> getLangText(Key id, const TextArguments& arguments = {});
    /// A text that contains JSON, with the arguments filled into its strings.
    nlohmann::json getLangJson(Key id, const TextArguments& arguments = {});
    Setting getVariable(std::string_view key);
    /// The setting's whole row; null when there is no such setting.
    const table::Variables* getVariableSafe(std::string_view key);

    // Functions and the tutorial
    const table::Function* getFunctionByEntry(Key entry);
    Rows<table::Function> getFunctionByPosType(Key place);
    Rows<table::Function> getFunctionByRoleLevel(Key playerLevel);
    const table::NewPlayerGuideInfo* getNewPlayerGuideInfo(Key id);
    const table::NewPlayerGuideInfo* getNewPlayerGuideInfoByIndex(Key index);
    Rows<table::NewPlayerGuideInfo> getNewPlayerGuideByIssupple(Key issupple);

    // The player
    const table::PlayerLevelup* getPlayerInfo(Key level);
    const table::VipInfo* getVipInfo(Key entry);
    Rows<table::VipInfo> getAllVipInfo();
    const table::ActivityTaskInfo* getActivityTaskInfo(Key entry);
    const table::TaskInfo* getTaskInfo(Key entry);
    const table::NoticeInfo* getNoticeInfo(Key entry);
    Rows<table::ResourceGetbackInfo> getResourceRegainInfo();

    // Items and drops
    const table::ItemInfo* getItemInfoByEntry(Key entry);
    Rows<table::ItemInfo> getItemInfoByClass(Key itemClass);
    const table::ItemCompose* getItemCompose(Key itemId);
    const table::ItemAttrInfo* getItemAttrInfo(Key entry);
    Rows<table::DropSelect> getDropSelectInfoByRefer(Key refer);

    // Heroes
    const table::HeroInfo* getHeroInfoByEntry(Key entry);
    const table::HeroModelInfo* getHeroModelInfo(Key entry);
    const table::ModelHeight* getModelHeight(Key heroEntry);
    Rows<table::RecommendHeroInfo> getRecommendHeroInfo(Key groupSpell);
    Rows<table::FriendshipInfo> getFriendShipInfoByEntry(Key heroEntry);
    const table::AttributeInfo* getAttributeInfoById(Key attrId);
    Rows<table::AttributeInfo> getAttributeList();
    const table::HeroLevelup* getHeroLevelUpByLevel(Key level);
    Rows<table::HeroLevelup> getHeroLevelUpInfo();
    const table::HeroAdvanceInfo* getAdvanceByLevel(Key level);
    const table::HeroQualityInfo* getHeroQualityInfo(Key heroEntry, Key quality);
    const table::HeroStarInfo* getHeroStarInfo(Key star, Key level);
    const table::HeroUpgrade* getHeroUpgradeInfo(Key heroEntry, Key grade);
    Rows<table::HeroUpgrade> getHeroUpgradeByEntry(Key heroEntry);
    Rows<table::WeaponAwakenInfo> getWeaponAwakenConfigByEntry(Key entry);
    const table::WeaponAwakenInfo* getWeaponAwakenConfigByEntry(Key entry, Key level);

    // Spells, fights and monsters
    const table::SpellInfo* getSpellInfoByEntry(Key entry);
    Rows<table::SpellInitiativeEffect> getSpellInitiativeEffect(Key spellId);
    const table::SpellInitiativeEffect* getSpellInitiativeEffectByEntry(Key entry);
    Rows<table::SpellTeamUpgrade> getSpellTeamUpgrade(Key spellId);
    const table::SpellTeamUpgrade* getSpellTeamUpgradeWithLevel(Key spellId, Key level);
    const table::HeroSpellInfo* getHeroSpellInfo(Key entry);
    const table::Expression* getExpression(Key entry);
    const table::BattleBuild* getBattleBuildById(Key id);
    const table::NpcInfo* getNpcInfoByNpcEntry(Key entry);
    const table::NpcGroupInfo* getNpcGroupInfo(Key entry);

    // Equipment and artifacts
    const table::EquipInfo* getEquipInfoByEntry(Key entry);
    const table::EquipLevelupCost* getEquipLevelUpCost(Key position, Key level);
    Rows<table::EquipLevelupCost> getEquipIntensifyConfig(Key position);
    const table::EquipUpqualityInfo* getEquipQualityConfig(Key position, Key quality);
    Rows<table::EquipUpqualityInfo> getEquipQualityConfig(Key position);
    const table::EquipAwakenInfo* getEquipAwakenConfigByPosition(Key position, Key level);
    Rows<table::EquipAwakenInfo> getEquipAwakenConfigByPosition(Key position);
    const table::EquipRefineNormalInfo* getEquipNormalRefineConfig(Key position, Key level);
    Rows<table::EquipRefineNormalInfo> getEquipNormalRefineConfig(Key position);
    const table::ArtifactInfo* getArtifactInfo(Key entry);
    Rows<table::ArtifactInfo> getArtifactInfoByQuality(Key quality);
    const table::ArtifactRefine* getArtifactRefineByLevel(Key artifactEntry, Key level);

    // Talents
    const table::TalentInfo* getTalent(Key entry);
    Rows<table::TalentInfo> getTalentInfo(Key book);
    Rows<table::TalentTreeInfo> getTalentTreeInfo();
    const table::TalentTreeInfo* getTalentTreeInfo(Key entry);
    Rows<table::TalentUpgradeCost> getTalentUpgradeCostByVocationId(Key vocationId);
    Rows<table::TalentAttrMax> getTalentMaxByVocationId(Key vocationId);

    // Dragon souls and crystals, element spirits
    const table::DragonSoul* getDragonSoulInfoByLevel(Key entry, Key dragonSoulLevel);
    const table::DragonSoulUpgrade* getDragonSoulUpgradeInfoByLevel(Key entry, Key dragonSoulLevel);
    Rows<table::DragonCrystalInfo> getDragonCrystalInfo();
    const table::DragonCrystalInfo* getDragonCrystalInfoByEntry(Key entry);
    const table::DragonCrystalLevelUp* getDragonCrystalLevelUpInfoByEntry(Key entry, Key level);
    const table::DragonCrystalStarUp* getDragonCrystalStarUpInfoByEntry(Key entry, Key starLevel);
    Rows<table::DragonCrystalStarUp> getDragonCrystalStarUpInfo(Key entry);
    const table::ElementSprite* getSpiritInfoById(Key id);
    const table::ElementSpriteLevel* getSpiritLevelInfo(Key kind, Key quality, Key level);
    const table::ElementSpriteExtraAttr* getSpiritTalentByEntry(Key entry);
    const table::ElementJewel* getSpiritJewelInfoByEntry(Key entry);
    Rows<table::ElementBook> getSpiritBookInfos();
    const table::ElementBook* getSpiritBookInfoByEntry(Key entry);

    // Bonds and the collection
    Rows<table::FetterInfo> getFetterInfoByHeroEntry(Key hero);
    const table::FetterUpgradeInfo* getFetterUpgradeInfo(Key fetter, Key level);
    Rows<table::PokedexHero> getPokedexHero();
    const table::PokedexHero* getPokedexHeroByEntry(Key heroEntry);
    Rows<table::PokedexNpc> getPokedexNpc();
    const table::PokedexNpc* getPokedexNpcByEntry(Key heroEntry);

    // The campaign
    const table::ChapterInfo* getChapterInfo(Key entry);
    Rows<table::ChapterInfo> getChapterInfoByCatalog(Key catalog);
    const table::StageInfo* getStageInfoByEntry(Key entry);
    const table::DailyChapterInfo* getDailyChapterInfo(Key entry);
    const table::DailyStageInfo* getDailyStageInfoByEntry(Key entry);
    const table::DailyStageInfo* getDailyStageInfoByLastEntry(Key chapter, Key preStageNeed);
    const table::TeamstageInfo* getTeamStageInfo(Key entry);
    const table::StoryStageInfo* getStoryStageInfoConfigByEntry(Key stageEntry);
    Rows<table::StageInfoScene> getStageDecorates(Key scene);

    // Towers, trials, exploration
    Rows<table::DungeonProgress> getAllDungeonProgress();
    const table::DungeonProgress* getDungeonProgressInfo(Key id);
    Rows<table::TrialsInfo> getTrialsInfo(Key trial);
    const table::TowerProgress* getTowerProgressInfo(Key progress);
    Rows<table::TowerBuff> getTowerBuffInfoByLevel(Key stageEntry);
    const table::PagodaFloorInfo* getPagodaFloorInfo(Key entry);
    Rows<table::PagodaFloorInfo> getPagodaFloorInfosByChapter(Key chapter);
    const table::ExploreEventInfo* getExploreEventInfo(Key entry);
    const table::BountyInfo* getBountyConfigByEntry(Key entry);

    // Stores
    const table::StoreInfo* getStoreInfoByEntry(Key entry);
    const table::StoreGoodsInfo* getStoreGoodsInfo(Key entry);
    Rows<table::StoreGoodsInfo> getStoreInfoByStoreType(Key store);
    const table::MallGoodsInfo* getMallGoodsInfoConfigByEntry(Key entry);
    Rows<table::GiftPacksActivityRecharge> getActivityGiftPacks();

    // Contests and field modes
    const table::ChampionshipScoreLevel* getChampionshipScoreLevel(Key entry);
    const table::MineInfo* getMineRoomInfoByEntry(Key entry);
    const table::MineralInfo* getMinePointInfoByEntry(Key entry);
    Rows<table::MiningLadder> getMineRankAwards();
    const table::TransportGoodsInfo* getTransportConfigByEntry(Key entry);
    const table::TransportGoodsLevelNum* getTransportLevelConfig(Key level);
    const table::RelicTaskInfo* getRelicTask(Key entry, Key idx);

    // Draws and wishes
    const table::GachaInfo* getGachaInfoConfigByEntry(Key entry);
    const table::TimedHeroInfo* getTimeHeroInfo(Key id);
    const table::GlobalTimedHeroInfo* getLimitedGodInfo(Key heroEntry);
    const table::DipperAccelerateInfo* getDipperAccelerateInfo(Key signInDays);
    Rows<table::DipperChestInfo> getDipperChestInfos();
    Rows<table::DipperLevelInfo> getDipperLevelInfos();
    Rows<table::DipperPrizePoolInfo> getDipperPrizePoolInfos();

    // The guild
    const table::GuildJobInfo* getGuildJobConfig(Key job);
    const table::GuildLevelInfo* getGuildLevelConfigByLevel(Key level);
    const table::GuildBadgeInfo* getGuildBadgeConfig(Key entry);
    const table::GuildExchangeInfo* getGuildExchangeConfigByTalent(Key talent);
    const table::GuildNpcInfo* getGuildNpcInfoConfigByEntry(Key entry);
    const table::GuildRedPacketsInfo* getGuildRedPacketsConfigById(Key id);
    Rows<table::GuildTechLevelup> getGuildTechLevelInfoByEntry(Key entry);
    const table::GveInfo* getGveInfo(Key stage);
    Rows<table::GvePoolInfo> getGvePoolInfo(Key pool);

    // Getters that combine several rows

    /// The highest player level that unlocks a function.
    int64_t getFunctionLimitMaxLevel();
    int64_t getPlayerMaxLevel();
    /// The lowest VIP level that may recruit from the mystery pool.
    int64_t getMysteryLimitedVip();
    std::string getItemImgPathByEntry(Key entry);
    /// Everything that a drop can give, group by group.
    std::vector<const table::DropBase*> getRewardsByDropId(Key dropId);

    /// The hero whose soul stone the item is. If several share it, the one that players can own.
    const table::HeroInfo* getHeroInfoByItem(Key item);
    const table::HeroInfo* getHeroInfoByEquip(Key equip);
    /// The heroes that a player can collect.
    Rows<table::HeroInfo> getCanActiveHero();
    /// How many soul stones, here called ghost stones, summon the hero.
    int64_t getActiveHeroGhostStoneCount(Key hero);
    /// The heroes or artifacts that a hero's friendships of this kind require.
    std::vector<int64_t> getFriendShipInfoByType(Key hero, int64_t kind);
    const table::HeroStarInfo* getMaxHeroStarInfo();
    int64_t getHeroMaxStar();
    /// What each place in the lists `attr_base` and `attr_grow` raises, as an attribute class.
    std::vector<int64_t> getHeroGrowthClass();
    /// The first level of the weapon whose own item this is.
    const table::WeaponAwakenInfo* getWeaponAwakenConfigByItem2(Key item);

    int64_t getNpcSpellLevel(Key npcLevel);
    /// The monster of the highest class in a group, which stands for the group, and the group itself.
    std::pair<const table::NpcInfo*, const table::NpcGroupInfo*> getMaxClassNpcByGroupId(Key group);

    std::pair<const table::NpcInfo*, const table::NpcGroupInfo*>
    getMaxPowerNpcByGroup(const table::NpcGroupInfo& group);

    int64_t getEquipMaxLevel(Key position);
    const table::EquipRefineSpecialInfo* getEquipSpecialRefineConfig(Key level, Key microLevel, Key position);
    /// The artifact that a piece belongs to.
    const table::ArtifactInfo* getArtifactItemInfo(Key piece);
    /// The artifact level that is unlocked at exactly this player level.
    const table::ArtifactLevelup* getArtifactLevelUpInfoByPlayerLevel(Key playerLevel);
    /// The highest artifact level at this player level.
    int64_t getArtifactLimitedLevel(int64_t playerLevel);
    /// The highest of the refining levels that are unlocked at exactly this player level; null if there is none.
    const table::ArtifactRefine* getArtifactRefineByPlayerLevel(Key playerLevel);
    int64_t getArtifactRefineMaxLevel();

    int64_t getDragonSoulMaxLevel(Key soul);
    int64_t getDragonCrystalTotalStars(Key crystal);
    const table::DragonCrystalInfo* getDragonCrystalInfoByComposeId(Key shard);
    /// The dragon crystal that gives this spell once it has enough stars.
    const table::DragonCrystalInfo* getDragonCrystalSkillInfoByEntry(Key spell);
    /// The first grade of every kind and quality of spirits.
    Rows<table::ElementSprite> getSpiritBookInfo();
    const table::ElementBook* getSpiritBookInfoByLevel(Key level);

    const table::StageInfo* getStageInfoByChapter(Key chapter);
    /// A random stage of the campaign, as the background of a fight that has none.
    const table::StageInfo* randomStage();
    const table::StageInfo* randomStage2() { return randomStage(); }
    const table::TransportGoodsInfo* getTransportConfigByQuality(Key quality);
    /// Prizes for exploration points, by the first player level of each range.
    std::map<int64_t, Rows<table::ExploreDropInfo>> getExploreInfo();
    /// The equipment master's levels by class.
    std::map<int64_t, Rows<table::MasterInfo>> getMasterInfo();
    /// The names of the guild boss's first stages.
    std::vector<std::string> getChapterNameByCount(size_t count);

    /// What the player gets for binding a phone.
    struct Prize
    {
        int64_t category = 0, entry = 0, amount = 0;
    };
    std::vector<Prize> getPhoneBindItem() const;
    /// Logs that this hero is missing in the tables; the screen goes on without it.
    void reportErrors(int64_t hero) const;

private:
    template<class Row>
    std::map<int64_t, Rows<Row>> groups(const std::string& column, int64_t (Row::*value)() const);

    Configs& configs_;
};
