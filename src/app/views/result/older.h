#pragma once
#include "app/views/result/NewBattleResultPanel.h"

namespace result {

/// The result panel for a fight that has just ended. The developers' tools can ask for the older one.
vz::Ptr<NewBattleResultPanel> panelOf(const FightEnd& end);
/// Makes the next fight end with the older panel.
void useOlderPanelNext();

}
