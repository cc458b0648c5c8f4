#pragma once
#include "vz/Text.h"
#include <algorithm>
#include <string>
#include <string_view>

namespace vz {

/// Whether a letter is invisible: blanks of any width, fillers, and control characters.
inline bool isInvisible(char32_t letter)
{
    constexpr char32_t RANGES[][2] = {{0, 0x20},        {0x7f, 0xa0},       {0xad, 0xad},      {0x34f, 0x34f},
                                      {0x61c, 0x61c},   {0x115f, 0x1160},   {0x17b4, 0x17b5},  {0x180b, 0x180e},
                                      {0x2000, 0x200f}, {0x2028, 0x202f},   {0x205f, 0x206f},  {0x2800, 0x2800},
                                      {0x3000, 0x3000}, {0x3164, 0x3164},   {0xfe00, 0xfe0f},  {0xfeff, 0xfeff},
                                      {0xffa0, 0xffa0}, {0x1d173, 0x1d17a}, {0xe0000, 0xe0fff}};
    return std::ranges::any_of(RANGES, [&](auto& range) { return range[0] <= letter && letter <= range[1]; });
}

/// The text without invisible letters at its ends.
inline std::string trimmed(std::string_view text)
{
    auto all = letters(text);
    auto first = std::ranges::find_if_not(all, isInvisible);
    auto last = std::find_if_not(all.rbegin(), std::make_reverse_iterator(first), isInvisible).base();
    return std::string(cutLetters(text, static_cast<size_t>(first - all.begin()), static_cast<size_t>(last - first)));
}

/// Whether two texts look the same: they differ at most in invisible letters.
inline bool looksLike(std::string_view one, std::string_view other)
{
    auto visibleLetters = [](std::string_view text) {
        auto all = letters(text);
        std::erase_if(all, isInvisible);
        return all;
    };
    return visibleLetters(one) == visibleLetters(other);
}

/// Whether the text has control characters, such as line breaks. They have no place in a text of one line.
inline bool hasControls(std::string_view text)
{
    return std::ranges::any_of(text, [](char c) { return static_cast<unsigned char>(c) < ' '; });
}

}
