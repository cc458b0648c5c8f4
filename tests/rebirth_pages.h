#pragma once

// What RENASCENCE_VIEW opens with: a tab at the top, then the kind of thing on the left. The tabs depend on the kind.
inline constexpr int HEROES = 1, SPIRITS = 2, JEWELS = 3, ARTIFACTS = 4;
inline constexpr int EXCHANGE = 1, REBIRTH = 2, QUALITY = 3, SWAP = 4;
inline constexpr int ARTIFACT_REBIRTH = 1, ARTIFACT_EXCHANGE = 2;
inline constexpr int ONLY_TAB = 0;
