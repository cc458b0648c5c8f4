#pragma once
#include "vz/Node.h"

/// A dialog with something beside its window needs 1136 points. Where a tablet has fewer, all of it is so much smaller.
inline float besideWindow(vz::Size screen)
{
    return std::min(1.f, screen.w / 1136);
}
/// The window comes in that size.
inline void fitBeside(vz::Node& window, vz::Size screen)
{
    if (besideWindow(screen) >= 1)
        return;
    window.stopActions();
    window.run(vz::scaleTo(besideWindow(screen), .25f, vz::Ease::BackOut));
}
