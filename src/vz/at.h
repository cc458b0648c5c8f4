#pragma once
#include <cstdint>
#include <type_traits>

namespace vz {

/// The entry at an index, or an empty value (0, "", an empty message) when the list is shorter. For lists that come
/// from a server: they may be shorter than expected.
template<class List>
const auto& at(const List& list, int64_t place)
{
    static const std::remove_cvref_t<decltype(list[0])> nothing{};
    return place >= 0 && place < static_cast<int64_t>(list.size()) ? list[static_cast<int>(place)] : nothing;
}

}
