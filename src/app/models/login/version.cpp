/*
 * Orders dotted versions by their first differing part, so 1.10 is above 1.9 although it sorts
 * lower as text.
 */
#include "app/models/login/version.h"
#include "vz/Text.h"

int compareVersions(std::string_view one, std::string_view other)
{
    auto ones = vz::split(one, "."), others = vz::split(other, ".");
    auto part = [](const std::vector<std::string>& parts, size_t place) {
        return place < parts.size() ? vz::toNumber(parts[place]).value_or(0) : 0;
    };
    // Runs to the longer length: 1.2 equals 1.2.0 but is below 1.2.1.
    for (size_t i = 0; i < std::max(ones.size(), others.size()); i++)
        if (double difference = part(ones, i) - part(others, i); difference != 0)
            return difference < 0 ? -1 : 1;
    return 0;
}
