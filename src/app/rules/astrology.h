#pragma once

// The spirits that the old man of the stars wakes one after the other.

inline constexpr int SPIRITS = 5;
inline constexpr int SPIRIT_FOR_SALE = 4; // the one that diamonds wake
