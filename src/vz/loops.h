#pragma once

namespace vz {

/// Whether a figure, an effect or a sound repeats its action.
inline constexpr bool LOOPS = true, ONCE = false;

}
