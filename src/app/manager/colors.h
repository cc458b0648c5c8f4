#pragma once
#include "vz/geometry.h"
#include <fmt/format.h>
#include <string>

/// Named colours of texts and marks. Frames and buttons get theirs from their pictures.
namespace colors {

using vz::Color;

inline constexpr Color WHITE{0xffffff};
inline constexpr Color BRIGHT{0xfff6dc};
inline constexpr Color DARK{0x4a2a1c};
inline constexpr Color DARK2{0x5a3a28};
inline constexpr Color DARK3{0x6b4630};
inline constexpr Color DARK4{0x2a1330};
inline constexpr Color GRAY2{0x9aa3b8};
inline constexpr Color GREEN{0x5fd94a};
inline constexpr Color GREEN3{0x267427};
inline constexpr Color GREEN4{0x8be07a};
inline constexpr Color GREEN_LOW{0x4fc04f};
inline constexpr Color RED{0xf4504a};
inline constexpr Color RED3{0xc83a2a};
inline constexpr Color BLUE{0x4fa6f7};
inline constexpr Color BLUE3{0x3d93f5};
inline constexpr Color BLUE4{0x8cc4ff};
inline constexpr Color BLUE7{0x2f74e2};
inline constexpr Color GOLD{0xf3b53c};
inline constexpr Color ORANGE{0xfb8f24};
inline constexpr Color ORANGE12{0xffb25a};
inline constexpr Color YELLOW{0xffd03c};
inline constexpr Color GRADE_COLOR{0xffc531};
inline constexpr Color RUNE_GRAY{0xaab6cb};
inline constexpr Color LABEL_WHITE{0xfff6dc};
inline constexpr Color LABEL_NAME{0xffe7b0};
inline constexpr Color LABEL_SPIRIT{0xd79bff};
inline constexpr Color LABEL_NAME_OUTLINE{0x2a1330};
inline constexpr Color LABEL_TEXT_WHITE{0xfff6dc};
inline constexpr Color LABEL_TEXT_GREEN{0x8be07a};
inline constexpr Color LABEL_TEXT_BLUE{0x8cc4ff};
inline constexpr Color LABEL_TEXT_PURPLE{0xd79bff};
inline constexpr Color LABEL_TEXT_ORANGE{0xffb25a};
inline constexpr Color LABEL_TEXT_RED{0xff8a86};
inline constexpr Color LABEL_TEXT_YELLOW{0xffe27a};
inline constexpr Color LABEL_TEXT_BROWN{0x8a5a30};
inline constexpr Color LABEL_TEXT_BLACK{0x2a1330};
inline constexpr Color LABEL_TEXT_COLOR{0xfff6dc};
inline constexpr Color LABEL_TEXT_OUTLINE{0x2a1330};
inline constexpr Color LABEL_TEXT_COLOR_SHALLOW_BLACK{0x4a2a1c};
inline constexpr Color ITEM_NAME_ORGIN_COLOR{0xffb25a};
inline constexpr Color ACTIVITY_TITLE_COLOR{0xfff0b0};
inline constexpr Color SPELL_TITLE_COLOR{0xffd03c};
inline constexpr Color TAB_SELECT_COLOR{0x5a2a0c};
inline constexpr Color TIP_YELLOW_COLOR{0xffe27a};
inline constexpr Color NOTIFY_NAME_COLOR{0x8cc4ff};
inline constexpr Color LOGIN_SERVER_COLOR{0xfff6dc};
inline constexpr Color LOGIN_TITLE_COLOR{0xfff0b0};
inline constexpr Color ADVISE_TYPE_RED_COLOR{0xe2574c};
inline constexpr Color TIMED_HERO_ORANGE_COLOR{0xfb8f24};
inline constexpr Color TIME_HERO_ONE_COLOR{0xffd03c};
inline constexpr Color SHAKE_DIAMOND_COLOR1{0x8cc4ff};
inline constexpr Color CRIT_LABEL_COLOR_OUTLINE{0x7a1734};
inline constexpr Color COMMON_UPGRAGDE_OUTLINE{0x2a1330};

// Gradients of letters, from top to bottom.
inline constexpr Color PAGE_TITLE_COLOR_TOP{0xfff0b0};
inline constexpr Color PAGE_TITLE_COLOR_BOTTOM{0xf3b53c};
inline constexpr Color REWARDS_TOP_COLOR{0xfff6dc};
inline constexpr Color REWARDS_BOTTOM_COLOR{0xffc531};
inline constexpr Color CRITICAL_TOP_COLOR{0xfff27a};
inline constexpr Color CRITICAL_BOTTOM_COLOR{0xff5a1f};

/// Colours by number, from 1. Numbers without a colour get the first.
template<size_t Count>
struct ColorScale
{
    Color all[Count];

    constexpr Color operator[](int64_t number) const
    {
        return all[number >= 1 && number <= static_cast<int64_t>(Count) ? number - 1 : 0];
    }
};

/// The last two are for qualities above the highest.
inline constexpr ColorScale<8> QUALITY_COLOR{Color(0xdfe6f2), Color(0x8be07a), Color(0x8cc4ff), Color(0xd79bff),
                                             Color(0xffb25a), Color(0xff8a86), Color(0xffe27a), Color(0xffe27a)};
inline constexpr ColorScale<8> QUALITY_HERO_COLOR = QUALITY_COLOR;
inline constexpr ColorScale<8> EQUIP_QUALITY_COLOR = QUALITY_COLOR;
inline constexpr ColorScale<8> QUALITY_SPRITE_COLOR = QUALITY_COLOR;
inline constexpr ColorScale<8> TRANSPORT_NAME_COLOR = QUALITY_COLOR;
inline constexpr ColorScale<8> TALENT_COLOR = QUALITY_COLOR;
inline constexpr ColorScale<8> TALENT_TEXT_COLOR = QUALITY_COLOR;
inline constexpr ColorScale<4> HERO_VOCATION_COLOR{RED, BLUE, GREEN, YELLOW};

/// For the colour marks of texts
inline std::string toText(Color color)
{
    return fmt::format("#{:02x}{:02x}{:02x}", color.r, color.g, color.b);
}

}
