#pragma once
#include "vz/Text.h"
#include <string>
#include <string_view>

namespace vz {

/// Replaces each byte of invalid UTF-8 by a question mark. Everything that is stored or sent has to be valid text.
inline std::string toValidUtf8(std::string_view text)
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
