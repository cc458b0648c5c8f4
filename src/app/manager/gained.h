#pragma once
#include "app/rules/displayInfo.h"

/// Shows gained rewards one after the other, floating up over the screen, for rewards in passing. For rewards that the
/// player has waited for, use `RewardsPanel::show`.
void showGained(const Prizes& prizes);
