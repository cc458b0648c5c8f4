#pragma once
#include <string_view>

namespace vz {

/// `Audio::playMusic` for a piece to which one comes back again and again: it goes on where it stopped.
void playLastingMusic(std::string_view name);

}
