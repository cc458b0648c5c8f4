#pragma once
#include "vz/Node.h"

/// The size for which the screens were designed. All devices have the same height; tablets are narrower, long phones
/// wider.
inline constexpr vz::Size DRAWN{1136, 640};

/// The scale for content that needs the whole designed width: below 1 on tablets.
inline float fitting(float width)
{
    return std::min(1.f, width / DRAWN.w);
}

/// Adds a centred node of the designed size. On tablets it is scaled down, with equal free space above and below it,
/// under the header.
inline vz::Node* addStage(vz::Node& view)
{
    constexpr float MIDDLE = 288;
    return view.add<vz::Node>({.at = {view.size.w / 2, (view.size.h - DRAWN.h) / 2 + MIDDLE},
                               .anchor = {.5f, MIDDLE / DRAWN.h},
                               .scale = fitting(view.size.w)},
                              DRAWN);
}

/// The same at the lower edge, for content of the bar there.
inline vz::Node* addFootStage(vz::Node& view)
{
    return view.add<vz::Node>({.at = {view.size.w / 2, 0}, .anchor = {.5f, 0}, .scale = fitting(view.size.w)},
                              vz::Size{DRAWN.w, view.size.h});
}

/// The same on a bar along the lower edge.
inline vz::Node* footRow(vz::Node& bar)
{
    float zoom = fitting(bar.size.w);
    return bar.add<vz::Node>({.at = {0, (1 - zoom) * bar.size.h / 2}, .anchor = {0, 0}, .scale = zoom},
                             vz::Size{std::max(DRAWN.w, bar.size.w), bar.size.h});
}

/// Scales down a dialog's window on tablets, when there is something beside it.
inline void fitBeside(vz::Node& window, vz::Size screen)
{
    float zoom = fitting(screen.w);
    if (zoom >= 1)
        return;
    window.stopActions();
    window.run(vz::scaleTo(zoom, .25f, vz::Ease::BackOut));
}
