#pragma once
#include <cstdint>
#include <string_view>

namespace server {

/// Every letter of it is in the game's fonts: others see boxes in place of the rest.
bool canBeWritten(std::string_view name);

/// In tenths of a Chinese letter, about as wide as the fonts draw it.
int64_t widthOf(std::string_view name);

}
