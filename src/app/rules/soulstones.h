#pragma once
#include <cstdint>

/// The stone that can become this soul stone: the greater a hero can be, the rarer the stone that serves him. 0 for
/// what is no hero's.
int64_t stoneForAll(int64_t soulStone);
