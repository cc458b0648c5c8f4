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
    std::vector<Key> keys; // sorted alone: to swap pairs with references would swap the values in the map
    for (auto& [key, value] : map)
        keys.push_back(key);
    std::ranges::sort(keys);
    std::vector<std::pair<Key, decltype(map.at(Key()))>> entries; // with references to the values
    for (auto& key : keys)
        entries.emplace_back(key, map.at(key));
    return entries;
}

}
