#include "app/views/heroes/HeroUpgradePanel.h"
#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/words.h"
#include "app/manager/screens/common.h"
#include "app/manager/toast.h"
#include "app/models/RoleModel.h"
#include "app/views/common/BuyDialog.h"
#include "table/growth.pb.h"
#include "table/items.pb.h"
#include "table/player.pb.h"
#include "table/spells.pb.h"
#include "vz/at.h"

namespace heroes {

namespace {

enum Text : int64_t { TEXT_MOST = 4079, TEXT_AS_PLAYER = 990110 };

/// The player's level limits that of the heroes.
int64_t highestLevel()
{
    auto player = app.configUtils->getPlayerInfo(app.roleModel->getRoleLevel());
    return player ? player->hero_max_level() : 1;
}

/// All kinds of potions, the smallest first.
std::vector<int64_t> kindsOfPotions()
{
    std::vector<const table::ItemInfo*> potions;
    for (auto& item : app.configUtils->getItemInfoByClass(EXP_ITEM))
        if (item.exp() > 0)
            potions.push_back(&item);
    std::ranges::sort(potions, {}, [](auto item) { return item->exp(); });
    std::vector<int64_t> kinds;
    for (auto potion : potions)
        kinds.push_back(potion->entry());
    return kinds;
}

}

void HeroUpgradePanel::show()
{
    levelUp_ = nullptr; // `showLevelUpButton` makes a new one
    showAttributes();
    showSkill();
    // Below the player's highest level, the hero's limit can still rise.
    bool isFinished = hero().level() >= highestLevel() && isAtMaxPlayerLevel();
    isFinished ? showHighestReached() : showPotions();
}

void HeroUpgradePanel::showAttributes()
{
    showValue(0, text(WORD_LEVEL), fmt::format("{} / {}", hero().level(), highestLevel()));
    showValue(1, text(WORD_POWER), std::to_string(hero().ability()));
    constexpr int PLACES_FREE = 6; // the skill is below
    int place = 2;
    for (int id : HeroModel::ATTR_IDS)
        if (double value = hero().getAttrValueByAttrId(id); place < PLACES_FREE && value >= 1)
            showValue(place++, attributeName(id), vz::numberText(std::ceil(value)));
}

/// The level that the hero's grades have given to his spells of this class, which is the one that counts in fights.
static int64_t spellLevelOf(const HeroModel& hero, int64_t spellClass)
{
    int64_t level = 0;
    for (auto& grade : app.configUtils->getHeroUpgradeByEntry(hero.qualityInfo().sub_entry()))
        for (auto& raised : Setting(grade.spell_fight()).pairs()) // a spell's class and entry
            if (grade.grade() <= hero.grade() && raised[0] == static_cast<double>(spellClass))
                level = grade.spell_level();
    return level;
}

/// The card has room for one of the hero's spells.
void HeroUpgradePanel::showSkill()
{
    constexpr int SKILL = 1; // its slot
    auto spell = app.configUtils->getSpellInfoByEntry(hero().getSpell(SKILL));
    if (!spell)
        return;
    kit::label(*card, {.at = {24, 88}, .anchor = {0, .5f}}, text(spell->name()),
               {.size = 20, .color = style::COST, .face = vz::Face::Serif});
    kit::label(*card, {.at = {24, 72}, .anchor = {0, 1}},
               spellText(*spell, spell->effect_des(), spellLevelOf(hero(), spell->class_())),
               style::PAPER.sized(16).wrapped(CARD.w - 48));
}

/// The experience from this level to the next. The last level has no next one: with 1, its bar stays empty.
static int64_t experienceOfLevel(int64_t level)
{
    auto row = app.configUtils->getHeroLevelUpByLevel(level);
    return row ? std::max<int64_t>(1, row->exp()) : 1;
}

void HeroUpgradePanel::showPotions()
{
    auto kinds = kindsOfPotions();
    auto useOne = [this](int64_t potion) { usePotions(potion, 1); };
    auto buyMore = [this](int64_t potion) { buy(potion); };
    showExpItems(kinds, hero().record.xp(), experienceOfLevel(hero().level()), useOne, buyMore);
    showLevelUpButton(kinds);
}

/// A button that uses many potions, of the smallest kind that the player has. Without any, it offers the smallest kind
/// of all for sale.
void HeroUpgradePanel::showLevelUpButton(const std::vector<int64_t>& kinds)
{
    auto owned = std::ranges::find_if(kinds, [](int64_t kind) { return app.roleModel->getItemNum(kind) > 0; });
    bool ownsAny = owned != kinds.end();
    int64_t potion = ownsAny ? *owned : vz::at(kinds, 0);
    constexpr int64_t MOST_AT_ONCE = 1000;
    bool canRise = hero().level() < highestLevel() && ownsAny; // else the button is grey, but still takes taps
    levelUp_ = showAction(text(WORD_LEVEL_UP), canRise, [this, potion] { usePotions(potion, MOST_AT_ONCE); });
    if (hero().isHeroOwned() && hero().calLevelUp()) // he is behind, and there are potions for several levels
        kit::dot(*levelUp_);
}

void HeroUpgradePanel::usePotions(int64_t item, int64_t most)
{
    if (!checkHeroOwned())
        return;
    if (hero().level() >= highestLevel())
        return toast(text(TEXT_AS_PLAYER));
    auto potion = app.configUtils->getItemInfoByEntry(item);
    int64_t owned = potion ? app.roleModel->getItemNum(item) : 0;
    if (owned == 0)
        return buy(item);
    auto level = app.configUtils->getHeroLevelUpByLevel(hero().level());
    int64_t missing = level ? std::max<int64_t>(1, level->exp() - hero().record.xp()) : 1;
    int64_t needed = (missing + potion->exp() - 1) / potion->exp();
    hero().levelUp(item, std::min({most, owned, needed}));
}

/// Sells such potions for gold.
void HeroUpgradePanel::buy(int64_t item)
{
    auto potion = app.configUtils->getItemInfoByEntry(item);
    if (!potion)
        return;
    constexpr int64_t ANY_NUMBER = 0;
    if (potion->price() <= 0) // not for sale
        return app.scene->openPanel(GAIN_RESOURCE_PANEL, item, ANY_NUMBER);
    // As many as the gold pays for and as fit into the bag.
    constexpr int64_t AT_ONCE = 9999;
    int64_t room = potion->stackable() > 0 ? potion->stackable() - app.roleModel->getItemNum(item) : AT_ONCE;
    int64_t most = std::min(room, app.roleModel->getGold() / potion->price());
    if (most <= 0)
        return toast(room <= 0 ? TEXT_MOST : WORD_NOT_ENOUGH_GOLD);
    vz::make<BuyGoodsDialog>(
        BuyGoodsDialog::Options{.good = {item},
                                .price = {ITEM_GOLD_ENTRY, static_cast<double>(potion->price())},
                                .max_num = most,
                                .callBack = [item](int64_t amount) { app.roleModel->buyItem(item, amount); }})
        ->open();
}

}
