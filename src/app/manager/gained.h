#pragma once
#include "app/rules/things.h"

/// One line after the other rises over the screen: for what comes by the way. `RewardsPanel::show` is for what the
/// player has waited for.
void tellGained(const Prizes& prizes);
