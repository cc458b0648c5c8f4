#pragma once
#include "app/views/battle/BaseScript.h"

namespace battle {

class BattleView;

/// What is staged before the first wave, and when a wave has ended: the way to the next, or the end.
Scripts openingScripts(BattleView& view);
Scripts scriptsAfterWave(BattleView& view);

}
