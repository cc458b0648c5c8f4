#pragma once
#include <cstdint>
#include <string_view>

namespace server {

/// Whether the game's fonts have every letter of the name.
bool isDisplayable(std::string_view name);

/// The width in tenths of a Chinese letter, about as the fonts draw it.
int64_t widthOf(std::string_view name);

}
