#pragma once
#include "vz/GridView.h"
#include <algorithm>

/// Options for a centred grid of cards: as many columns as fit, at most `most`.
inline vz::GridOptions cardGrid(vz::Size view, vz::Size card, int most)
{
    constexpr float EDGE = 4, CLOSEST = 4, WIDEST = 36;
    float room = view.w - 2 * EDGE;
    int columns = std::clamp(static_cast<int>((room + CLOSEST) / (card.w + CLOSEST)), 1, most);
    float spare = room - card.w * static_cast<float>(columns);
    float gap = columns > 1 ? std::min(WIDEST, spare / static_cast<float>(columns - 1)) : 0;
    float left = EDGE + (spare - gap * static_cast<float>(columns - 1)) / 2;
    return {.view = view, .cell = card, .columns = columns, .gap = {gap, 5}, .margin = {.left = left, .top = 4}};
}
