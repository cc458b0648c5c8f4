#pragma once
#include "app/models/guildwar/GuildGVGModel.h"
#include "app/views/common/kit.h"
#include "app/views/common/stage.h"
#include "vz/Stage.h"

namespace guildwar {

using vz::Node;
using vz::Size;
using vz::Vec2;

inline constexpr vz::Color PALE{0xb9c8ff}, GOLD{0xffe98a}, BLUE{0x8cc4ff}, RED{0xff9a8a};

/// The width of a wide screen beyond the scene, on each side.
inline float sceneMargin()
{
    return std::max(0.f, vz::Stage::get().size.w - DESIGN_SIZE.w) / 2;
}

/// Base of the phases' panels, in the middle of the screen.
class WarPanel : public vz::Node
{
protected:
    explicit WarPanel(GuildGVGModel& model) : Node(DESIGN_SIZE), model_(model) {}

    GuildGVGModel& model_;
};

/// A guild's badge, name and a line of text, at the upper edge.
vz::Node* guildPlate(vz::Node& on, const msg::GvgGuild& guild, const std::string& words, bool isLeft = true);
/// An empty label in the bar below the panels, for a countdown or a message. Its text ends at `rightEdge`.
vz::Label* footerLabel(vz::Node& footer, float rightEdge);
int64_t figureOf(const msg::GvgFighter& fighter);
msg::GvgGuild ownGuild();

}
