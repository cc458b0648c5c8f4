#pragma once
#include <cstdint>

/// The universal stone that can replace this soul stone. Heroes with a higher maximum quality need a rarer one. 0 when
/// the item isn't a hero's soul stone.
int64_t universalStoneFor(int64_t soulStone);
