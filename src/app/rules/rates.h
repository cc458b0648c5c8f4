#pragma once

/// Changes are told in whole numbers: chances and rates of a hero in ten-thousandths.
inline constexpr double RATE_UNIT = 10000;
