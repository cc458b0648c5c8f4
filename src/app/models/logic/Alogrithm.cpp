#include "app/models/logic/Alogrithm.h"
#include <algorithm>
#include <ctime>
#include <random>

namespace logic {

bool Alogrithm::Init(std::span<const double> table)
{
    if (table.size() == URANDOM_MAX_SIZE) {
        std::copy(table.begin(), table.end(), urandom.begin());
        return true;
    }
    std::mt19937 generator(static_cast<unsigned>(std::time(nullptr))); // the clock only makes new fights differ
    std::uniform_real_distribution<double> fraction(0, 1);
    for (double& value : urandom)
        value = fraction(generator) * URANDOM_SCALE;
    return table.empty(); // a table of another length is an error
}

size_t Alogrithm::index(size_t n)
{
    // A value of 10000 is allowed in a table and would point past the end.
    const double drawn = Intn(static_cast<double>(n));
    return drawn > 0 ? std::min(n - 1, static_cast<size_t>(drawn)) : 0;
}

Unit* Alogrithm::Sample(Units& units)
{
    if (units.empty())
        return nullptr;
    return units.take(units.size() == 1 ? 0 : index(units.size())); // a single unit uses no random number
}

}
