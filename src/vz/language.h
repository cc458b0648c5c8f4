#pragma once
#include <string>

// What differs in the player's language.

namespace vz {

/// What `numberSwitch` calls 10,000 and 100,000,000.
inline std::string tenThousands = "萬", hundredMillions = "億";
/// Pictures with words: "word/skip.cn" is shown instead of "word/skip" if this is ".cn".
inline std::string pictureEnding;

}
