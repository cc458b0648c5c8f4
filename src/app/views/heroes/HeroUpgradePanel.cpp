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

namespace heroes {

namespace {

enum Text : int64_t { TEXT_MOST = 4079, TEXT_AS_PLAYER = 990110 };

/// The player's level limits that of the heroes.
int64_t highestLevel()
{
    auto player = app.configUtils->getPlayerInfo(app.roleModel->getRoleLevel());
    return player ? player->hero_max_level() : 1;
}

}

void HeroUpgradePanel::show()
{
    levelUp_ = nullptr; // `showPotions` makes a new one
    showAttributes();
    // Below the player's highest level, the hero's limit can still rise.
    bool isFinished = hero().level() >= highestLevel() && isAtMaxPlayerLevel();
    isFinished ? showHighestReached() : showPotions();
}

void HeroUpgradePanel::showAttributes()
{
    showValue(0, text(WORD_LEVEL), fmt::format("{} / {}", hero().level(), highestLevel()));
    showValue(1, text(WORD_POWER), std::to_string(hero().ability()));
    constexpr int PLACES_FREE = 6; // the spell is below
    int place = 2;
    for (int id : HeroModel::ATTR_IDS)
        if (double value = hero().getAttrValueByAttrId(id); place < PLACES_FREE && value >= 1)
            showValue(place++, attributeName(id), vz::numberText(std::ceil(value)));
    auto spell = app.configUtils->getSpellInfoByEntry(hero().getSpell(1));
    if (!spell)
        return;
    kit::label(*card, {.at = {24, 88}, .anchor = {0, .5f}}, text(spell->name()),
               {.size = 20, .color = style::COST, .face = vz::Face::Serif});
    kit::label(*card, {.at = {24, 72}, .anchor = {0, 1}}, spellText(*spell, spell->effect_des(), hero().level()),
               style::PAPER.sized(16).wrapped(CARD.w - 48));
}

/// The potions, and a button that uses the smallest kind that the player has.
void HeroUpgradePanel::showPotions()
{
    auto level = app.configUtils->getHeroLevelUpByLevel(hero().level());
    std::vector<const table::ItemInfo*> potions;
    for (auto& item : app.configUtils->getItemInfoByClass(EXP_ITEM))
        if (item.exp() > 0)
            potions.push_back(&item);
    std::ranges::sort(potions, {}, [](auto item) { return item->exp(); });
    std::vector<int64_t> entries;
    int64_t smallest = 0;
    for (auto potion : potions) {
        entries.push_back(potion->entry());
        if (!smallest && app.roleModel->getItemNum(potion->entry()) > 0)
            smallest = potion->entry();
    }
    showExpItems(
        entries, hero().record.xp(), level ? std::max<int64_t>(1, level->exp()) : 1,
        [this](int64_t entry) { usePotions(entry, 1); }, [this](int64_t entry) { buy(entry); });
    constexpr int64_t MOST_AT_ONCE = 1000;
    levelUp_ = showAction(text(WORD_LEVEL_UP), hero().level() < highestLevel() && smallest,
                          [this, smallest] { usePotions(smallest, MOST_AT_ONCE); });
    if (hero().isHeroOwned() && hero().calLevelUp())
        kit::dot(*levelUp_);
}

/// Uses as many potions as the next level takes, at most so many. Without any, offers some for sale.
void HeroUpgradePanel::usePotions(int64_t item, int64_t most)
{
    if (!checkOwned())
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

/// Sells potions for gold. Potion 0 means the smallest one.
void HeroUpgradePanel::buy(int64_t item)
{
    auto smallest = app.configUtils->getItemInfoByClass(EXP_ITEM).first();
    auto potion = item ? app.configUtils->getItemInfoByEntry(item) : smallest;
    if (!potion)
        return;
    item = potion->entry();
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
