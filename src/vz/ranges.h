#pragma once
#include <algorithm>
#include <functional>
#include <ranges>

namespace vz {

template<class Range, class Value, class Projection = std::identity>
bool contains(Range&& range, const Value& value, Projection projection = {})
{
    return std::ranges::find(range, value, projection) != std::ranges::end(range);
}

}
