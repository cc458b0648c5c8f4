#pragma once

inline constexpr int MOST_STARS = 3; // for a won fight
