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
    const auto* row = find<table::LangTw>("id", {id}).first();
    return row ? std::optional(fillText(row->text(), arguments)) : std::nullopt;
}

vz::Json ConfigUtils::getLangJson(Key id, const TextArguments& arguments)
{
    const auto* row = find<table::LangTw>("id", {id}).first();
    return row ? fillTexts(vz::readJson(row->text()), arguments) : vz::Json();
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

// Functions and the tutorial

const table::Function* ConfigUtils::getFunctionByEntry(Key entry)
{
    return find<table::Function>("entry", {entry}).first();
}

Rows<table::Function> ConfigUtils::getFunctionByPosType(Key place)
{
    return find<table::Function>("pos_type", {place});
}

Rows<table::Function> ConfigUtils::getFunctionByRoleLevel(Key playerLevel)
{
    return find<table::Function>("player_level", {playerLevel});
}

const table::AccessConfig* ConfigUtils::getAccessConfig(Key function, Key argument)
{
    return find<table::AccessConfig>("functionId arg", {function, argument}).first();
}

const table::NewPlayerGuideInfo* ConfigUtils::getNewPlayerGuideInfo(Key id)
{
    return find<table::NewPlayerGuideInfo>("id", {id}).first();
}

const table::NewPlayerGuideInfo* ConfigUtils::getNewPlayerGuideInfoByIndex(Key index)
{
    return find<table::NewPlayerGuideInfo>("index", {index}).first();
}

Rows<table::NewPlayerGuideInfo> ConfigUtils::getNewPlayerGuideByIssupple(Key issupple)
{
    return find<table::NewPlayerGuideInfo>("issupple", {issupple});
}

// The player

const table::PlayerLevelup* ConfigUtils::getPlayerInfo(Key level)
{
    return find<table::PlayerLevelup>("level", {level}).first();
}

const table::VipInfo* ConfigUtils::getVipInfo(Key entry)
{
    return find<table::VipInfo>("entry", {entry}).first();
}

Rows<table::VipInfo> ConfigUtils::getAllVipInfo()
{
    return getTable<table::VipInfo>();
}

const table::ActivityTaskInfo* ConfigUtils::getActivityTaskInfo(Key entry)
{
    return find<table::ActivityTaskInfo>("entry", {entry}).first();
}

const table::TaskInfo* ConfigUtils::getTaskInfo(Key entry)
{
    return find<table::TaskInfo>("entry", {entry}).first();
}

const table::NoticeInfo* ConfigUtils::getNoticeInfo(Key entry)
{
    return find<table::NoticeInfo>("entry", {entry}).first();
}

Rows<table::ResourceGetbackInfo> ConfigUtils::getResourceRegainInfo()
{
    return getTable<table::ResourceGetbackInfo>();
}

// Items and drops

const table::ItemInfo* ConfigUtils::getItemInfoByEntry(Key entry)
{
    return find<table::ItemInfo>("entry", {entry}).first();
}

Rows<table::ItemInfo> ConfigUtils::getItemInfoByClass(Key itemClass)
{
    return find<table::ItemInfo>("class", {itemClass});
}

const table::ItemCompose* ConfigUtils::getItemCompose(Key itemId)
{
    return find<table::ItemCompose>("item_id", {itemId}).first();
}

const table::ItemAttrInfo* ConfigUtils::getItemAttrInfo(Key entry)
{
    return find<table::ItemAttrInfo>("entry", {entry}).first();
}

Rows<table::DropSelect> ConfigUtils::getDropSelectInfoByRefer(Key refer)
{
    return find<table::DropSelect>("refer", {refer});
}

// Heroes

const table::HeroInfo* ConfigUtils::getHeroInfoByEntry(Key entry)
{
    return find<table::HeroInfo>("entry", {entry}).first();
}

const table::HeroModelInfo* ConfigUtils::getHeroModelInfo(Key entry)
{
    return find<table::HeroModelInfo>("entry", {entry}).first();
}

const table::ModelHeight* ConfigUtils::getModelHeight(Key heroEntry)
{
    return find<table::ModelHeight>("hero_entry", {heroEntry}).first();
}

Rows<table::RecommendHeroInfo> ConfigUtils::getRecommendHeroInfo(Key groupSpell)
{
    return find<table::RecommendHeroInfo>("group_spell", {groupSpell});
}

Rows<table::FriendshipInfo> ConfigUtils::getFriendShipInfoByEntry(Key heroEntry)
{
    return find<table::FriendshipInfo>("hero_entry", {heroEntry});
}

const table::AttributeInfo* ConfigUtils::getAttributeInfoById(Key attrId)
{
    return find<table::AttributeInfo>("attr_id", {attrId}).first();
}

Rows<table::AttributeInfo> ConfigUtils::getAttributeList()
{
    return getTable<table::AttributeInfo>();
}

const table::HeroLevelup* ConfigUtils::getHeroLevelUpByLevel(Key level)
{
    return find<table::HeroLevelup>("level", {level}).first();
}

Rows<table::HeroLevelup> ConfigUtils::getHeroLevelUpInfo()
{
    return getTable<table::HeroLevelup>();
}

const table::HeroAdvanceInfo* ConfigUtils::getAdvanceByLevel(Key level)
{
    return find<table::HeroAdvanceInfo>("level", {level}).first();
}

const table::HeroQualityInfo* ConfigUtils::getHeroQualityInfo(Key heroEntry, Key quality)
{
    return find<table::HeroQualityInfo>("hero_entry quality", {heroEntry, quality}).first();
}

const table::HeroStarInfo* ConfigUtils::getHeroStarInfo(Key star, Key level)
{
    return find<table::HeroStarInfo>("star level", {star, level}).first();
}

const table::HeroUpgrade* ConfigUtils::getHeroUpgradeInfo(Key heroEntry, Key grade)
{
    return find<table::HeroUpgrade>("hero_entry grade", {heroEntry, grade}).first();
}

Rows<table::HeroUpgrade> ConfigUtils::getHeroUpgradeByEntry(Key heroEntry)
{
    return find<table::HeroUpgrade>("hero_entry", {heroEntry});
}

Rows<table::WeaponAwakenInfo> ConfigUtils::getWeaponAwakenConfigByEntry(Key entry)
{
    return find<table::WeaponAwakenInfo>("entry", {entry});
}

const table::WeaponAwakenInfo* ConfigUtils::getWeaponAwakenConfigByEntry(Key entry, Key level)
{
    return find<table::WeaponAwakenInfo>("entry level", {entry, level}).first();
}

// Spells, fights and monsters

const table::SpellInfo* ConfigUtils::getSpellInfoByEntry(Key entry)
{
    return find<table::SpellInfo>("entry", {entry}).first();
}

Rows<table::SpellInitiativeEffect> ConfigUtils::getSpellInitiativeEffect(Key spellId)
{
    return find<table::SpellInitiativeEffect>("spell_id", {spellId});
}

const table::SpellInitiativeEffect* ConfigUtils::getSpellInitiativeEffectByEntry(Key entry)
{
    return find<table::SpellInitiativeEffect>("entry", {entry}).first();
}

Rows<table::SpellTeamUpgrade> ConfigUtils::getSpellTeamUpgrade(Key spellId)
{
    return find<table::SpellTeamUpgrade>("spell_id", {spellId});
}

const table::SpellTeamUpgrade* ConfigUtils::getSpellTeamUpgradeWithLevel(Key spellId, Key level)
{
    return find<table::SpellTeamUpgrade>("spell_id level", {spellId, level}).first();
}

const table::HeroSpellInfo* ConfigUtils::getHeroSpellInfo(Key entry)
{
    return find<table::HeroSpellInfo>("entry", {entry}).first();
}

const table::Expression* ConfigUtils::getExpression(Key entry)
{
    return find<table::Expression>("entry", {entry}).first();
}

const table::BattleBuild* ConfigUtils::getBattleBuildById(Key id)
{
    return find<table::BattleBuild>("id", {id}).first();
}

const table::NpcInfo* ConfigUtils::getNpcInfoByNpcEntry(Key entry)
{
    return find<table::NpcInfo>("entry", {entry}).first();
}

const table::NpcGroupInfo* ConfigUtils::getNpcGroupInfo(Key entry)
{
    return find<table::NpcGroupInfo>("entry", {entry}).first();
}

// Equipment and artifacts

const table::EquipInfo* ConfigUtils::getEquipInfoByEntry(Key entry)
{
    return find<table::EquipInfo>("entry", {entry}).first();
}

const table::EquipLevelupCost* ConfigUtils::getEquipLevelUpCost(Key position, Key level)
{
    return find<table::EquipLevelupCost>("position level", {position, level}).first();
}

Rows<table::EquipLevelupCost> ConfigUtils::getEquipIntensifyConfig(Key position)
{
    return find<table::EquipLevelupCost>("position", {position});
}

const table::EquipUpqualityInfo* ConfigUtils::getEquipQualityConfig(Key position, Key quality)
{
    return find<table::EquipUpqualityInfo>("position quality", {position, quality}).first();
}

Rows<table::EquipUpqualityInfo> ConfigUtils::getEquipQualityConfig(Key position)
{
    return find<table::EquipUpqualityInfo>("position", {position});
}

const table::EquipAwakenInfo* ConfigUtils::getEquipAwakenConfigByPosition(Key position, Key level)
{
    return find<table::EquipAwakenInfo>("position level", {position, level}).first();
}

Rows<table::EquipAwakenInfo> ConfigUtils::getEquipAwakenConfigByPosition(Key position)
{
    return find<table::EquipAwakenInfo>("position", {position});
}

const table::EquipRefineNormalInfo* ConfigUtils::getEquipNormalRefineConfig(Key position, Key level)
{
    return find<table::EquipRefineNormalInfo>("position level", {position, level}).first();
}

Rows<table::EquipRefineNormalInfo> ConfigUtils::getEquipNormalRefineConfig(Key position)
{
    return find<table::EquipRefineNormalInfo>("position", {position});
}

const table::ArtifactInfo* ConfigUtils::getArtifactInfo(Key entry)
{
    return find<table::ArtifactInfo>("entry", {entry}).first();
}

Rows<table::ArtifactInfo> ConfigUtils::getArtifactInfoByQuality(Key quality)
{
    return find<table::ArtifactInfo>("quality", {quality});
}

const table::ArtifactRefine* ConfigUtils::getArtifactRefineByLevel(Key artifactEntry, Key level)
{
    return find<table::ArtifactRefine>("artifact_entry level", {artifactEntry, level}).first();
}

// Talents

const table::TalentInfo* ConfigUtils::getTalent(Key entry)
{
    return find<table::TalentInfo>("entry", {entry}).first();
}

Rows<table::TalentInfo> ConfigUtils::getTalentInfo(Key book)
{
    return find<table::TalentInfo>("book", {book});
}

Rows<table::TalentTreeInfo> ConfigUtils::getTalentTreeInfo()
{
    return getTable<table::TalentTreeInfo>();
}

const table::TalentTreeInfo* ConfigUtils::getTalentTreeInfo(Key entry)
{
    return find<table::TalentTreeInfo>("entry", {entry}).first();
}

Rows<table::TalentUpgradeCost> ConfigUtils::getTalentUpgradeCostByVocationId(Key vocationId)
{
    return find<table::TalentUpgradeCost>("vocation_id", {vocationId});
}

Rows<table::TalentAttrMax> ConfigUtils::getTalentMaxByVocationId(Key vocationId)
{
    return find<table::TalentAttrMax>("vocation_id", {vocationId});
}

// Dragon souls and crystals, element spirits

const table::DragonSoul* ConfigUtils::getDragonSoulInfoByLevel(Key entry, Key dragonSoulLevel)
{
    return find<table::DragonSoul>("entry dragon_soul_level", {entry, dragonSoulLevel}).first();
}

const table::DragonSoulUpgrade* ConfigUtils::getDragonSoulUpgradeInfoByLevel(Key entry, Key dragonSoulLevel)
{
    return find<table::DragonSoulUpgrade>("entry dragon_soul_level", {entry, dragonSoulLevel}).first();
}

Rows<table::DragonCrystalInfo> ConfigUtils::getDragonCrystalInfo()
{
    return getTable<table::DragonCrystalInfo>();
}

const table::DragonCrystalInfo* ConfigUtils::getDragonCrystalInfoByEntry(Key entry)
{
    return find<table::DragonCrystalInfo>("entry", {entry}).first();
}

const table::DragonCrystalLevelUp* ConfigUtils::getDragonCrystalLevelUpInfoByEntry(Key entry, Key level)
{
    return find<table::DragonCrystalLevelUp>("entry level", {entry, level}).first();
}

const table::DragonCrystalStarUp* ConfigUtils::getDragonCrystalStarUpInfoByEntry(Key entry, Key starLevel)
{
    return find<table::DragonCrystalStarUp>("entry star_level", {entry, starLevel}).first();
}

Rows<table::DragonCrystalStarUp> ConfigUtils::getDragonCrystalStarUpInfo(Key entry)
{
    return find<table::DragonCrystalStarUp>("entry", {entry});
}

const table::ElementSprite* ConfigUtils::getSpiritInfoById(Key id)
{
    return find<table::ElementSprite>("id", {id}).first();
}

const table::ElementSpriteLevel* ConfigUtils::getSpiritLevelInfo(Key kind, Key quality, Key level)
{
    return find<table::ElementSpriteLevel>("kind quality level", {kind, quality, level}).first();
}

const table::ElementSpriteExtraAttr* ConfigUtils::getSpiritTalentByEntry(Key entry)
{
    return find<table::ElementSpriteExtraAttr>("entry", {entry}).first();
}

const table::ElementJewel* ConfigUtils::getSpiritJewelInfoByEntry(Key entry)
{
    return find<table::ElementJewel>("entry", {entry}).first();
}

Rows<table::ElementBook> ConfigUtils::getSpiritBookInfos()
{
    return getTable<table::ElementBook>();
}

const table::ElementBook* ConfigUtils::getSpiritBookInfoByEntry(Key entry)
{
    return find<table::ElementBook>("entry", {entry}).first();
}

// Bonds and the collection

Rows<table::FetterInfo> ConfigUtils::getFetterInfoByHeroEntry(Key hero)
{
    return find<table::FetterInfo>("hero", {hero});
}

const table::FetterUpgradeInfo* ConfigUtils::getFetterUpgradeInfo(Key fetter, Key level)
{
    return find<table::FetterUpgradeInfo>("fetter level", {fetter, level}).first();
}

Rows<table::PokedexHero> ConfigUtils::getPokedexHero()
{
    return getTable<table::PokedexHero>();
}

const table::PokedexHero* ConfigUtils::getPokedexHeroByEntry(Key heroEntry)
{
    return find<table::PokedexHero>("hero_entry", {heroEntry}).first();
}

Rows<table::PokedexNpc> ConfigUtils::getPokedexNpc()
{
    return getTable<table::PokedexNpc>();
}

const table::PokedexNpc* ConfigUtils::getPokedexNpcByEntry(Key heroEntry)
{
    return find<table::PokedexNpc>("hero_entry", {heroEntry}).first();
}

// The campaign

const table::ChapterInfo* ConfigUtils::getChapterInfo(Key entry)
{
    return find<table::ChapterInfo>("entry", {entry}).first();
}

Rows<table::ChapterInfo> ConfigUtils::getChapterInfoByCatalog(Key catalog)
{
    return find<table::ChapterInfo>("catalog", {catalog});
}

const table::StageInfo* ConfigUtils::getStageInfoByEntry(Key entry)
{
    return find<table::StageInfo>("entry", {entry}).first();
}

const table::DailyChapterInfo* ConfigUtils::getDailyChapterInfo(Key entry)
{
    return find<table::DailyChapterInfo>("entry", {entry}).first();
}

const table::DailyStageInfo* ConfigUtils::getDailyStageInfoByEntry(Key entry)
{
    return find<table::DailyStageInfo>("entry", {entry}).first();
}

const table::DailyStageInfo* ConfigUtils::getDailyStageInfoByLastEntry(Key chapter, Key preStageNeed)
{
    return find<table::DailyStageInfo>("chapter pre_stage_need", {chapter, preStageNeed}).first();
}

const table::TeamstageInfo* ConfigUtils::getTeamStageInfo(Key entry)
{
    return find<table::TeamstageInfo>("entry", {entry}).first();
}

const table::StoryStageInfo* ConfigUtils::getStoryStageInfoConfigByEntry(Key stageEntry)
{
    return find<table::StoryStageInfo>("stage_entry", {stageEntry}).first();
}

Rows<table::StageInfoScene> ConfigUtils::getStageDecorates(Key scene)
{
    return find<table::StageInfoScene>("scene", {scene});
}

// Towers, trials, exploration

Rows<table::DungeonProgress> ConfigUtils::getAllDungeonProgress()
{
    return getTable<table::DungeonProgress>();
}

const table::DungeonProgress* ConfigUtils::getDungeonProgressInfo(Key id)
{
    return find<table::DungeonProgress>("id", {id}).first();
}

Rows<table::TrialsInfo> ConfigUtils::getTrialsInfo(Key trial)
{
    return find<table::TrialsInfo>("class", {trial});
}

const table::TowerProgress* ConfigUtils::getTowerProgressInfo(Key progress)
{
    return find<table::TowerProgress>("progress", {progress}).first();
}

Rows<table::TowerBuff> ConfigUtils::getTowerBuffInfoByLevel(Key stageEntry)
{
    return find<table::TowerBuff>("stage_entry", {stageEntry});
}

const table::PagodaFloorInfo* ConfigUtils::getPagodaFloorInfo(Key entry)
{
    return find<table::PagodaFloorInfo>("entry", {entry}).first();
}

Rows<table::PagodaFloorInfo> ConfigUtils::getPagodaFloorInfosByChapter(Key chapter)
{
    return find<table::PagodaFloorInfo>("chapter", {chapter});
}

const table::ExploreEventInfo* ConfigUtils::getExploreEventInfo(Key entry)
{
    return find<table::ExploreEventInfo>("entry", {entry}).first();
}

const table::BountyInfo* ConfigUtils::getBountyConfigByEntry(Key entry)
{
    return find<table::BountyInfo>("entry", {entry}).first();
}

// Stores

const table::StoreInfo* ConfigUtils::getStoreInfoByEntry(Key entry)
{
    return find<table::StoreInfo>("entry", {entry}).first();
}

const table::StoreGoodsInfo* ConfigUtils::getStoreGoodsInfo(Key entry)
{
    return find<table::StoreGoodsInfo>("entry", {entry}).first();
}

Rows<table::StoreGoodsInfo> ConfigUtils::getStoreInfoByStoreType(Key store)
{
    return find<table::StoreGoodsInfo>("store", {store});
}

const table::MallGoodsInfo* ConfigUtils::getMallGoodsInfoConfigByEntry(Key entry)
{
    return find<table::MallGoodsInfo>("entry", {entry}).first();
}

Rows<table::GiftPacksActivityRecharge> ConfigUtils::getActivityGiftPacks()
{
    return getTable<table::GiftPacksActivityRecharge>();
}

// Contests and field modes

const table::ChampionshipScoreLevel* ConfigUtils::getChampionshipScoreLevel(Key entry)
{
    return find<table::ChampionshipScoreLevel>("entry", {entry}).first();
}

const table::RealtimeInfo* ConfigUtils::getRealtimeInfo(Key grade)
{
    return find<table::RealtimeInfo>("entry", {grade}).first();
}

const table::MineInfo* ConfigUtils::getMineRoomInfoByEntry(Key entry)
{
    return find<table::MineInfo>("entry", {entry}).first();
}

const table::MineralInfo* ConfigUtils::getMinePointInfoByEntry(Key entry)
{
    return find<table::MineralInfo>("entry", {entry}).first();
}

Rows<table::MiningLadder> ConfigUtils::getMineRankAwards()
{
    return getTable<table::MiningLadder>();
}

const table::TransportGoodsInfo* ConfigUtils::getTransportConfigByEntry(Key entry)
{
    return find<table::TransportGoodsInfo>("entry", {entry}).first();
}

const table::TransportGoodsLevelNum* ConfigUtils::getTransportLevelConfig(Key level)
{
    return find<table::TransportGoodsLevelNum>("level", {level}).first();
}

const table::RelicTaskInfo* ConfigUtils::getRelicTask(Key entry, Key idx)
{
    return find<table::RelicTaskInfo>("entry idx", {entry, idx}).first();
}

// Draws and wishes

const table::GachaInfo* ConfigUtils::getGachaInfoConfigByEntry(Key entry)
{
    return find<table::GachaInfo>("entry", {entry}).first();
}

const table::TimedHeroInfo* ConfigUtils::getTimeHeroInfo(Key id)
{
    return find<table::TimedHeroInfo>("id", {id}).first();
}

const table::GlobalTimedHeroInfo* ConfigUtils::getLimitedGodInfo(Key heroEntry)
{
    return find<table::GlobalTimedHeroInfo>("hero_entry", {heroEntry}).first();
}

const table::DipperAccelerateInfo* ConfigUtils::getDipperAccelerateInfo(Key signInDays)
{
    return find<table::DipperAccelerateInfo>("sign_in_days", {signInDays}).first();
}

Rows<table::DipperChestInfo> ConfigUtils::getDipperChestInfos()
{
    return getTable<table::DipperChestInfo>();
}

Rows<table::DipperLevelInfo> ConfigUtils::getDipperLevelInfos()
{
    return getTable<table::DipperLevelInfo>();
}

Rows<table::DipperPrizePoolInfo> ConfigUtils::getDipperPrizePoolInfos()
{
    return getTable<table::DipperPrizePoolInfo>();
}

// The guild

const table::GuildJobInfo* ConfigUtils::getGuildJobConfig(Key job)
{
    return find<table::GuildJobInfo>("job", {job}).first();
}

const table::GuildLevelInfo* ConfigUtils::getGuildLevelConfigByLevel(Key level)
{
    return find<table::GuildLevelInfo>("level", {level}).first();
}

const table::GuildBadgeInfo* ConfigUtils::getGuildBadgeConfig(Key entry)
{
    return find<table::GuildBadgeInfo>("entry", {entry}).first();
}

const table::GuildExchangeInfo* ConfigUtils::getGuildExchangeConfigByTalent(Key talent)
{
    return find<table::GuildExchangeInfo>("talent", {talent}).first();
}

const table::GuildNpcInfo* ConfigUtils::getGuildNpcInfoConfigByEntry(Key entry)
{
    return find<table::GuildNpcInfo>("entry", {entry}).first();
}

const table::GuildRedPacketsInfo* ConfigUtils::getGuildRedPacketsConfigById(Key id)
{
    return find<table::GuildRedPacketsInfo>("id", {id}).first();
}

Rows<table::GuildTechLevelup> ConfigUtils::getGuildTechLevelInfoByEntry(Key entry)
{
    return find<table::GuildTechLevelup>("entry", {entry});
}

const table::GveInfo* ConfigUtils::getGveInfo(Key stage)
{
    return find<table::GveInfo>("stage", {stage}).first();
}

Rows<table::GvePoolInfo> ConfigUtils::getGvePoolInfo(Key pool)
{
    return find<table::GvePoolInfo>("pool", {pool});
}

// What follows from several rows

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
    int level = 0;
    while (privilege && level < privilege->vip_size() && Setting(privilege->vip(level)).number() <= 0)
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
    std::vector<const table::DropBase*> rewards;
    for (const auto& group : find<table::DropGroup>("drop_id", {dropId}))
        for (const auto& reward : find<table::DropBase>("drop_group_id", {group.drop_group_id()}))
            rewards.push_back(&reward);
    return rewards;
}

const table::HeroInfo* ConfigUtils::getHeroInfoByItem(Key item)
{
    auto heroes = find<table::HeroInfo>("item", {item});
    auto own = std::find_if(heroes.begin(), heroes.end(), [](const auto& hero) { return hero.is_active() == 1; });
    return own == heroes.end() ? heroes.first() : &*own;
}

const table::HeroInfo* ConfigUtils::getHeroInfoByEquip(Key equip)
{
    return find<table::HeroInfo>("equip", {equip}).first();
}

Rows<table::HeroInfo> ConfigUtils::getCanActiveHero()
{
    return find<table::HeroInfo>("is_active", {1});
}

int64_t ConfigUtils::getActiveHeroGhostStoneCount(Key hero)
{
    const auto* row = getHeroInfoByEntry(hero);
    return row ? row->convert_num() : 0;
}

std::vector<int64_t> ConfigUtils::getFriendShipInfoByType(Key hero, int64_t kind)
{
    std::vector<int64_t> named;
    for (const auto& friendship : getFriendShipInfoByEntry(hero)) {
        auto condition = Setting(friendship.condition()).numbers(); // the kind, then what it names
        if (!condition.empty() && static_cast<int64_t>(condition[0]) == kind)
            named.insert(named.end(), condition.begin() + 1, condition.end());
    }
    return named;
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
    for (const auto& level : find<table::WeaponAwakenInfo>("item", {item}))
        if (level.item_size() > 1 && level.item(1) == item.number())
            return &level;
    return nullptr;
}

int64_t ConfigUtils::getNpcSpellLevel(Key npcLevel)
{
    const auto* row = find<table::NpcSpellLevel>("npc_level", {npcLevel}).first();
    return row ? row->spell_level() : 0;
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
    return find<table::EquipRefineSpecialInfo>("position level micro_level", {position, level, microLevel}).first();
}

const table::ArtifactInfo* ConfigUtils::getArtifactItemInfo(Key piece)
{
    return find<table::ArtifactInfo>("item", {piece}).first();
}

const table::ArtifactLevelup* ConfigUtils::getArtifactLevelUpInfoByPlayerLevel(Key playerLevel)
{
    return find<table::ArtifactLevelup>("required_player_level", {playerLevel}).last();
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
    auto levels = find<table::ArtifactRefine>("required_player_level", {playerLevel});
    auto highest = std::max_element(levels.begin(), levels.end(),
                                    [](const auto& a, const auto& b) { return a.level() < b.level(); });
    return highest == levels.end() ? nullptr : &*highest;
}

int64_t ConfigUtils::getArtifactRefineMaxLevel()
{
    const auto* last = getTable<table::ArtifactRefine>().last();
    return last ? last->level() : 0;
}

int64_t ConfigUtils::getDragonSoulMaxLevel(Key soul)
{
    const auto* last = find<table::DragonSoul>("entry", {soul}).last();
    return last ? last->dragon_soul_level() : 0;
}

int64_t ConfigUtils::getDragonCrystalTotalStars(Key crystal)
{
    const auto* last = getDragonCrystalStarUpInfo(crystal).last();
    return last ? last->star_level() : 0;
}

const table::DragonCrystalInfo* ConfigUtils::getDragonCrystalInfoByComposeId(Key shard)
{
    return find<table::DragonCrystalInfo>("compose_item_id", {shard}).first();
}

const table::DragonCrystalInfo* ConfigUtils::getDragonCrystalSkillInfoByEntry(Key spell)
{
    const auto* star = find<table::DragonCrystalStarUp>("skill", {spell}).first();
    return star ? getDragonCrystalInfoByEntry(star->entry()) : nullptr;
}

Rows<table::ElementSprite> ConfigUtils::getSpiritBookInfo()
{
    return find<table::ElementSprite>("grade", {1});
}

const table::ElementBook* ConfigUtils::getSpiritBookInfoByLevel(Key level)
{
    return find<table::ElementBook>("level", {level}).first();
}

const table::StageInfo* ConfigUtils::getStageInfoByChapter(Key chapter)
{
    return find<table::StageInfo>("chapter", {chapter}).first();
}

const table::StageInfo* ConfigUtils::randomStage()
{
    constexpr int CAMPAIGN = 1;
    auto chapters = getChapterInfoByCatalog(CAMPAIGN);
    auto stages = chapters.empty() ? getTable<table::StageInfo>()
                                   : find<table::StageInfo>("chapter", {vz::Random::get().oneOf(chapters).entry()});
    return stages.empty() ? getTable<table::StageInfo>().first() : &vz::Random::get().oneOf(stages);
}

const table::TransportGoodsInfo* ConfigUtils::getTransportConfigByQuality(Key quality)
{
    return find<table::TransportGoodsInfo>("quality", {quality}).first();
}

template<class Row>
std::map<int64_t, Rows<Row>> ConfigUtils::groups(const std::string& column, int64_t (Row::*value)() const)
{
    std::map<int64_t, Rows<Row>> groups;
    for (const auto& row : getTable<Row>())
        if (auto [group, isNew] = groups.try_emplace((row.*value)()); isNew)
            group->second = find<Row>(column, {group->first});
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

std::vector<ConfigUtils::Reward> ConfigUtils::getPhoneBindItem() const
{
    return {{TYPE_ITEM, ITEM_DIAMOND_ENTRY, 100}, {TYPE_ITEM, ITEM_GOLD_ENTRY, 100'000}};
}

void ConfigUtils::reportErrors(int64_t hero) const
{
    vz::logOnce(fmt::format("no data of the hero {}, owned or not", hero));
}
