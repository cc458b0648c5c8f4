#pragma once
#include <cstdint>
#include <type_traits>

namespace vz {

/// What stands at that place of a list, or nothing: 0, an empty text, an empty message. For lists that come from a
/// server: they may be shorter than others beside them, or than a moment ago.
template<class List>
const auto& at(const List& list, int64_t place)
{
    static const std::remove_cvref_t<decltype(list[0])> nothing{};
    return place >= 0 && place < static_cast<int64_t>(list.size()) ? list[static_cast<int>(place)] : nothing;
}

}
