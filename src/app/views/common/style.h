#pragma once
#include "vz/Label.h"

/// Text styles. All screens use these, with another size where needed.
namespace style {

using vz::Color;
using vz::Face;

inline constexpr Color CREAM{0xfff6dc};
inline constexpr Color EDGE{0x2a1330};
inline constexpr Color INK{0x4a2a1c};       // on parchment
inline constexpr Color INK_LABEL{0x8a5a30}; // captions of numbers, on parchment
inline constexpr Color INK_RED{0xc83a2a};   // headings and sums, on parchment
inline constexpr Color GAIN{0x267427};
inline constexpr Color COST{0xb4481c};
inline constexpr Color NOT_ENOUGH = INK_RED;      // a price that the player can't pay
inline constexpr Color NOT_ENOUGH_DARK{0xff8a86}; // the same on dark ground

/// On pictures and dark ground. An outline is a sixth of the size.
inline constexpr vz::TextStyle LABEL{.size = 18, .color = CREAM, .outline = 3, .outlineColor = EDGE};
inline constexpr vz::TextStyle TITLE{
    .size = 28, .color = CREAM, .face = Face::Serif, .outline = 4.5f, .outlineColor = EDGE};
inline constexpr vz::TextStyle PAPER{.size = 18, .color = INK, .align = vz::Align::Left};
inline constexpr vz::TextStyle YELLOW_BUTTON{.size = 25, .color = CREAM, .outline = 4, .outlineColor = Color(0x7a3a0c)};
inline constexpr vz::TextStyle BLUE_BUTTON{.size = 25, .color = CREAM, .outline = 4, .outlineColor = Color(0x152a78)};
inline constexpr vz::TextStyle TAB_ON{
    .size = 20, .color = Color(0x5a2a0c), .outline = 1.5f, .outlineColor = Color(0xfff3b0)};
inline constexpr vz::TextStyle TAB_OFF{
    .size = 20, .color = Color(0xd4deff), .outline = 2.5f, .outlineColor = Color(0x12153a)};

/// The colours of names by quality, 1 to 6. A quality without a colour takes the first.
Color quality(int quality);
/// The same, but darker: for text on parchment.
Color qualityInk(int quality);

}
