#pragma once
#include "app/views/result/NewBattleResultPanel.h"

namespace result {

/// The result panel of a fight that has just ended. Only the developers' tools ask for the older one.
vz::Ptr<NewBattleResultPanel> panelOf(const FightEnd& end);
/// The next fight that ends tells it as before.
void tellNextAsBefore();

}
