#pragma once
#include "vz/Owner.h"

/// For screens that show the opponent before a fight that the server has already counted. Until they close, nothing may
/// replace them: see `isFighting` and `tellsPlayerToFinishFight`.
void announceFight(const vz::Owner& screen);
