#pragma once
#include "app/rules/dragonsoul.h"
#include "message/practice.pb.h"
#include "message/rune.pb.h"
#include "table/practice.pb.h"

// Rules of runes, training, spell levels and magic that client and server share.

inline constexpr int RUNE_PLACES = 6, RUNE_ATTRIBUTES = 4;
inline constexpr int TRAINED_ATTRIBUTES = 3;

// --- runes
/// Null for an item that isn't a rune.
const table::RuneInfo* runeInfo(int64_t item);
AttributeBonuses bonusesOf(const msg::RuneRecord& rune);
int64_t starsOf(const msg::RuneRecord& rune);
/// The power that runes add to a hero. Of their attributes only attack, defence and hit points count.
int64_t strengthOf(const AttributeBonuses& bonuses);
/// A level of rune mastery. It needs a number of attributes with enough stars on a hero's runes.
struct RuneMastery
{
    int64_t stars;  // stars that each attribute needs
    int64_t needed; // attributes
    int64_t count;
    AttributeBonuses bonuses;
    bool isReached() const { return count >= needed; }
};
/// All levels of rune mastery, and how far a hero with these runes is with each.
std::vector<RuneMastery> runeMasteries(const std::vector<const msg::RuneRecord*>& worn);
/// What it costs to redraw a rune's attributes. `item` is 0 if the tables have no price.
struct RedrawingPrice
{
    int64_t item = 0, amount = 0;
};
/// `locks` has a bit for each attribute that stays as it is. Each costs as much again as the redrawing itself.
RedrawingPrice redrawingPrice(int64_t locks, bool inDiamonds);

// --- training
struct TrainingWay
{
    int64_t item, amount; // the price of one training
    int64_t least, most;  // by how many steps an attribute changes
};
std::vector<TrainingWay> trainingWays();
struct TrainedAttribute
{
    int64_t kind;
    int64_t step; // the size of a step
    int64_t most;
};
std::vector<TrainedAttribute> trainedAttributes(int64_t heroLevel);

// --- spells
int64_t spellLevelOf(const msg::HeroPractice& practice, int place);
int64_t highestSpellLevel();
/// The price in gold. A spell point is needed, too.
int64_t spellLevelCost(int64_t level);

// --- magic: levels in several places, each for one attribute
int64_t highestMagic();
/// Levels begin at 1.
int64_t magicLevel(const msg::HeroMagic& magic);
/// The value of the row's attribute at that level.
double magicValue(const table::MagicInfo& row, int64_t level);
/// The experience still needed to reach a level.
int64_t magicExpToLevel(int place, const msg::HeroMagic& magic, int64_t level);
/// The experience that an item gives; 0 for other items.
int64_t magicExpOfItem(int64_t item);
/// The price of experience: gold in addition to the items, or diamonds instead of them.
int64_t magicGoldCost(int64_t experience);
int64_t magicDiamondCost(int64_t experience);
/// Whether the hero's quality and grade are high enough for this place.
bool isMagicOpen(const table::MagicInfo& magic, const msg::HeroRecord& hero);
/// Adds experience, and the levels that it brings.
void addMagicExp(int place, msg::HeroMagic& magic, int64_t experience);

/// The bonuses of everything but runes.
AttributeBonuses bonusesOf(const msg::HeroPractice& practice);
