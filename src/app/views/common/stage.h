#pragma once
#include "vz/Node.h"

/// What the screens were drawn on. All others are as high; a tablet is narrower, a long phone wider.
inline constexpr vz::Size DRAWN{1136, 640};

/// The size of what takes all of the drawn width: smaller on a tablet.
inline float fitting(float width)
{
    return std::min(1.f, width / DRAWN.w);
}

/// The drawn points in the middle. A tablet shows them smaller, with as much more room over them as under them, down
/// from the header.
inline vz::Node* addStage(vz::Node& view)
{
    constexpr float MIDDLE = 288;
    return view.add<vz::Node>({.at = {view.size.w / 2, (view.size.h - DRAWN.h) / 2 + MIDDLE},
                               .anchor = {.5f, MIDDLE / DRAWN.h},
                               .scale = fitting(view.size.w)},
                              DRAWN);
}

/// The same on the lower edge, for what belongs to the bar there.
inline vz::Node* addFootStage(vz::Node& view)
{
    return view.add<vz::Node>({.at = {view.size.w / 2, 0}, .anchor = {.5f, 0}, .scale = fitting(view.size.w)},
                              vz::Size{DRAWN.w, view.size.h});
}

/// For what lies on a bar along the lower edge and needs all of the drawn width.
inline vz::Node* footRow(vz::Node& bar)
{
    float zoom = fitting(bar.size.w);
    return bar.add<vz::Node>({.at = {0, (1 - zoom) * bar.size.h / 2}, .anchor = {0, 0}, .scale = zoom},
                             vz::Size{std::max(DRAWN.w, bar.size.w), bar.size.h});
}

/// A dialog's window with something beside it comes smaller on a tablet.
inline void fitBeside(vz::Node& window, vz::Size screen)
{
    float zoom = fitting(screen.w);
    if (zoom >= 1)
        return;
    window.stopActions();
    window.run(vz::scaleTo(zoom, .25f, vz::Ease::BackOut));
}
