#pragma once
#include <algorithm>
#include <utility>
#include <vector>

namespace server {

/// The entries of a protobuf map, sorted by key. The map's own order differs from run to run, so nothing that a player
/// sees or that depends on chance may follow it:
///     for (auto [id, friendship] : sortedByKey(people(player)))
template<class Map>
auto sortedByKey(Map& map)
{
    using Key = std::remove_cvref_t<decltype(map.begin()->first)>;
    using Value = std::remove_reference_t<decltype((map.begin()->second))>;
    std::vector<std::pair<Key, Value*>> sorted; // of pointers, since references can't be sorted
    for (auto& [key, value] : map)
        sorted.emplace_back(key, &value);
    std::ranges::sort(sorted);
    std::vector<std::pair<Key, Value&>> entries;
    for (auto& [key, value] : sorted)
        entries.emplace_back(key, *value);
    return entries;
}

}
