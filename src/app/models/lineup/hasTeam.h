#pragma once

/// Whether somebody stands in the main line-up. Whoever has nobody there is told so.
bool hasTeam();
