#pragma once

/// Whether somebody stands in the main line-up. Who has nobody there is told so.
bool hasTeam();
