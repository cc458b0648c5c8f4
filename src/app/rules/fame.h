#pragma once
#include <cstdint>
#include <vector>

namespace table {
class FameInfo;
}

// What heroes are remembered for, as screen and server both count it.

inline constexpr int64_t FUNCTION_FAME = 956;

/// The step out of a level; the last one for the highest level too. Nothing without a table.
const table::FameInfo* fameInfo(int64_t level);
int64_t highestFame();

struct Fame
{
    int64_t level = 0;
    int64_t exp = 0; // inside that level; nothing is left over at the highest
};
/// How far experience leads from a level.
Fame fameAfter(int64_t level, int64_t experience);

struct FameGain
{
    int64_t kind = 0; // an attribute's
    double value = 0;
};
/// Five attributes take turns: what the step out of a level grants, and all steps up to one together.
FameGain nextFameGain(int64_t level);
std::vector<FameGain> fameGains(int64_t level);

/// To heroes of which vocation and sex a letter can be given: 1, 2, or 5 for all others.
struct Addressee
{
    int64_t vocation = 0, gender = 0;
    bool operator==(const Addressee&) const = default;
};
Addressee addresseeOf(int64_t hero);
Addressee addresseeOfLetter(int64_t item);
