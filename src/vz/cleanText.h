#pragma once
#include "vz/Text.h"
#include <string>
#include <string_view>

namespace vz {

/// With a question mark for each byte that belongs to no letter: what is kept or sent has to be a text.
inline std::string cleanText(std::string_view text)
{
    std::string clean;
    while (!text.empty()) {
        auto letter = cutLetters(text, 0, 1);
        bool isBroken = letter.size() == 1 && static_cast<uint8_t>(letter[0]) >= 0x80;
        clean += isBroken ? "?" : letter;
        text.remove_prefix(letter.size());
    }
    return clean;
}

}
