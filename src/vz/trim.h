#pragma once
#include <string>
#include <string_view>

namespace vz {

/// Without the blanks around it, those as wide as a character included.
inline std::string trimmed(std::string_view text)
{
    constexpr std::string_view BLANKS[] = {" ", "\t", "\u3000"};
    for (bool isDone = false; !isDone;) {
        isDone = true;
        for (auto blank : BLANKS) {
            if (text.starts_with(blank)) {
                text.remove_prefix(blank.size());
                isDone = false;
            }
            if (text.ends_with(blank)) {
                text.remove_suffix(blank.size());
                isDone = false;
            }
        }
    }
    return std::string(text);
}

}
