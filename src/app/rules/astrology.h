#pragma once

// Rules of astrology that client and server share. A reading with one master can activate the next.

inline constexpr int MASTERS = 5;
inline constexpr int MASTER_FOR_SALE = 4; // can also be activated for diamonds
