#pragma once
#include <cstddef>

/// The feedback board takes no larger pictures, in bytes.
inline constexpr size_t MAX_FEEDBACK_PICTURE = 2'000'000;
