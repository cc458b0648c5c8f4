#pragma once
#include "vz/Owner.h"
#include <functional>

/// Asks the server now, and again whenever the line has been mended: what was asked for before it broke may have been
/// done, and nobody has told the screen.
void keepUpToDate(vz::Owner& screen, std::function<void()> ask);
