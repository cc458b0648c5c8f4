#pragma once

inline constexpr int MOST_STARS = 3; // of a fight that is won
