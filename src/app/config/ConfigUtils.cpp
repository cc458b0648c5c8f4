#include "app/config/ConfigUtils.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/stores.h"
#include "table/tables.pb.h"
#include "vz/Json.h"
#include "vz/Log.h"
#include "vz/Random.h"
#include <algorithm>
#include <fmt/format.h>

// Texts and settings

std::optional<std::string> ConfigUtils::getLangText(Key id, const TextArguments& arguments)
{
    const auto* found = row<table::LangTw>(id);
    return found ? std::optional(fillText(found->text(), arguments)) : std::nullopt;
}

vz::Json ConfigUtils::getLangJson(Key id, const TextArguments& arguments)
{
    const auto* found = row<table::LangTw>(id);
    return found ? fillTexts(vz::readJson(found->text()), arguments) : vz::Json();
}

const table::Variables* ConfigUtils::getVariableSafe(std::string_view key)
{
    const Table* table = configs_.table(*table::Variables::descriptor());
    return table ? static_cast<const table::Variables*>(table->findText(key)) : nullptr;
}

Setting ConfigUtils::getVariable(std::string_view key)
{
    const auto* row = getVariableSafe(key);
    return row ? Setting(row->value()) : Setting();
}

// Getters with names of their own for row(), rows() and getTable(), one a line.
// clang-format off
using namespace table;

// Functions and the tutorial

const Function* ConfigUtils::getFunctionByEntry(Key entry) { return row<Function>(entry); }
Rows<Function> ConfigUtils::getFunctionByPosType(Key place) { return rows<Function>("pos_type", place); }
Rows<Function> ConfigUtils::getFunctionByRoleLevel(Key level) { return rows<Function>("player_level", level); }
const NewPlayerGuideInfo* ConfigUtils::getNewPlayerGuideInfo(Key id) { return rows<NewPlayerGuideInfo>("id", id).first(); }
const NewPlayerGuideInfo* ConfigUtils::getNewPlayerGuideInfoByIndex(Key index) { return row<NewPlayerGuideInfo>(index); }
Rows<NewPlayerGuideInfo> ConfigUtils::getNewPlayerGuideByIssupple(Key issupple) { return rows<NewPlayerGuideInfo>("issupple", issupple); }

// The player

const PlayerLevelup* ConfigUtils::getPlayerInfo(Key level) { return row<PlayerLevelup>(level); }
const VipInfo* ConfigUtils::getVipInfo(Key entry) { return row<VipInfo>(entry); }
Rows<VipInfo> ConfigUtils::getAllVipInfo() { return getTable<VipInfo>(); }
const ActivityTaskInfo* ConfigUtils::getActivityTaskInfo(Key entry) { return row<ActivityTaskInfo>(entry); }
const TaskInfo* ConfigUtils::getTaskInfo(Key entry) { return row<TaskInfo>(entry); }
const NoticeInfo* ConfigUtils::getNoticeInfo(Key entry) { return row<NoticeInfo>(entry); }
Rows<ResourceGetbackInfo> ConfigUtils::getResourceRegainInfo() { return getTable<ResourceGetbackInfo>(); }

// Items and drops

const ItemInfo* ConfigUtils::getItemInfoByEntry(Key entry) { return row<ItemInfo>(entry); }
Rows<ItemInfo> ConfigUtils::getItemInfoByClass(Key kind) { return rows<ItemInfo>("class", kind); }
const ItemCompose* ConfigUtils::getItemCompose(Key item) { return row<ItemCompose>(item); }
const ItemAttrInfo* ConfigUtils::getItemAttrInfo(Key entry) { return row<ItemAttrInfo>(entry); }
Rows<DropSelect> ConfigUtils::getDropSelectInfoByRefer(Key refer) { return rows<DropSelect>("refer", refer); }

// Heroes

const HeroInfo* ConfigUtils::getHeroInfoByEntry(Key entry) { return row<HeroInfo>(entry); }
const HeroModelInfo* ConfigUtils::getHeroModelInfo(Key entry) { return row<HeroModelInfo>(entry); }
const ModelHeight* ConfigUtils::getModelHeight(Key hero) { return row<ModelHeight>(hero); }
Rows<RecommendHeroInfo> ConfigUtils::getRecommendHeroInfo(Key spell) { return rows<RecommendHeroInfo>("group_spell", spell); }
Rows<FriendshipInfo> ConfigUtils::getFriendShipInfoByEntry(Key hero) { return rows<FriendshipInfo>("hero_entry", hero); }
const AttributeInfo* ConfigUtils::getAttributeInfoById(Key id) { return row<AttributeInfo>(id); }
Rows<AttributeInfo> ConfigUtils::getAttributeList() { return getTable<AttributeInfo>(); }
const HeroLevelup* ConfigUtils::getHeroLevelUpByLevel(Key level) { return row<HeroLevelup>(level); }
Rows<HeroLevelup> ConfigUtils::getHeroLevelUpInfo() { return getTable<HeroLevelup>(); }
const HeroAdvanceInfo* ConfigUtils::getAdvanceByLevel(Key level) { return row<HeroAdvanceInfo>(level); }
const HeroQualityInfo* ConfigUtils::getHeroQualityInfo(Key hero, Key quality) { return row<HeroQualityInfo>(hero, quality); }
const HeroStarInfo* ConfigUtils::getHeroStarInfo(Key star, Key level) { return row<HeroStarInfo>(star, level); }
const HeroUpgrade* ConfigUtils::getHeroUpgradeInfo(Key hero, Key grade) { return row<HeroUpgrade>(hero, grade); }
Rows<HeroUpgrade> ConfigUtils::getHeroUpgradeByEntry(Key hero) { return rows<HeroUpgrade>("hero_entry", hero); }
Rows<WeaponAwakenInfo> ConfigUtils::getWeaponAwakenConfigByEntry(Key entry) { return rows<WeaponAwakenInfo>("entry", entry); }
const WeaponAwakenInfo* ConfigUtils::getWeaponAwakenConfigByEntry(Key entry, Key level) { return row<WeaponAwakenInfo>(entry, level); }

// Spells, fights and monsters

const SpellInfo* ConfigUtils::getSpellInfoByEntry(Key entry) { return row<SpellInfo>(entry); }
Rows<SpellInitiativeEffect> ConfigUtils::getSpellInitiativeEffect(Key spell) { return rows<SpellInitiativeEffect>("spell_id", spell); }
const SpellInitiativeEffect* ConfigUtils::getSpellInitiativeEffectByEntry(Key entry) { return row<SpellInitiativeEffect>(entry); }
Rows<SpellTeamUpgrade> ConfigUtils::getSpellTeamUpgrade(Key spell) { return rows<SpellTeamUpgrade>("spell_id", spell); }
const SpellTeamUpgrade* ConfigUtils::getSpellTeamUpgradeWithLevel(Key spell, Key level) { return row<SpellTeamUpgrade>(spell, level); }
const HeroSpellInfo* ConfigUtils::getHeroSpellInfo(Key entry) { return row<HeroSpellInfo>(entry); }
const Expression* ConfigUtils::getExpression(Key entry) { return row<Expression>(entry); }
const BattleBuild* ConfigUtils::getBattleBuildById(Key id) { return row<BattleBuild>(id); }
const NpcInfo* ConfigUtils::getNpcInfoByNpcEntry(Key entry) { return row<NpcInfo>(entry); }
const NpcGroupInfo* ConfigUtils::getNpcGroupInfo(Key entry) { return row<NpcGroupInfo>(entry); }

// Equipment and artifacts

const EquipInfo* ConfigUtils::getEquipInfoByEntry(Key entry) { return row<EquipInfo>(entry); }
const EquipLevelupCost* ConfigUtils::getEquipLevelUpCost(Key position, Key level) { return row<EquipLevelupCost>(position, level); }
Rows<EquipLevelupCost> ConfigUtils::getEquipIntensifyConfig(Key position) { return rows<EquipLevelupCost>("position", position); }
const EquipUpqualityInfo* ConfigUtils::getEquipQualityConfig(Key position, Key quality) { return row<EquipUpqualityInfo>(position, quality); }
Rows<EquipUpqualityInfo> ConfigUtils::getEquipQualityConfig(Key position) { return rows<EquipUpqualityInfo>("position", position); }
const EquipAwakenInfo* ConfigUtils::getEquipAwakenConfigByPosition(Key position, Key level) { return row<EquipAwakenInfo>(position, level); }
Rows<EquipAwakenInfo> ConfigUtils::getEquipAwakenConfigByPosition(Key position) { return rows<EquipAwakenInfo>("position", position); }
const EquipRefineNormalInfo* ConfigUtils::getEquipNormalRefineConfig(Key position, Key level) { return row<EquipRefineNormalInfo>(position, level); }
Rows<EquipRefineNormalInfo> ConfigUtils::getEquipNormalRefineConfig(Key position) { return rows<EquipRefineNormalInfo>("position", position); }
const ArtifactInfo* ConfigUtils::getArtifactInfo(Key entry) { return row<ArtifactInfo>(entry); }
Rows<ArtifactInfo> ConfigUtils::getArtifactInfoByQuality(Key quality) { return rows<ArtifactInfo>("quality", quality); }
const ArtifactRefine* ConfigUtils::getArtifactRefineByLevel(Key artifact, Key level) { return row<ArtifactRefine>(artifact, level); }

// Talents

const TalentInfo* ConfigUtils::getTalent(Key entry) { return row<TalentInfo>(entry); }
Rows<TalentInfo> ConfigUtils::getTalentInfo(Key book) { return rows<TalentInfo>("book", book); }
Rows<TalentTreeInfo> ConfigUtils::getTalentTreeInfo() { return getTable<TalentTreeInfo>(); }
const TalentTreeInfo* ConfigUtils::getTalentTreeInfo(Key entry) { return row<TalentTreeInfo>(entry); }
Rows<TalentUpgradeCost> ConfigUtils::getTalentUpgradeCostByVocationId(Key vocation) { return rows<TalentUpgradeCost>("vocation_id", vocation); }
Rows<TalentAttrMax> ConfigUtils::getTalentMaxByVocationId(Key vocation) { return rows<TalentAttrMax>("vocation_id", vocation); }

// Dragon souls and crystals, element spirits

const DragonSoul* ConfigUtils::getDragonSoulInfoByLevel(Key entry, Key level) { return row<DragonSoul>(entry, level); }
const DragonSoulUpgrade* ConfigUtils::getDragonSoulUpgradeInfoByLevel(Key entry, Key level) { return row<DragonSoulUpgrade>(entry, level); }
Rows<DragonCrystalInfo> ConfigUtils::getDragonCrystalInfo() { return getTable<DragonCrystalInfo>(); }
const DragonCrystalInfo* ConfigUtils::getDragonCrystalInfoByEntry(Key entry) { return row<DragonCrystalInfo>(entry); }
const DragonCrystalLevelUp* ConfigUtils::getDragonCrystalLevelUpInfoByEntry(Key entry, Key level) { return row<DragonCrystalLevelUp>(entry, level); }
const DragonCrystalStarUp* ConfigUtils::getDragonCrystalStarUpInfoByEntry(Key entry, Key star) { return row<DragonCrystalStarUp>(entry, star); }
Rows<DragonCrystalStarUp> ConfigUtils::getDragonCrystalStarUpInfo(Key entry) { return rows<DragonCrystalStarUp>("entry", entry); }
const ElementSprite* ConfigUtils::getSpiritInfoById(Key id) { return row<ElementSprite>(id); }
const ElementSpriteLevel* ConfigUtils::getSpiritLevelInfo(Key kind, Key quality, Key level) { return row<ElementSpriteLevel>(kind, quality, level); }
const ElementSpriteExtraAttr* ConfigUtils::getSpiritTalentByEntry(Key entry) { return row<ElementSpriteExtraAttr>(entry); }
const ElementJewel* ConfigUtils::getSpiritJewelInfoByEntry(Key entry) { return row<ElementJewel>(entry); }
Rows<ElementBook> ConfigUtils::getSpiritBookInfos() { return getTable<ElementBook>(); }
const ElementBook* ConfigUtils::getSpiritBookInfoByEntry(Key entry) { return row<ElementBook>(entry); }

// Bonds and the collection

Rows<FetterInfo> ConfigUtils::getFetterInfoByHeroEntry(Key hero) { return rows<FetterInfo>("hero", hero); }
const FetterUpgradeInfo* ConfigUtils::getFetterUpgradeInfo(Key fetter, Key level) { return row<FetterUpgradeInfo>(fetter, level); }
Rows<PokedexHero> ConfigUtils::getPokedexHero() { return getTable<PokedexHero>(); }
const PokedexHero* ConfigUtils::getPokedexHeroByEntry(Key hero) { return row<PokedexHero>(hero); }
Rows<PokedexNpc> ConfigUtils::getPokedexNpc() { return getTable<PokedexNpc>(); }
const PokedexNpc* ConfigUtils::getPokedexNpcByEntry(Key hero) { return row<PokedexNpc>(hero); }

// The campaign

const ChapterInfo* ConfigUtils::getChapterInfo(Key entry) { return row<ChapterInfo>(entry); }
Rows<ChapterInfo> ConfigUtils::getChapterInfoByCatalog(Key catalog) { return rows<ChapterInfo>("catalog", catalog); }
const StageInfo* ConfigUtils::getStageInfoByEntry(Key entry) { return row<StageInfo>(entry); }
const DailyChapterInfo* ConfigUtils::getDailyChapterInfo(Key entry) { return row<DailyChapterInfo>(entry); }
const DailyStageInfo* ConfigUtils::getDailyStageInfoByEntry(Key entry) { return row<DailyStageInfo>(entry); }
const DailyStageInfo* ConfigUtils::getDailyStageInfoByLastEntry(Key chapter, Key before) { return row<DailyStageInfo>(chapter, before); }
const TeamstageInfo* ConfigUtils::getTeamStageInfo(Key entry) { return row<TeamstageInfo>(entry); }
const StoryStageInfo* ConfigUtils::getStoryStageInfoConfigByEntry(Key stage) { return row<StoryStageInfo>(stage); }
Rows<StageInfoScene> ConfigUtils::getStageDecorates(Key scene) { return rows<StageInfoScene>("scene", scene); }

// Towers, trials, exploration

Rows<DungeonProgress> ConfigUtils::getAllDungeonProgress() { return getTable<DungeonProgress>(); }
const DungeonProgress* ConfigUtils::getDungeonProgressInfo(Key id) { return row<DungeonProgress>(id); }
Rows<TrialsInfo> ConfigUtils::getTrialsInfo(Key trial) { return rows<TrialsInfo>("class", trial); }
const TowerProgress* ConfigUtils::getTowerProgressInfo(Key progress) { return row<TowerProgress>(progress); }
Rows<TowerBuff> ConfigUtils::getTowerBuffInfoByLevel(Key stage) { return rows<TowerBuff>("stage_entry", stage); }
const PagodaFloorInfo* ConfigUtils::getPagodaFloorInfo(Key entry) { return row<PagodaFloorInfo>(entry); }
Rows<PagodaFloorInfo> ConfigUtils::getPagodaFloorInfosByChapter(Key chapter) { return rows<PagodaFloorInfo>("chapter", chapter); }
const ExploreEventInfo* ConfigUtils::getExploreEventInfo(Key entry) { return row<ExploreEventInfo>(entry); }
const BountyInfo* ConfigUtils::getBountyConfigByEntry(Key entry) { return row<BountyInfo>(entry); }

// Stores

const StoreInfo* ConfigUtils::getStoreInfoByEntry(Key entry) { return row<StoreInfo>(entry); }
const StoreGoodsInfo* ConfigUtils::getStoreGoodsInfo(Key entry) { return row<StoreGoodsInfo>(entry); }
Rows<StoreGoodsInfo> ConfigUtils::getStoreInfoByStoreType(Key store) { return rows<StoreGoodsInfo>("store", store); }
const MallGoodsInfo* ConfigUtils::getMallGoodsInfoConfigByEntry(Key entry) { return row<MallGoodsInfo>(entry); }
Rows<GiftPacksActivityRecharge> ConfigUtils::getActivityGiftPacks() { return getTable<GiftPacksActivityRecharge>(); }

// Contests and field modes

const ChampionshipScoreLevel* ConfigUtils::getChampionshipScoreLevel(Key entry) { return row<ChampionshipScoreLevel>(entry); }
const MineInfo* ConfigUtils::getMineRoomInfoByEntry(Key entry) { return row<MineInfo>(entry); }
const MineralInfo* ConfigUtils::getMinePointInfoByEntry(Key entry) { return row<MineralInfo>(entry); }
Rows<MiningLadder> ConfigUtils::getMineRankAwards() { return getTable<MiningLadder>(); }
const TransportGoodsInfo* ConfigUtils::getTransportConfigByEntry(Key entry) { return row<TransportGoodsInfo>(entry); }
const TransportGoodsLevelNum* ConfigUtils::getTransportLevelConfig(Key level) { return row<TransportGoodsLevelNum>(level); }
const RelicTaskInfo* ConfigUtils::getRelicTask(Key entry, Key idx) { return row<RelicTaskInfo>(entry, idx); }

// Draws and wishes

const GachaInfo* ConfigUtils::getGachaInfoConfigByEntry(Key entry) { return row<GachaInfo>(entry); }
const TimedHeroInfo* ConfigUtils::getTimeHeroInfo(Key id) { return row<TimedHeroInfo>(id); }
const GlobalTimedHeroInfo* ConfigUtils::getLimitedGodInfo(Key hero) { return row<GlobalTimedHeroInfo>(hero); }
const DipperAccelerateInfo* ConfigUtils::getDipperAccelerateInfo(Key days) { return row<DipperAccelerateInfo>(days); }
Rows<DipperChestInfo> ConfigUtils::getDipperChestInfos() { return getTable<DipperChestInfo>(); }
Rows<DipperLevelInfo> ConfigUtils::getDipperLevelInfos() { return getTable<DipperLevelInfo>(); }
Rows<DipperPrizePoolInfo> ConfigUtils::getDipperPrizePoolInfos() { return getTable<DipperPrizePoolInfo>(); }

// The guild

const GuildJobInfo* ConfigUtils::getGuildJobConfig(Key job) { return row<GuildJobInfo>(job); }
const GuildLevelInfo* ConfigUtils::getGuildLevelConfigByLevel(Key level) { return row<GuildLevelInfo>(level); }
const GuildBadgeInfo* ConfigUtils::getGuildBadgeConfig(Key entry) { return row<GuildBadgeInfo>(entry); }
const GuildExchangeInfo* ConfigUtils::getGuildExchangeConfigByTalent(Key talent) { return row<GuildExchangeInfo>(talent); }
const GuildNpcInfo* ConfigUtils::getGuildNpcInfoConfigByEntry(Key entry) { return row<GuildNpcInfo>(entry); }
const GuildRedPacketsInfo* ConfigUtils::getGuildRedPacketsConfigById(Key id) { return row<GuildRedPacketsInfo>(id); }
Rows<GuildTechLevelup> ConfigUtils::getGuildTechLevelInfoByEntry(Key entry) { return rows<GuildTechLevelup>("entry", entry); }
const GveInfo* ConfigUtils::getGveInfo(Key stage) { return row<GveInfo>(stage); }
Rows<GvePoolInfo> ConfigUtils::getGvePoolInfo(Key pool) { return rows<GvePoolInfo>("pool", pool); }

// clang-format on

// Getters that combine several rows

int64_t ConfigUtils::getFunctionLimitMaxLevel()
{
    constexpr int64_t NEVER = 255;
    int64_t highest = 0;
    for (const auto& function : getTable<table::Function>())
        if (function.player_level() != NEVER)
            highest = std::max(highest, function.player_level());
    return highest;
}

int64_t ConfigUtils::getPlayerMaxLevel()
{
    const auto* last = getTable<table::PlayerLevelup>().last();
    return last ? last->level() : 0;
}

int64_t ConfigUtils::getMysteryLimitedVip()
{
    const auto* privilege = getVipInfo(VIP_MYSTERY_LIMITED);
    if (!privilege)
        return 0;
    int level = 0;
    while (level < privilege->vip_size() && Setting(privilege->vip(level)).number() <= 0) // 0: not at this level
        level++;
    return level;
}

std::string ConfigUtils::getItemImgPathByEntry(Key entry)
{
    const auto* item = getItemInfoByEntry(entry);
    return fmt::format("image/configImage/itemIcon/{}.png", item ? item->icon() : 0);
}

std::vector<const table::DropBase*> ConfigUtils::getRewardsByDropId(Key dropId)
{
    std::vector<const table::DropBase*> prizes;
    for (const auto& group : rows<table::DropGroup>("drop_id", dropId))
        for (const auto& prize : rows<table::DropBase>("drop_group_id", group.drop_group_id()))
            prizes.push_back(&prize);
    return prizes;
}

const table::HeroInfo* ConfigUtils::getHeroInfoByItem(Key item)
{
    auto heroes = rows<table::HeroInfo>("item", item);
    auto ownable = std::find_if(heroes.begin(), heroes.end(), [](const auto& hero) { return hero.is_active() == 1; });
    return ownable == heroes.end() ? heroes.first() : &*ownable;
}

const table::HeroInfo* ConfigUtils::getHeroInfoByEquip(Key equip)
{
    return rows<table::HeroInfo>("equip", equip).first();
}

Rows<table::HeroInfo> ConfigUtils::getCanActiveHero()
{
    return rows<table::HeroInfo>("is_active", 1);
}

int64_t ConfigUtils::getActiveHeroGhostStoneCount(Key hero)
{
    const auto* row = getHeroInfoByEntry(hero);
    return row ? row->convert_num() : 0;
}

std::vector<int64_t> ConfigUtils::getFriendShipInfoByType(Key hero, int64_t kind)
{
    std::vector<int64_t> required;
    for (const auto& friendship : getFriendShipInfoByEntry(hero)) {
        auto condition = Setting(friendship.condition()).numbers(); // "[kind, entry, entry ...]"
        if (!condition.empty() && static_cast<int64_t>(condition[0]) == kind)
            required.insert(required.end(), condition.begin() + 1, condition.end());
    }
    return required;
}

const table::HeroStarInfo* ConfigUtils::getMaxHeroStarInfo()
{
    return getTable<table::HeroStarInfo>().last();
}

int64_t ConfigUtils::getHeroMaxStar()
{
    const auto* last = getMaxHeroStarInfo();
    return last ? last->star() : 0;
}

std::vector<int64_t> ConfigUtils::getHeroGrowthClass()
{
    auto classes = getVariable("FIGHTATTR_CLASS").numbers();
    return {classes.begin(), classes.end()};
}

const table::WeaponAwakenInfo* ConfigUtils::getWeaponAwakenConfigByItem2(Key item)
{
    // Each level lists two items: one that awakens every weapon, then the weapon's own.
    constexpr int OWN_ITEM = 1; // its place in the list
    for (const auto& level : rows<table::WeaponAwakenInfo>("item", item))
        if (level.item_size() > OWN_ITEM && level.item(OWN_ITEM) == item.number())
            return &level;
    return nullptr;
}

int64_t ConfigUtils::getNpcSpellLevel(Key npcLevel)
{
    const auto* spells = row<table::NpcSpellLevel>(npcLevel);
    return spells ? spells->spell_level() : 0;
}

std::pair<const table::NpcInfo*, const table::NpcGroupInfo*> ConfigUtils::getMaxClassNpcByGroupId(Key group)
{
    const auto* row = getNpcGroupInfo(group);
    const table::NpcInfo* leader = nullptr;
    for (int i = 0; row && i < row->npc_size(); i++)
        if (const auto* npc = getNpcInfoByNpcEntry(row->npc(i)); npc && (!leader || npc->class_() > leader->class_()))
            leader = npc;
    return {leader, row};
}

std::pair<const table::NpcInfo*, const table::NpcGroupInfo*>
ConfigUtils::getMaxPowerNpcByGroup(const table::NpcGroupInfo& group)
{
    return getMaxClassNpcByGroupId(group.entry());
}

int64_t ConfigUtils::getEquipMaxLevel(Key position)
{
    const auto* last = getEquipIntensifyConfig(position).last();
    return last ? last->level() : 0;
}

const table::EquipRefineSpecialInfo* ConfigUtils::getEquipSpecialRefineConfig(Key level, Key microLevel, Key position)
{
    return row<table::EquipRefineSpecialInfo>(position, level, microLevel);
}

const table::ArtifactInfo* ConfigUtils::getArtifactItemInfo(Key piece)
{
    return rows<table::ArtifactInfo>("item", piece).first();
}

const table::ArtifactLevelup* ConfigUtils::getArtifactLevelUpInfoByPlayerLevel(Key playerLevel)
{
    return rows<table::ArtifactLevelup>("required_player_level", playerLevel).last();
}

int64_t ConfigUtils::getArtifactLimitedLevel(int64_t playerLevel)
{
    int64_t limit = 0;
    for (const auto& level : getTable<table::ArtifactLevelup>()) {
        if (level.required_player_level() > playerLevel)
            break;
        limit = level.level();
    }
    return limit;
}

const table::ArtifactRefine* ConfigUtils::getArtifactRefineByPlayerLevel(Key playerLevel)
{
    auto levels = rows<table::ArtifactRefine>("required_player_level", playerLevel);
    auto highest = std::max_element(levels.begin(), levels.end(),
                                    [](const auto& a, const auto& b) { return a.level() < b.level(); });
    return highest == levels.end() ? nullptr : &*highest;
}

int64_t ConfigUtils::getArtifactRefineMaxLevel()
{
    // Every artifact can be refined up to the same level, so the table's last row has it.
    const auto* last = getTable<table::ArtifactRefine>().last();
    return last ? last->level() : 0;
}

int64_t ConfigUtils::getDragonSoulMaxLevel(Key soul)
{
    const auto* last = rows<table::DragonSoul>("entry", soul).last();
    return last ? last->dragon_soul_level() : 0;
}

int64_t ConfigUtils::getDragonCrystalTotalStars(Key crystal)
{
    const auto* last = getDragonCrystalStarUpInfo(crystal).last();
    return last ? last->star_level() : 0;
}

const table::DragonCrystalInfo* ConfigUtils::getDragonCrystalInfoByComposeId(Key shard)
{
    return rows<table::DragonCrystalInfo>("compose_item_id", shard).first();
}

const table::DragonCrystalInfo* ConfigUtils::getDragonCrystalSkillInfoByEntry(Key spell)
{
    const auto* star = rows<table::DragonCrystalStarUp>("skill", spell).first();
    return star ? getDragonCrystalInfoByEntry(star->entry()) : nullptr;
}

Rows<table::ElementSprite> ConfigUtils::getSpiritBookInfo()
{
    return rows<table::ElementSprite>("grade", 1);
}

const table::ElementBook* ConfigUtils::getSpiritBookInfoByLevel(Key level)
{
    return rows<table::ElementBook>("level", level).first();
}

const table::StageInfo* ConfigUtils::getStageInfoByChapter(Key chapter)
{
    return rows<table::StageInfo>("chapter", chapter).first();
}

const table::StageInfo* ConfigUtils::randomStage()
{
    constexpr int CAMPAIGN = 1; // the catalog of the normal chapters
    auto chapters = getChapterInfoByCatalog(CAMPAIGN);
    if (chapters.empty())
        return nullptr;
    auto stages = rows<table::StageInfo>("chapter", vz::Random::get().oneOf(chapters).entry());
    return stages.empty() ? nullptr : &vz::Random::get().oneOf(stages);
}

const table::TransportGoodsInfo* ConfigUtils::getTransportConfigByQuality(Key quality)
{
    return rows<table::TransportGoodsInfo>("quality", quality).first();
}

/// All rows of a table, grouped by the value of a column. `value` is the getter of that column.
template<class Row>
std::map<int64_t, Rows<Row>> ConfigUtils::groups(const std::string& column, int64_t (Row::*value)() const)
{
    std::map<int64_t, Rows<Row>> groups;
    for (const auto& row : getTable<Row>())
        if (auto [group, isNew] = groups.try_emplace((row.*value)()); isNew)
            group->second = rows<Row>(column, group->first);
    return groups;
}

std::map<int64_t, Rows<table::ExploreDropInfo>> ConfigUtils::getExploreInfo()
{
    return groups("level", &table::ExploreDropInfo::level);
}

std::map<int64_t, Rows<table::MasterInfo>> ConfigUtils::getMasterInfo()
{
    return groups("class", &table::MasterInfo::class_);
}

std::vector<std::string> ConfigUtils::getChapterNameByCount(size_t count)
{
    std::vector<std::string> names;
    for (const auto& stage : getTable<table::GveInfo>())
        if (names.size() < count)
            names.push_back(getLangText(stage.name()).value_or(""));
    return names;
}

std::vector<ConfigUtils::Prize> ConfigUtils::getPhoneBindItem() const
{
    return {{TYPE_ITEM, ITEM_DIAMOND_ENTRY, 100}, {TYPE_ITEM, ITEM_GOLD_ENTRY, 100'000}};
}

void ConfigUtils::reportErrors(int64_t hero) const
{
    vz::logOnce(fmt::format("no data of the hero {}, owned or not", hero));
}
