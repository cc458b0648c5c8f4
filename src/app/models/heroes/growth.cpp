#include "app/config/ConfigUtils.h"
#include "app/config/texts.h"
#include "app/manager/colors.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/heroes.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/words.h"
#include "app/manager/events/role.h"
#include "app/models/RoleModel.h"
#include "app/models/heroes/HeroModel.h"
#include "app/rules/composing.h"
#include "app/rules/displayInfo.h"
#include "app/rules/training.h"
#include "table/bonds.pb.h"
#include "table/functions.pb.h"
#include "table/growth.pb.h"
#include "table/items.pb.h"
#include "table/player.pb.h"
#include "table/talents.pb.h"
#include "vz/Text.h"
#include "vz/zip.h"

// Whether the player can afford upgrades of the hero itself.

static bool isOpen(int64_t function)
{
    return app.roleModel->isOpen(function);
}

static int64_t ownedAmount(int64_t item)
{
    return app.roleModel->getItemNum(item);
}

/// Sets or removes a red dot, and returns whether it is on.
bool HeroModel::mark(int kind, int slot, bool on)
{
    if (on)
        dots_.insert({kind, slot});
    else
        dots_.erase({kind, slot});
    return on;
}

// --- all steps

void HeroModel::calRedPot()
{
    if (isHeroOwned()) {
        canLevelUp();
        canAdvance();
        canHeroEvolution();
        isCanActiveFetter();
        canStarUp();
        canFetter();
        canTalentUpgrade();
        updateEquipDots();
        updateArtifactDots();
    }
    app.events.dispatch(HERO_RED_POT_REFRESH, entry());
}

bool HeroModel::calHeroUpdate()
{
    return canLevelUp() || canAdvance() || isCanActiveFetter() || canHeroEvolution() || canStarUp() ||
           updateEquipDots() || updateArtifactDots() || canFetter() || canTalentUpgrade();
}

/// Whether the hero itself can grow. The dots of equipment and artifacts have higher numbers.
bool HeroModel::canHeroUpdate() const
{
    return std::ranges::any_of(dots_, [](auto& dot) { return dot.first <= HERO_TALENT_RED_POT; });
}

/// Ignores the dot for a single equipment level.
bool HeroModel::canEquipArtifactUpdate() const
{
    return std::ranges::any_of(dots_, [](auto& dot) { return dot.first > HERO_EQUIP_STRONG_LV_UP; });
}

bool HeroModel::getEquipStrongRedPot() const
{
    return std::ranges::any_of(dots_, [](auto& dot) { return dot.first == HERO_EQUIP_STRONG_RED_POT; });
}

// --- single steps

bool HeroModel::canLevelUp()
{
    return mark(HERO_LV_UP_RED_POT, isHeroOwned() && isOpen(FUNCTION_HERO_LV_UP) && calLevelUp());
}

/// Whether the hero deserves a red dot for his level. He must be several levels below the highest that he may have now,
/// and the player must be able to afford more than two levels at once.
bool HeroModel::calLevelUp() const
{
    auto player = app.configUtils->getPlayerInfo(app.roleModel->getRoleLevel());
    auto now = app.configUtils->getHeroLevelUpByLevel(level()),
         next = app.configUtils->getHeroLevelUpByLevel(level() + 1);
    if (!player || !now || !next)
        return false;
    auto levelsBehind = static_cast<double>(player->hero_max_level() - level());
    if (levelsBehind < app.configUtils->getVariable("LEVEL_UP_DOT").number())
        return false;
    int64_t experience = record.xp();
    for (auto& potion : app.configUtils->getItemInfoByClass(EXP_ITEM))
        experience += ownedAmount(potion.entry()) * potion.exp();
    return experience > now->exp() + next->exp();
}

/// An evolution raises the hero's grade by one, for gold and items. Each quality has grades of its own.
bool HeroModel::canHeroEvolution()
{
    auto afford = [this] {
        int64_t growthKey = qualityInfo().sub_entry(); // stands for this hero at his present quality
        auto grades = app.configUtils->getHeroUpgradeByEntry(growthKey);
        auto cost = app.configUtils->getHeroUpgradeInfo(growthKey, grade());
        if (grades.empty() || !cost || grade() >= grades.last()->grade())
            return false;
        if (cost->gold() > app.roleModel->getGold() || level() < cost->require_level())
            return false;
        for (auto [item, amount] : vz::zip(cost->item(), cost->amount()))
            if (amount > ownedAmount(item))
                return false;
        return true;
    };
    return mark(HERO_EVO_RED_POT, isHeroOwned() && isOpen(FUNCTION_HERO_EVOLUTION) && afford());
}

/// Takes items out of what the player owns, and makes those that are missing. `taken` has what was taken before.
static bool takeOrMake(std::map<int64_t, int64_t>& taken, int64_t item, int64_t count)
{
    int64_t owned = std::min(count, ownedAmount(item) - taken[item]);
    taken[item] += owned;
    if (owned == count)
        return true;
    auto recipe = app.configUtils->getItemCompose(item);
    if (!recipe)
        return false;
    auto [material, amount] = materialOf(*recipe);
    return takeOrMake(taken, material, amount * (count - owned));
}

/// The next star level needs an item in each of the hero's star places. True if the player has the items for all empty
/// places, or can make them.
static bool canFillStarPlaces(const HeroModel& hero, const table::HeroStarInfo& cost)
{
    std::map<int64_t, int64_t> taken; // an item that was taken for one place can't be used for another
    for (int i = 0; i < cost.star_item_size(); i++)
        if (!hero.getStarItem(i + 1) && !takeOrMake(taken, cost.star_item(i), 1))
            return false;
    return true;
}

bool HeroModel::canStarUp()
{
    auto afford = [this] {
        auto cost = app.configUtils->getHeroStarInfo(star(), starLevel());
        bool isLast = !app.configUtils->getHeroStarInfo(star(), starLevel() + 1) &&
                      !app.configUtils->getHeroStarInfo(star() + 1, 0);
        if (!cost || isLast || cost->require_level() > app.roleModel->getRoleLevel())
            return false;
        int64_t soulStone = entry(); // it has its hero's number
        if (cost->gold() > app.roleModel->getGold() || ownedAmount(ITEM_STAR_STONE_ENTRY) < cost->star_stone() ||
            ownedAmount(soulStone) < cost->soul_stone())
            return false;
        return canFillStarPlaces(*this, *cost);
    };
    return mark(HERO_STAR_UP_RED_POT, isHeroOwned() && isOpen(FUNCTION_HERO_STAR_UP) && afford());
}

bool HeroModel::calItemCompose(int64_t item, int64_t count)
{
    auto recipe = app.configUtils->getItemCompose(item);
    if (!recipe)
        return ownedAmount(item) >= count;
    auto [material, amount] = materialOf(*recipe);
    int64_t missing = amount * count - ownedAmount(material);
    if (missing <= 0)
        return true;
    bool hasRecipe = app.configUtils->getItemCompose(material);
    return hasRecipe && calItemCompose(material, missing);
}

/// Each try brings the hero closer to the next level, by a random step. True only when the items suffice even if all
/// steps are the smallest.
bool HeroModel::canAdvance()
{
    auto afford = [this] {
        auto rows = app.configUtils->getTable<table::HeroAdvanceInfo>();
        auto row = std::ranges::find(rows, record.advance_level(), &table::HeroAdvanceInfo::level);
        if (row == rows.end() || record.advance_level() == rows.last()->level())
            return false;
        if (row->min_add_value() <= 0 || row->required_player_level() > app.roleModel->getRoleLevel())
            return false;
        int64_t tries = (row->max_value() + row->min_add_value() - 1) / row->min_add_value();
        return ownedAmount(ITEM_ADVANCE_ENTRY) >= tries * row->cost_num();
    };
    return mark(HERO_ADVANCE_RED_POT, isHeroOwned() && isOpen(FUNCTION_HERO_BREAK) && afford());
}

static bool isBelowTrainingLimit(const HeroModel& hero)
{
    auto limits = trainingCeiling(hero.info().vocation_id(), hero.level());
    if (!limits)
        return true; // nothing limits him
    auto& talents = hero.record.talent_info();
    if (!talents.has_attr())
        return true; // he has never been trained
    for (auto [trained, limited, limit] : vz::zip(talents.attr().attrs(), limits->attr_class(), limits->attr_value())) {
        bool isLimited = trained.type() == limited; // else the table has no limit for this attribute
        if (!isLimited || trained.value() < limit)
            return true;
    }
    return false;
}

/// Whether the player can pay for the training, and it can still raise something.
bool HeroModel::canTalentUpgrade()
{
    auto afford = [this] {
        auto function = app.configUtils->getFunctionByEntry(FUNCTION_NEW_TAlENT);
        auto costs = app.configUtils->getTalentUpgradeCostByVocationId(info().vocation_id());
        if (!function || costs.empty())
            return false;
        if (level() < function->player_level()) // training opens at a level that the hero must have reached, too
            return false;
        // There are three ways to pay. By the game's rules the dot only counts the first, which takes a single item.
        auto price = prizesOf(Setting(costs.first()->cost()));
        if (price.empty() || ownedAmount(price[0].refer()) < price[0].amount())
            return false;
        return isBelowTrainingLimit(*this);
    };
    return mark(HERO_TALENT_RED_POT, isHeroOwned() && isOpen(FUNCTION_NEW_TAlENT) && afford());
}

// --- bonds and friendships

bool HeroModel::canFetter()
{
    bool canGrow = std::ranges::any_of(record.fetters(), [](auto& bond) {
        return bond.status() == BOND_READY || bond.status() == BOND_READY_AND_SEEN;
    });
    return mark(HERO_FETTER_RED_POT, isHeroOwned() && isOpen(FUNCTION_HERO_FETTER) && canGrow);
}

bool HeroModel::hasSeen(const table::FriendshipInfo& friendship) const
{
    return app.roleModel->getRoleItem(fmt::format("{}{}_{}", FETTER_KEY, entry(), friendship.order())) == "1";
}

/// Whether the hero has a friendship whose goal is reached, and which the player hasn't looked at yet. Friendships
/// whose goal has been reached since the last call are announced.
bool HeroModel::isCanActiveFetter()
{
    if (!isHeroOwned())
        return mark(HERO_FRIEND_SHIP_RED_POT, false);
    auto friendships = app.roleModel->getFetterConfigByEntry(entry());
    if (reachedFriendships_.empty()) // the first call only stores what was reached before
        for (auto friendship : friendships)
            reachedFriendships_[friendship->order()] = app.roleModel->getFetterStatusByConfig(*friendship);
    else
        fetterOpenShowJudge();
    return mark(HERO_FRIEND_SHIP_RED_POT, std::ranges::any_of(friendships, [this](auto friendship) {
                    return app.roleModel->getFetterStatusByConfig(*friendship) && !hasSeen(*friendship);
                }));
}

void HeroModel::fetterOpenShowJudge()
{
    if (!isHeroOwned())
        return;
    for (auto friendship : app.roleModel->getFetterConfigByEntry(entry())) {
        bool isReached = app.roleModel->getFetterStatusByConfig(*friendship);
        bool wasReached = std::exchange(reachedFriendships_[friendship->order()], isReached);
        if (isReached && !wasReached)
            announce(*friendship);
    }
}

void HeroModel::announce(const table::FriendshipInfo& friendship) const
{
    constexpr int64_t TEXT_OPENED = 8062;
    auto name = text(info().name()) + (grade() > 0 ? fmt::format("+{}", grade()) : "");
    auto color = vz::colorText(colors::TALENT_TEXT_COLOR[static_cast<int>(quality())]);
    // In spite of its name, this event adds any text to the notice of what has changed on the hero's screen.
    app.events.dispatch(EQUIP_SHOW_EFFECT,
                        text(TEXT_OPENED, {color, name, text(WORD_IN_BRACKETS, {text(friendship.name())})}));
}
