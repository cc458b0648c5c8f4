#pragma once
#include "vz/Text.h"
#include <algorithm>
#include <string>
#include <string_view>

namespace vz {

/// Blanks of any width, fillers, and marks that only tell how to draw their neighbours.
inline bool leavesNoInk(char32_t letter)
{
    constexpr char32_t RANGES[][2] = {{0, 0x20},        {0x7f, 0xa0},       {0xad, 0xad},      {0x34f, 0x34f},
                                      {0x61c, 0x61c},   {0x115f, 0x1160},   {0x17b4, 0x17b5},  {0x180b, 0x180e},
                                      {0x2000, 0x200f}, {0x2028, 0x202f},   {0x205f, 0x206f},  {0x2800, 0x2800},
                                      {0x3000, 0x3000}, {0x3164, 0x3164},   {0xfe00, 0xfe0f},  {0xfeff, 0xfeff},
                                      {0xffa0, 0xffa0}, {0x1d173, 0x1d17a}, {0xe0000, 0xe0fff}};
    return std::ranges::any_of(RANGES, [&](auto& range) { return range[0] <= letter && letter <= range[1]; });
}

/// Without what leaves no ink at its ends.
inline std::string trimmed(std::string_view text)
{
    auto all = letters(text);
    auto first = std::ranges::find_if_not(all, leavesNoInk);
    auto last = std::find_if_not(all.rbegin(), std::make_reverse_iterator(first), leavesNoInk).base();
    return std::string(cutLetters(text, static_cast<size_t>(first - all.begin()), static_cast<size_t>(last - first)));
}

/// Nobody can tell one from the other: they differ at most in what leaves no ink.
inline bool looksLike(std::string_view one, std::string_view other)
{
    auto inkOf = [](std::string_view text) {
        auto all = letters(text);
        std::erase_if(all, leavesNoInk);
        return all;
    };
    return inkOf(one) == inkOf(other);
}

/// Line breaks and the like, which can't be written where there is room for one line.
inline bool hasControls(std::string_view text)
{
    return std::ranges::any_of(text, [](char c) { return static_cast<unsigned char>(c) < ' '; });
}

}
