#pragma once
#include "app/rules/dragons.h"
#include "message/practice.pb.h"
#include "message/rune.pb.h"
#include "table/practice.pb.h"

// What runes, training, spell levels and the spirit cost and bring, as screen and server both count it.

inline constexpr int RUNE_PLACES = 6, RUNE_ATTRIBUTES = 4;
inline constexpr int TRAINED_ATTRIBUTES = 3;

// --- runes
/// None for an item that is no rune.
const table::RuneInfo* runeInfo(int64_t item);
Gains gainsOf(const msg::RuneRecord& rune);
int64_t starsOf(const msg::RuneRecord& rune);
int64_t strengthOf(const Gains& gains);
/// The steps of mastery that the runes of a hero have reached, by how many of their attributes have the stars for each.
struct RuneMastery
{
    int64_t stars;  // that an attribute needs
    int64_t needed; // attributes
    int64_t count;
    Gains gains;
    bool isReached() const { return count >= needed; }
};
std::vector<RuneMastery> runeMasteries(const std::vector<const msg::RuneRecord*>& worn);
/// An item and how many, with so many attributes locked; or diamonds.
std::pair<int64_t, int64_t> refreshCost(int64_t locks, bool diamond);

// --- training
struct TrainingWay
{
    int64_t item, amount; // for one time
    int64_t least, most;  // steps that it changes an attribute by
};
std::vector<TrainingWay> trainingWays();
struct TrainedAttribute
{
    int64_t kind;
    int64_t step; // by which it changes
    int64_t most;
};
std::vector<TrainedAttribute> trainedAttributes(int64_t heroLevel);

// --- spells
int64_t spellLevelOf(const msg::HeroPractice& practice, int place);
int64_t highestSpellLevel();
/// Gold, beside one spell point.
int64_t spellLevelCost(int64_t level);

// --- the spirit
int64_t highestMagic();
/// Everybody begins at 1.
int64_t magicLevel(const msg::HeroMagic& magic);
/// The value of the row's attribute at that level.
double magicValue(const table::MagicInfo& row, int64_t level);
/// What the levels from one to the other take, less what has been gathered.
int64_t magicExp(int place, const msg::HeroMagic& magic, int64_t level);
/// The experience in one item; 0 for what the spirit doesn't take.
int64_t magicExpOf(int64_t item);
/// What experience costs: gold beside the things that bring it, or diamonds instead of them.
int64_t goldFor(int64_t experience);
int64_t diamondsFor(int64_t experience);
/// Places of the spirit open with the hero's quality and grade.
bool isMagicOpen(const table::MagicInfo& magic, const msg::HeroRecord& hero);
/// Gathers experience, with the levels that it brings.
void teachMagic(int place, msg::HeroMagic& magic, int64_t experience);

/// The gains from everything but runes.
Gains gainsOf(const msg::HeroPractice& practice);
