#pragma once
#include "app/manager/events/fight.h"

namespace result {

/// Posts a line to the world chat; a tap on it shows the fight. `notice` is the line's text: it takes both names, the
/// fight's data and `furtherArguments`.
void shareFight(const FightEnd& end, int64_t notice, const std::string& defender,
                const std::vector<std::string>& furtherArguments = {});

}
