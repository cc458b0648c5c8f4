#pragma once
#include "app/views/common/kit.h"

namespace table {
class HeroInfo;
}

/// One of the sounds that the figure of that image makes when it talks.
void speak(int64_t image);
/// Who speaks for a hero; a tap lets him say something.
vz::Button* voiceButton(vz::Node& on, const vz::Place& place, const table::HeroInfo& hero);
