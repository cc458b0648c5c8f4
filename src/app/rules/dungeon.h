#pragma once
#include <cstdint>

// Rules of the dungeon that client and server share.

/// What waits at a step: its `catalog`.
enum DungeonStep : int64_t { DUNGEON_FIGHT = 1, DUNGEON_BOSS, DUNGEON_BUFF, DUNGEON_MAP, DUNGEON_BOX, DUNGEON_STORE };

inline constexpr int64_t MAX_MAP_NUM = 7; // pieces
