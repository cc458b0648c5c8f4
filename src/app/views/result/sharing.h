#pragma once
#include "app/manager/events/fight.h"

namespace result {

/// A line in the world chat that shows the fight to whoever taps it.
void shareFight(const FightEnd& end, int64_t notice, const std::string& defender,
                const std::vector<std::string>& more = {});

}
