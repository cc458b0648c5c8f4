#pragma once
#include <cstdint>
#include <vector>

namespace table {
class FameInfo;
}

// Rules of fame that client and server share.

inline constexpr int64_t FUNCTION_FAME = 956;

/// The row for the step to the next level; at the highest level the last row. Null without a table.
const table::FameInfo* fameInfo(int64_t level);
int64_t highestFame();

struct Fame
{
    int64_t level = 0;
    int64_t exp = 0; // within the level; 0 at the highest
};
Fame fameAfter(int64_t level, int64_t experience);

struct FameBonus
{
    int64_t kind = 0; // attribute class
    double value = 0;
};
/// Each level raises one of five attributes, in turn. The bonus of the next level, and the sum of all up to a level.
FameBonus nextFameBonus(int64_t level);
std::vector<FameBonus> fameBonuses(int64_t level);

/// The heroes to whom a letter can be given, an item that raises their fame. `vocation` is 1, 2, or 5 for all others.
struct Addressee
{
    int64_t vocation = 0, gender = 0;
    bool operator==(const Addressee&) const = default;
};
Addressee addresseeOf(int64_t hero);
Addressee addresseeOfLetter(int64_t item);
