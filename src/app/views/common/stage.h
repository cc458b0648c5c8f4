#pragma once
#include "vz/Node.h"

/// The size for which the screens were designed. All devices have the same height; tablets are narrower, long phones
/// wider.
inline constexpr vz::Size DESIGN_SIZE{1136, 640};

/// The scale for content that needs the whole designed width: below 1 on tablets.
inline float designScale(float width)
{
    return std::min(1.f, width / DESIGN_SIZE.w);
}

/// Adds a node of the designed size for a screen's content, in the middle of the screen. On tablets it is scaled down
/// around the middle of the space below the header, so that it leaves as much space above it as below it.
inline vz::Node* addDesignNode(vz::Node& view)
{
    constexpr float MIDDLE = 288; // of the space below the header
    return view.add<vz::Node>(
        {.at = {view.size.w / 2, MIDDLE}, .anchor = {.5f, MIDDLE / DESIGN_SIZE.h}, .scale = designScale(view.size.w)},
        DESIGN_SIZE);
}

/// Adds a node of the designed width for a screen's content, or for that of a bar. On tablets it is scaled down and
/// stands on the lower edge.
inline vz::Node* addDesignNodeAtBottom(vz::Node& view)
{
    return view.add<vz::Node>({.at = {view.size.w / 2, 0}, .anchor = {.5f, 0}, .scale = designScale(view.size.w)},
                              vz::Size{DESIGN_SIZE.w, view.size.h});
}

/// Adds a node for the content of a bar, whose height stays the same. On tablets it is scaled down, in the middle of
/// the bar's height.
inline vz::Node* addFooterRow(vz::Node& bar)
{
    float zoom = designScale(bar.size.w);
    return bar.add<vz::Node>({.at = {0, (1 - zoom) * bar.size.h / 2}, .anchor = {0, 0}, .scale = zoom},
                             vz::Size{std::max(DESIGN_SIZE.w, bar.size.w), bar.size.h});
}

/// Scales down a dialog's window on tablets, to make room for what the dialog shows beside the window.
inline void shrinkOnTablet(vz::Node& window, vz::Size screen)
{
    float zoom = designScale(screen.w);
    if (zoom >= 1)
        return;
    window.stopActions(); // the opening animation would end at the full size
    window.run(vz::scaleTo(zoom, .25f, vz::Ease::BackOut));
}
