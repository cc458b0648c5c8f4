#pragma once
#include <cstdint>

namespace powercut {

/// Lets operators copy worlds and go back to copies, in all the ways that they use, while servers save, end or are
/// killed, and other tools read, clean up and write. Each copy must be whole and as new as the world was, and so must
/// the world that goes on from it. Returns how many worlds had a fault. Processes run side by side here, so a seed
/// repeats what happens, but not exactly when.
int64_t copyWorlds(int64_t copies, uint64_t seed);

}
