#pragma once
#include <algorithm>

/// The x of an entry's middle in a grid of this width, whose last row is centred.
inline float xInCenteredRow(int index, int count, int columns, float cell, float width)
{
    int inRow = std::min(count - index / columns * columns, columns);
    float left = (width - cell * static_cast<float>(inRow)) / 2;
    return left + cell * (static_cast<float>(index % columns) + .5f);
}
