#pragma once

inline constexpr int MAX_STARS = 3; // for a won fight
