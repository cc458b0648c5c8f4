#pragma once
#include <cstdint>

namespace powercut {

/// Lets servers work on their worlds and cuts them off at any moment: killed, or without power. Each goes on from what
/// the last one has left on the disk. There the world must be whole, with everything that was confirmed, and so must
/// the copy that the server makes of it. Returns how many worlds had a fault; a world's seed repeats it.
int64_t cutServers(int64_t cuts, uint64_t seed);

}
