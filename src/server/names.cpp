#include "server/names.h"
#include "vz/Text.h"
#include "vz/ranges.h"

namespace server {

bool canBeWritten(std::string_view name)
{
    // Latin, Greek, Russian and Vietnamese; marks and signs; then what is written in Taiwan, Japan and Korea.
    constexpr char32_t RANGES[][2] = {
        {0x20, 0x7e},     {0xa0, 0x103},    {0x391, 0x3a1},   {0x3a3, 0x3a9},   {0x3b1, 0x3c9},   {0x410, 0x44f},
        {0x1ea0, 0x1ef9}, {0x2010, 0x2016}, {0x2018, 0x201a}, {0x201c, 0x201e}, {0x2020, 0x2022}, {0x2025, 0x2027},
        {0x2190, 0x2199}, {0x2460, 0x25ab}, {0x25b2, 0x25b3}, {0x25bc, 0x25bd}, {0x25c6, 0x25c7}, {0x25ce, 0x25d3},
        {0x2600, 0x2603}, {0x2605, 0x2606}, {0x2640, 0x2642}, {0x2660, 0x266f}, {0x3000, 0x303f}, {0x3041, 0x3096},
        {0x3099, 0x30ff}, {0x3105, 0x312f}, {0x3131, 0x318e}, {0x3400, 0x4db5}, {0x4e00, 0x9fea}, {0xac00, 0xd7a3},
        {0xf900, 0xfa6d}, {0xff01, 0xffbe}};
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
