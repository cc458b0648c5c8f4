#pragma once
#include "vz/Node.h"

namespace vz {

/// Runs an action in place of the last one that was run so: a second slide doesn't add to the first.
inline void runInstead(Node& node, ActionPtr action)
{
    constexpr int TAG = 1;
    node.run(std::move(action), TAG);
}

}
