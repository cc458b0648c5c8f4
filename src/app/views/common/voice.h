#pragma once
#include "app/views/common/kit.h"

namespace table {
class HeroInfo;
}

/// Plays one of the figure's voice lines.
void speak(int64_t image);
/// A button with the name of the hero's voice actor; a tap plays one of the hero's voice lines.
vz::Button* voiceButton(vz::Node& on, const vz::Place& place, const table::HeroInfo& hero);
