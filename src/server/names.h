#pragma once
#include <cstdint>
#include <string_view>

namespace server {

/// Whether others read the whole name: the game's fonts have every letter, and none is part of a colour mark.
bool isDisplayable(std::string_view name);

/// The width in tenths of a Chinese letter, about as the fonts draw it.
int64_t widthOf(std::string_view name);

}
