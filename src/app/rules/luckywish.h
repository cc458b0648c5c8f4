#pragma once

inline constexpr int WISHES_UNTIL = 23 * 3600; // seconds of the day, before the draw
