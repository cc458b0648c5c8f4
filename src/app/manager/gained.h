#pragma once
#include "app/rules/displayInfo.h"

/// Shows gained prizes one after the other, floating up over the screen, for prizes in passing. For prizes that the
/// player has waited for, use `RewardsPanel::show`.
void showGained(const Prizes& prizes);

/// Leaves out prizes with the amount 0, which messages may have.
Prizes withoutEmpty(Prizes prizes);
