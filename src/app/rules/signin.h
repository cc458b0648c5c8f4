#pragma once
#include <cstdint>

namespace table {
class HonorSigninInfo;
}

/// The gifts and boxes for players of that level: the lowest row that covers it, or else the lowest of all.
const table::HonorSigninInfo* honorTier(int64_t level);
