#pragma once
#include <string>
#include <string_view>

namespace vz {

/// Without the blanks around it, also wide ones and those that take no room at all.
inline std::string trimmed(std::string_view text)
{
    constexpr std::string_view BLANKS[] = {" ",      "\t",     "\u3000", "\u00a0", "\u00ad", "\u2002",
                                           "\u2003", "\u2009", "\u200a", "\u200b", "\u200c", "\u200d",
                                           "\u200e", "\u200f", "\u202f", "\u205f", "\u2060", "\ufeff",
                                           "\u3164", "\u115f", "\u1160", "\uffa0", "\u2800"};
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
