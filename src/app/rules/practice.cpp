#include "app/rules/practice.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/heroes.h"
#include "table/contests.pb.h"
#include "vz/zip.h"
#include <bit>
#include <numeric>

// --- runes

const table::RuneInfo* runeInfo(int64_t item)
{
    auto rows = tables().getTable<table::RuneInfo>();
    auto row = std::ranges::find(rows, item, &table::RuneInfo::item);
    return row == rows.end() ? nullptr : &*row;
}

AttributeBonuses bonusesOf(const msg::RuneRecord& rune)
{
    AttributeBonuses bonuses;
    addBonuses(bonuses, rune.attr_class(), rune.attr_value());
    return bonuses;
}

int64_t starsOf(const msg::RuneRecord& rune)
{
    return std::accumulate(rune.star().begin(), rune.star().end(), int64_t{0});
}

int64_t strengthOf(const AttributeBonuses& bonuses)
{
    constexpr int64_t HP = 1001, ATTACK = 2001, DEFENCE = 3001;                              // attribute classes
    constexpr std::pair<int64_t, double> WEIGHTS[] = {{ATTACK, 4}, {DEFENCE, 3}, {HP, .45}}; // as in heroes' own power
    double power = 0;
    for (auto [kind, weight] : WEIGHTS)
        if (auto bonus = bonuses.find(kind); bonus != bonuses.end())
            power += bonus->second * weight;
    return std::llround(power);
}

/// How many attributes on all these runes have enough stars.
static int64_t countWithStars(const std::vector<const msg::RuneRecord*>& runes, int64_t neededStars)
{
    int64_t count = 0;
    for (auto rune : runes)
        for (auto [kind, stars] : vz::zip(rune->attr_class(), rune->star()))
            count += kind && stars >= neededStars; // kind 0: the rune has no such attribute
    return count;
}

std::vector<RuneMastery> runeMasteries(const std::vector<const msg::RuneRecord*>& worn)
{
    std::vector<RuneMastery> masteries;
    auto rows = tables().getMasterInfo()[RUNE_MASTER];
    for (auto& row : rows) {
        auto stars = static_cast<int64_t>(row.arg(0));
        RuneMastery mastery{
            .stars = stars, .needed = row.progress(), .count = countWithStars(worn, stars), .bonuses = {}};
        addBonuses(mastery.bonuses, row.attr_class(), row.attr_value());
        masteries.push_back(std::move(mastery));
    }
    return masteries;
}

RedrawingPrice redrawingPrice(int64_t locks, bool inDiamonds)
{
    // Pairs of an item and its amount: first the price in an item of its own, then the one in diamonds.
    auto prices = tables().getVariable("RUNE_REFRESH_COST").pairs();
    if (prices.size() < 2)
        return {};
    auto& price = prices[inDiamonds ? 1 : 0];
    auto item = static_cast<int64_t>(price[0]), amount = static_cast<int64_t>(price[1]);
    int64_t lockedAttributes = std::popcount(static_cast<uint64_t>(locks));
    return {.item = item, .amount = amount * (1 + lockedAttributes)};
}

// --- training

std::vector<TrainingWay> trainingWays()
{
    std::vector<TrainingWay> ways;
    // An item and how many, then the fewest and the most steps by which one training changes an attribute.
    for (auto& way : tables().getVariable("HERO_TRAIN_COST").pairs())
        if (way.size() == 4)
            ways.push_back({.item = static_cast<int64_t>(way[0]),
                            .amount = static_cast<int64_t>(way[1]),
                            .least = static_cast<int64_t>(way[2]),
                            .most = static_cast<int64_t>(way[3])});
    return ways;
}

std::vector<TrainedAttribute> trainedAttributes(int64_t heroLevel)
{
    std::vector<TrainedAttribute> attributes;
    for (auto& attribute : tables().getVariable("HERO_TRAIN_MAX").pairs()) { // attribute class, size of a step
        auto step = static_cast<int64_t>(attribute[1]);
        attributes.push_back({.kind = static_cast<int64_t>(attribute[0]), .step = step, .most = step * heroLevel});
    }
    attributes.resize(TRAINED_ATTRIBUTES);
    return attributes;
}

// --- spells

int64_t spellLevelOf(const msg::HeroPractice& practice, int place)
{
    return place < practice.spell_levels_size() ? practice.spell_levels(place) : 0;
}

int64_t highestSpellLevel()
{
    return setting("SPELL_LEVEL_MAX");
}

int64_t spellLevelCost(int64_t level)
{
    return setting("SPELL_LEVEL_GOLD") * (level + 1);
}

// --- magic: a hero has levels in several places, each for one attribute

int64_t highestMagic()
{
    return static_cast<int64_t>(tables().getTable<table::MagicLevelupInfo>().size());
}

int64_t magicLevel(const msg::HeroMagic& magic)
{
    return std::max<int64_t>(1, magic.level());
}

static int64_t expBetweenLevels(int place, int64_t from, int64_t to)
{
    int64_t exp = 0;
    for (auto& row : tables().getTable<table::MagicLevelupInfo>())
        if (row.level() >= from && row.level() < to && place < row.exp_size())
            exp += row.exp(place);
    return exp;
}

int64_t magicExpToLevel(int place, const msg::HeroMagic& magic, int64_t level)
{
    return std::max<int64_t>(0, expBetweenLevels(place, magicLevel(magic), level) - magic.exp());
}

int64_t magicExpOfItem(int64_t item)
{
    for (auto& food : tables().getVariable("MAGIC_EXP").pairs())
        if (static_cast<int64_t>(food[0]) == item)
            return static_cast<int64_t>(food[1]);
    return 0;
}

enum MagicCurrency { MAGIC_GOLD, MAGIC_DIAMONDS }; // in the order of the setting
static int64_t magicCost(int64_t experience, MagicCurrency currency)
{
    auto prices = tables().getVariable("MAGIC_COST").numbers();
    return currency < prices.size() ? std::llround(std::ceil(static_cast<double>(experience) * prices[currency])) : 0;
}

int64_t magicGoldCost(int64_t experience)
{
    return magicCost(experience, MAGIC_GOLD);
}

int64_t magicDiamondCost(int64_t experience)
{
    return magicCost(experience, MAGIC_DIAMONDS);
}

bool isMagicOpen(const table::MagicInfo& magic, const msg::HeroRecord& hero)
{
    // The table has quality and grade in one number: 32 is quality 3 and grade 2.
    return hero.quality() * 10 + std::min<int64_t>(hero.grade(), 9) >= magic.quality();
}

void addMagicExp(int place, msg::HeroMagic& magic, int64_t experience)
{
    magic.set_exp(magic.exp() + experience);
    magic.set_level(magicLevel(magic)); // 0 in a new record, though levels begin at 1
    while (magic.level() < highestMagic()) {
        int64_t needed = expBetweenLevels(place, magic.level(), magic.level() + 1);
        if (magic.exp() < needed)
            return;
        magic.set_exp(magic.exp() - needed);
        magic.set_level(magic.level() + 1);
    }
    magic.set_exp(0); // there is no further level
}

double magicValue(const table::MagicInfo& row, int64_t level)
{
    return row.arg() + row.arg_add() * static_cast<double>(level - 1);
}

AttributeBonuses bonusesOf(const msg::HeroPractice& practice)
{
    AttributeBonuses bonuses;
    auto attributes = trainedAttributes(0); // their kinds are the same at every level
    for (int i = 0; i < std::min(practice.trained_size(), TRAINED_ATTRIBUTES); i++)
        bonuses[attributes[static_cast<size_t>(i)].kind] += static_cast<double>(practice.trained(i));
    for (auto& row : tables().getTable<table::MagicInfo>())
        if (row.entry() <= practice.magics_size())
            bonuses[row.attr_class()] +=
                magicValue(row, magicLevel(practice.magics(static_cast<int>(row.entry()) - 1)));
    return bonuses;
}
