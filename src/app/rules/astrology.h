#pragma once

// Rules of astrology, where spirits are woken one after the other.

inline constexpr int SPIRITS = 5;
inline constexpr int SPIRIT_FOR_SALE = 4; // the one that can be woken for diamonds
