#pragma once

inline constexpr int MAX_STARS = 3;  // for a won fight
inline constexpr int STAR_BOXES = 3; // of a chapter in the campaign
inline constexpr int MAX_HERO_STARS = 6;
