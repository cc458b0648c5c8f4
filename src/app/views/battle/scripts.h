#pragma once
#include "app/views/battle/BattleScriptManager.h"

namespace battle {

class BattleView;

/// The steps before the first wave, and those after a wave: the way to the next one, or the end.
Scripts openingScripts(BattleView& view);
Scripts scriptsAfterWave(BattleView& view);

}
