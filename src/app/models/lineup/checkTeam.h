#pragma once

/// Returns false when the main line-up has no hero, and tells the player so.
bool checkTeam();
