#pragma once
#include "app/views/common/kit.h"

namespace table {
class HeroInfo;
}

/// Who speaks for a hero; a tap lets him say something.
vz::Button* voiceButton(vz::Node& on, const vz::Place& place, const table::HeroInfo& hero);
