#pragma once
#include "vz/Label.h"

/// Makes a centred text narrower for as long as it needs no further line, so that none ends in a single letter.
inline void evenLines(vz::Label& label)
{
    constexpr float STEP = 10;
    float height = label.size.h;
    if (height < 2 * label.style().size)
        return;
    for (auto look = label.style(); look.width > 3 * look.size; look.width -= STEP) {
        label.setStyle(look.wrapped(look.width - STEP));
        if (label.size.h > height)
            return label.setStyle(look);
    }
}
