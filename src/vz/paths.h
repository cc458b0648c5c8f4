#pragma once
#include <string>
#include <string_view>
#include <unordered_map>

namespace vz {

struct TextHash
{
    using is_transparent = void;
    size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
};

/// A map by path. A key that ends in a star stands for all paths that begin with it.
template<class T>
using PathMap = std::unordered_map<std::string, T, TextHash, std::equal_to<>>;

/// Normalises a path: "res/image/common/btn/close.png" becomes "image/common/btn/close", and "effects/dragon/skeleton"
/// becomes "effects/dragon".
inline std::string_view normalizedPath(std::string_view path)
{
    if (path.starts_with("res/"))
        path.remove_prefix(4);
    for (std::string_view ending : {".png", ".jpg", ".plist", ".skel", "/skeleton"})
        if (path.ends_with(ending))
            path.remove_suffix(ending.size());
    return path;
}

/// Looks up a normalised path: its own entry, or that of the longest key with a star that fits.
template<class T>
const T* findPath(const PathMap<T>& map, std::string_view path)
{
    auto found = map.find(path);
    std::string start(path);
    while (found == map.end() && !start.empty()) {
        found = map.find(start + '*');
        start.pop_back();
    }
    return found == map.end() ? nullptr : &found->second;
}

}
