#pragma once
#include "app/views/guildwar/WarPanel.h"

namespace guildwar {

inline constexpr vz::Event<> GVG_BOTTOM_PANEL_RULE{"GVG_BOTTOM_PANEL_RULE"};

/// The bar at the bottom, the same in all phases.
class GVGBottomPanel : public vz::Node
{
public:
    GVGBottomPanel(GuildGVGModel& model, float width) : Node(Size{width, 84}), model_(model) { anchor = {0, 0}; }
    void build() override;
    /// After a tap on a match of the knockout.
    std::function<void(const msg::GvgMatch&)> onMatch;

private:
    void showButtons();
    void showLastWeek();
    void showAttacks();

    GuildGVGModel& model_;
    vz::Node* bar_ = nullptr;
};

}
