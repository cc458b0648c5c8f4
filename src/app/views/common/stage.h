#pragma once
#include "vz/Node.h"

/// The 1136 × 640 points in the middle, which a screen was drawn on. A tablet has fewer, and shows them smaller, with
/// as much more room over them as under them, down from the header.
inline vz::Node* addStage(vz::Node& view)
{
    constexpr vz::Size DRAWN{1136, 640};
    constexpr float MIDDLE = 288;
    return view.add<vz::Node>({.at = {view.size.w / 2, (view.size.h - DRAWN.h) / 2 + MIDDLE},
                               .anchor = {.5f, MIDDLE / DRAWN.h},
                               .scale = std::min(1.f, view.size.w / DRAWN.w)},
                              DRAWN);
}

/// The same on the lower edge, for what belongs to the bar there.
inline vz::Node* addFootStage(vz::Node& view)
{
    constexpr float WIDTH = 1136;
    return view.add<vz::Node>(
        {.at = {view.size.w / 2, 0}, .anchor = {.5f, 0}, .scale = std::min(1.f, view.size.w / WIDTH)},
        vz::Size{WIDTH, view.size.h});
}

/// For what lies on a bar along the lower edge and needs 1136 points: a tablet has fewer, and shows it smaller.
inline vz::Node* footRow(vz::Node& bar)
{
    constexpr float NEEDED = 1136;
    float zoom = std::min(1.f, bar.size.w / NEEDED);
    return bar.add<vz::Node>({.at = {0, (1 - zoom) * bar.size.h / 2}, .anchor = {0, 0}, .scale = zoom},
                             vz::Size{std::max(NEEDED, bar.size.w), bar.size.h});
}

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
