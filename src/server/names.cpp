#include "server/names.h"
#include "vz/Text.h"
#include "vz/ranges.h"

namespace server {

/// Whether a part of the name would colour what follows instead of being shown, as "#ff0000" does.
static bool hasColorMark(std::string_view name)
{
    constexpr size_t MARK = 7; // letters
    for (size_t at = name.find('#'); at != std::string_view::npos; at = name.find('#', at + 1))
        if (vz::toColor(name.substr(at, MARK)))
            return true;
    return false;
}

bool isDisplayable(std::string_view name)
{
    if (hasColorMark(name))
        return false;
    // Only letters that both fonts of the game have, Noto Sans CJK and Noto Serif CJK, as a test checks: Latin, Greek,
    // Russian and Vietnamese; marks and signs, as keyboards in Taiwan have them: ㄋㄧˇ, ≧▽≦, ◢燈◣; then what is written
    // in Taiwan, Japan and Korea.
    constexpr char32_t RANGES[][2] = {
        {0x20, 0x7e},     {0xa0, 0x103},    {0x2c7, 0x2c7},   {0x2c9, 0x2cb},   {0x2d9, 0x2d9},   {0x391, 0x3a1},
        {0x3a3, 0x3a9},   {0x3b1, 0x3c9},   {0x410, 0x44f},   {0x1ea0, 0x1ef9}, {0x2010, 0x2016}, {0x2018, 0x201a},
        {0x201c, 0x201e}, {0x2020, 0x2022}, {0x2025, 0x2027}, {0x2032, 0x2033}, {0x2035, 0x2035}, {0x203b, 0x203b},
        {0x20ac, 0x20ac}, {0x2160, 0x2169}, {0x2190, 0x2199}, {0x221a, 0x221a}, {0x221e, 0x2220}, {0x2225, 0x222b},
        {0x222e, 0x222e}, {0x2234, 0x2235}, {0x2260, 0x2261}, {0x2264, 0x2267}, {0x2295, 0x2299}, {0x22a5, 0x22a5},
        {0x22bf, 0x22bf}, {0x2460, 0x25ab}, {0x25b2, 0x25b3}, {0x25bc, 0x25bd}, {0x25c6, 0x25c7}, {0x25c9, 0x25cb},
        {0x25ce, 0x25d3}, {0x25e2, 0x25e5}, {0x2600, 0x2603}, {0x2605, 0x2606}, {0x2609, 0x2609}, {0x2640, 0x2642},
        {0x2660, 0x266f}, {0x3000, 0x303f}, {0x3041, 0x3096}, {0x3099, 0x30ff}, {0x3105, 0x312f}, {0x3131, 0x318e},
        {0x32a3, 0x32a3}, {0x3400, 0x4db5}, {0x4e00, 0x9fea}, {0xac00, 0xd7a3}, {0xf900, 0xfa6d}, {0xfe30, 0xfe52},
        {0xfe54, 0xfe66}, {0xfe68, 0xfe6b}, {0xff01, 0xffbe}, {0xffe0, 0xffe5}};
    return std::ranges::all_of(vz::letters(name), [&](char32_t letter) {
        return std::ranges::any_of(RANGES, [&](auto& range) { return range[0] <= letter && letter <= range[1]; });
    });
}

int64_t widthOf(std::string_view name)
{
    constexpr std::u32string_view NARROW = U" !'(),-./:;I[\\]fijlrt{|}", WIDE = U"%@MWmw";
    constexpr int64_t FULL = 10, CAPITAL = 8, SMALL = 6, THIN = 4;
    int64_t width = 0;
    for (char32_t letter : vz::letters(name))
        width += letter > '~' || vz::contains(WIDE, letter) ? FULL
                 : vz::contains(NARROW, letter)             ? THIN
                 : 'A' <= letter && letter <= 'Z'           ? CAPITAL
                                                            : SMALL;
    return width;
}

}
