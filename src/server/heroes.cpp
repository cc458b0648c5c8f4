#include "server/heroes.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/notices.h"
#include "app/manager/constants/tasks.h"
#include "app/rules/amounts.h"
#include "app/rules/equipment.h"
#include "app/rules/protocol.h"
#include "app/rules/soulstones.h"
#include "message/hero.pb.h"
#include "server/Feature.h"
#include "server/Server.h"
#include "server/chat.h"
#include "server/prices.h"
#include "server/tasks.h"
#include "table/equipment.pb.h"
#include "table/functions.pb.h"
#include "table/growth.pb.h"
#include "table/heroes.pb.h"
#include "table/items.pb.h"
#include "table/player.pb.h"
#include "vz/at.h"

namespace server {

namespace {

/// The price in a row: two parallel lists of items and amounts, and gold.
template<class Row>
std::vector<Price> costOf(const Row& row)
{
    auto prices = pricesIn(row.item(), row.amount());
    prices.push_back({ITEM_GOLD_ENTRY, row.gold()});
    return prices;
}

/// Raises a hero's level: by one potion after the other, and none once the hero can't rise any more.
int levelUp(Player& player, const msg::HeroUpLevelReq& request, msg::HeroUpLevelRes&)
{
    auto hero = player.changeHero(request.hero_entry());
    auto item = tables().getItemInfoByEntry(request.item());
    if (!hero || !item || item->class_() != EXP_ITEM || item->exp() <= 0 || request.amount() < 1)
        return proto::NOT_FOUND;
    if (player.amount(request.item()) < request.amount())
        return proto::NOT_ENOUGH;
    int64_t levels = 0, drunk = 0;
    for (; drunk < request.amount() && hero->level() < heroLevelCap(player); drunk++)
        levels += addHeroExperience(player, *hero, item->exp());
    if (drunk == 0)
        return proto::LEVEL_TOO_LOW;
    player.pay({{request.item(), drunk}});
    count(player, TASK_HERO_LEVEL_UP, levels);
    return 0;
}

int buyPotions(Player& player, const msg::BuyExpPotionReq& request, msg::BuyExpPotionRes&)
{
    auto item = tables().getItemInfoByEntry(request.item());
    if (!item || item->class_() != EXP_ITEM || item->price() <= 0 || request.amount() < 1 ||
        request.amount() > MAX_AT_ONCE)
        return proto::NOT_FOUND;
    if (item->stackable() > 0 && request.amount() > item->stackable() - player.amount(item->entry()))
        return proto::LIMIT_REACHED;
    if (!player.pay({{ITEM_GOLD_ENTRY, item->price() * request.amount()}}))
        return proto::NOT_ENOUGH;
    player.add(item->entry(), request.amount());
    return 0;
}

/// Raises a hero by a grade. Each quality of a hero has grades of its own.
int raiseGrade(Player& player, const msg::HeroUpgradeReq& request, msg::HeroUpgradeRes&)
{
    auto hero = player.changeHero(request.hero_entry());
    auto quality = hero ? tables().getHeroQualityInfo(hero->entry(), hero->quality()) : nullptr;
    auto step = quality ? tables().getHeroUpgradeInfo(quality->sub_entry(), hero->grade()) : nullptr;
    if (!step)
        return proto::NOT_FOUND;
    if (!tables().getHeroUpgradeInfo(quality->sub_entry(), hero->grade() + 1))
        return proto::ALREADY_DONE;
    if (hero->level() < step->require_level())
        return proto::LEVEL_TOO_LOW;
    if (!player.pay(costOf(*step)))
        return proto::NOT_ENOUGH;
    hero->set_grade(hero->grade() + 1);
    count(player, TASK_HERO_UPGRADE);
    return 0;
}

const table::HeroStarInfo* nextStar(const table::HeroStarInfo& step)
{
    auto steps = tables().getTable<table::HeroStarInfo>();
    auto next = std::find_if(steps.begin(), steps.end(), [&](auto& row) { return row.entry() == step.entry() + 1; });
    return next == steps.end() ? nullptr : &*next;
}

/// Raises a hero by a star, or a step towards one. All items for it must be in their places.
int starUp(Player& player, const msg::HeroUpStarReq& request, msg::HeroUpStarRes&)
{
    auto hero = player.changeHero(request.hero_entry());
    auto step = hero ? tables().getHeroStarInfo(hero->star(), hero->star_level()) : nullptr;
    if (!step)
        return proto::NOT_FOUND;
    auto next = nextStar(*step);
    if (!next)
        return proto::ALREADY_DONE;
    if (player.level() < step->require_level())
        return proto::LEVEL_TOO_LOW;
    for (int i = 0; i < step->star_item_size(); i++)
        if (step->star_item(i) && vz::at(hero->star_items(), i) != step->star_item(i))
            return proto::NOT_YET; // an item is missing in its place
    if (!player.pay({{ITEM_GOLD_ENTRY, step->gold()},
                     {ITEM_STAR_STONE_ENTRY, step->star_stone()},
                     {hero->entry(), step->soul_stone()}})) // a hero's own stones have the hero's number
        return proto::NOT_ENOUGH;
    hero->set_star(next->star());
    hero->set_star_level(next->level());
    clearStarItems(*hero);
    count(player, TASK_STAR_UP);
    return 0;
}

/// Places one item that the next star needs, or all that the player has.
int setStarItem(Player& player, const msg::HeroActiveStarItemReq& request, msg::HeroActiveStarItemRes&)
{
    auto hero = player.changeHero(request.hero_entry());
    auto step = hero ? tables().getHeroStarInfo(hero->star(), hero->star_level()) : nullptr;
    if (!step || hero->star_items_size() < step->star_item_size())
        return proto::NOT_FOUND;
    int placed = 0;
    for (int i = 0; i < step->star_item_size(); i++) {
        bool isMeant = request.onekey() || i == request.index(); // counted from 0
        if (isMeant && !hero->star_items(i) && step->star_item(i) && player.pay({{step->star_item(i), 1}})) {
            hero->set_star_items(i, step->star_item(i));
            placed++;
        }
    }
    return placed ? 0 : proto::NOT_ENOUGH;
}

/// Turns a hero's soul stones into the hero.
int unlockHero(Player& player, const msg::HeroCallReq& request, msg::HeroCallRes&)
{
    auto row = tables().getHeroInfoByEntry(request.hero_entry());
    bool canBeOwned = row && row->is_active() == 1; // the table also has monsters
    if (!canBeOwned)
        return proto::NOT_FOUND;
    if (player.hero(row->entry()))
        return proto::ALREADY_DONE;
    if (!player.pay({{row->item(), row->convert_num()}})) // the soul stones
        return proto::NOT_ENOUGH;
    announceHero(player, NOTICE_ENTRY_GET_HERO, player.addHero(row->entry()));
    count(player, TASK_RECRUIT);
    return 0;
}

int raiseQuality(Player& player, const msg::HeroUpQualityReq& request, msg::HeroUpQualityRes&)
{
    auto hero = player.changeHero(request.hero_entry());
    if (!hero)
        return proto::NOT_FOUND;
    if (!tables().getHeroQualityInfo(hero->entry(), hero->quality() + 1))
        return proto::ALREADY_DONE;
    auto cost = setting("HERO_UPQUALITY_COST");
    bool hasPrice = cost > 0; // without the setting nobody can raise the quality: it would be free
    if (!hasPrice || !player.pay({{ITEM_HERO_QUALITY_ENTRY, cost}}))
        return proto::NOT_ENOUGH;
    hero->set_quality(hero->quality() + 1);
    announceHero(player, NOTICE_UPDATE_HERO, *hero);
    return 0;
}

/// Turns universal stones into the soul stones of one hero.
int convertStones(Player& player, const msg::SoulStoneConvertReq& request, msg::SoulStoneConvertRes&)
{
    if (!request.god_item() || request.god_item() != universalStoneFor(request.soul_item()) || request.amount() < 1)
        return proto::NOT_FOUND;
    if (!player.pay({{request.god_item(), request.amount()}}))
        return proto::NOT_ENOUGH;
    player.add(request.soul_item(), request.amount());
    return 0;
}

// --- equipment

/// By chance, an upgrade of equipment counts twice.
bool isDoubleUpgrade(Player& player)
{
    constexpr int64_t LUCKY_PERCENT = 8;
    return player.server.random.between(1, 100) <= LUCKY_PERCENT;
}

/// False when the piece has reached the limit, or the player can't pay.
bool strengthenOnce(Player& player, msg::HeroEquipRecord& equip, int64_t cap, msg::HeroEquipUpLevelRes& reply)
{
    auto cost = equip.level() < cap ? tables().getEquipLevelUpCost(equip.position(), equip.level() + 1) : nullptr;
    if (!cost || !player.pay({{ITEM_GOLD_ENTRY, cost->cost_value()}}))
        return false;
    int64_t levels = equip.level() + 2 <= cap && isDoubleUpgrade(player) ? 2 : 1;
    equip.set_level(equip.level() + levels);
    reply.set_cri_hit_times(reply.cri_hit_times() + levels - 1);
    reply.set_levelup_times(reply.levelup_times() + 1);
    reply.set_level_add(reply.level_add() + levels);
    return true;
}

/// The highest level of equipment, a multiple of the player's own.
int64_t equipLevelCap(Player& player)
{
    double timesPlayerLevel = tables().getVariable("EQUIP_LEVELUP_MAXLEVEL_MUL").number();
    return static_cast<int64_t>(static_cast<double>(player.level()) * timesPlayerLevel);
}

/// Strengthens the chosen piece once. Or, with `ALL_PIECES`, strengthens all that the hero wears until the money is
/// spent, each time the piece of the lowest level: it costs least, and masteries count the lowest level.
int strengthen(Player& player, const msg::HeroEquipUpLevelReq& request, msg::HeroEquipUpLevelRes& reply)
{
    auto chosen = equipOf(player, request.hero_entry(), request.position());
    if (!chosen)
        return proto::NOT_FOUND;
    int64_t cap = equipLevelCap(player);
    bool isAll = request.level() == ALL_PIECES;
    auto& pieces = *player.changeHero(request.hero_entry())->mutable_equips();
    auto nextPiece = [&]() -> msg::HeroEquipRecord& {
        return isAll ? *std::ranges::min_element(pieces, {}, &msg::HeroEquipRecord::level) : *chosen;
    };
    bool canGoOn = true;
    do
        canGoOn = strengthenOnce(player, nextPiece(), cap, reply);
    while (isAll && canGoOn);
    if (reply.levelup_times() == 0)
        return nextPiece().level() >= cap ? proto::LEVEL_TOO_LOW : proto::NOT_ENOUGH;
    count(player, TASK_EQUIP_STRONG, reply.levelup_times());
    return 0;
}

/// Raises a piece of equipment to its next quality.
int raiseEquip(Player& player, const msg::HeroEquipUpqualityReq& request, msg::HeroEquipUpqualityRes&)
{
    auto equip = equipOf(player, request.hero_entry(), request.position());
    auto step = equip ? tables().getEquipQualityConfig(equip->position(), equip->quality()) : nullptr;
    if (!step)
        return proto::NOT_FOUND;
    if (step->next_quality() == 0)
        return proto::ALREADY_DONE;
    if (player.level() < step->required_player_level())
        return proto::LEVEL_TOO_LOW;
    if (!player.pay(costOf(*step)))
        return proto::NOT_ENOUGH;
    equip->set_quality(step->next_quality());
    return 0;
}

/// The same for a message without a reply. No screen of the game sends it at present.
void raiseEquipWithoutReply(Player& player, const msg::HeroEquipUpgradeReq& request)
{
    msg::HeroEquipUpqualityReq same;
    same.set_hero_entry(request.hero_entry());
    same.set_position(request.position());
    msg::HeroEquipUpqualityRes reply;
    raiseEquip(player, same, reply);
}

/// Weapons and other pieces have tables of their own.
template<class Row>
int awakenTo(Player& player, msg::HeroEquipRecord& equip, const Row* next)
{
    if (!next)
        return proto::ALREADY_DONE;
    if (player.level() < next->required_player_level())
        return proto::LEVEL_TOO_LOW;
    if (!player.pay(costOf(*next)))
        return proto::NOT_ENOUGH;
    equip.set_awaken_level(next->level());
    return 0;
}

int awaken(Player& player, const msg::HeroEquipAwakenReq& request, msg::HeroEquipAwakenRes&)
{
    auto equip = equipOf(player, request.hero_entry(), request.position());
    if (!equip)
        return proto::NOT_FOUND;
    int64_t next = equip->awaken_level() + 1;
    return equip->position() == WEAPON_SLOT
               ? awakenTo(player, *equip, tables().getWeaponAwakenConfigByEntry(equip->entry(), next))
               : awakenTo(player, *equip, tables().getEquipAwakenConfigByPosition(equip->position(), next));
}

/// Refines a piece of equipment with grit, and uses no more than it needs.
int refineEquip(Player& player, const msg::HeroEquipRefineReq& request, msg::HeroEquipRefineRes& reply)
{
    auto equip = equipOf(player, request.hero_entry(), request.position());
    auto grits = getRefineConsume();
    auto grit = std::ranges::find(grits, request.item_entry(), &table::ItemInfo::entry);
    if (!equip || grit == grits.end() || request.item_amount() < 1)
        return proto::NOT_FOUND;
    if (!refiningExpNeeded(*equip))
        return proto::ALREADY_DONE;
    if (player.amount(request.item_entry()) < request.item_amount())
        return proto::NOT_ENOUGH;
    int64_t used = 0, times = isDoubleUpgrade(player) ? 2 : 1;
    for (; used < request.item_amount() && refiningExpNeeded(*equip); used++)
        refine(*equip, times * (*grit)->exp());
    player.pay({{request.item_entry(), used}});
    reply.set_cri_times(times);
    return 0;
}

Feature feature(ALWAYS_OPEN, [] {
    on<msg::HeroUpLevelReq>(levelUp);
    on<msg::BuyExpPotionReq>(buyPotions);
    on<msg::HeroCallReq>(unlockHero);
    on<msg::SoulStoneConvertReq>(convertStones);
});
Feature grades(FUNCTION_HERO_EVOLUTION, [] { on<msg::HeroUpgradeReq>(raiseGrade); });
Feature stars(FUNCTION_HERO_STAR_UP, [] {
    on<msg::HeroUpStarReq>(starUp);
    on<msg::HeroActiveStarItemReq>(setStarItem);
});
Feature quality(FUNCTION_HERO_QUALITY, [] { on<msg::HeroUpQualityReq>(raiseQuality); });
Feature strengthening(FUNCTION_EQUIP_STRONG, [] { on<msg::HeroEquipUpLevelReq>(strengthen); });
Feature equipQuality(FUNCTION_EQUIP_QUAILITY, [] {
    on<msg::HeroEquipUpqualityReq>(raiseEquip);
    on<msg::HeroEquipUpgradeReq>(raiseEquipWithoutReply);
});
Feature awakening(FUNCTION_EQUIP_AWAKEN, [] {
    on<msg::HeroEquipAwakenReq>(awaken);
    on<msg::HeroEquipRefineReq>(refineEquip);
});

}

int64_t heroLevelCap(Player& player)
{
    auto row = tables().getPlayerInfo(player.level());
    return row ? row->hero_max_level() : 1;
}

msg::HeroEquipRecord* equipOf(Player& player, int64_t hero, int64_t position)
{
    auto record = player.changeHero(hero);
    if (!record)
        return nullptr;
    for (auto& equip : *record->mutable_equips())
        if (equip.position() == position)
            return &equip;
    return nullptr;
}

void clearStarItems(msg::HeroRecord& hero)
{
    hero.clear_star_items();
    hero.mutable_star_items()->Resize(STAR_ITEMS, 0);
}

int64_t addHeroExperience(Player& player, msg::HeroRecord& hero, int64_t experience)
{
    int64_t cap = heroLevelCap(player), before = hero.level();
    if (before >= cap)
        return 0;
    hero.set_xp(hero.xp() + experience);
    while (hero.level() < cap) {
        auto row = tables().getHeroLevelUpByLevel(hero.level());
        if (!row || row->exp() <= 0 || hero.xp() < row->exp())
            break;
        hero.set_xp(hero.xp() - row->exp());
        hero.set_level(hero.level() + 1);
    }
    return hero.level() - before;
}

void addLineupExperience(Player& player, int64_t forEachHero, int64_t forPlayer)
{
    int64_t levels = 0;
    for (int64_t entry : player.info().units())
        if (auto hero = entry ? player.changeHero(entry) : nullptr)
            levels += addHeroExperience(player, *hero, forEachHero);
    count(player, TASK_HERO_LEVEL_UP, levels);
    player.addExperience(forPlayer);
}

}
