#pragma once

/// Notifications only hold whole numbers, so chances and rates of a hero are sent in ten-thousandths.
inline constexpr double RATE_UNIT = 10000;
