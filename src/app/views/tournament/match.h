#pragma once
#include "app/models/tournament/MeleeModel.h"
#include "app/views/common/Role.h"
#include "app/views/common/heads.h"
#include "app/views/common/kit.h"

/// How a match is shown: its players, its time, and what belongs to them.
namespace tournament {

using vz::Node;
using vz::Size;
using vz::Vec2;

using Model = std::shared_ptr<MeleeModel>;

/// Scale of figures in front of the bay.
inline constexpr float FIGURE = 1.35f;
inline constexpr vz::Color GOLD{0xffe98a}, PALE{0xb9c8ff};

/// "10:30"
std::string clockText(int64_t time);
/// "7月4日"
std::string dateOf(int64_t time);

vz::Ptr<PlayerHeadIcon> headOf(const msg::Fighter& fighter, float width);
std::string powerText(int64_t power);

enum Side { LEFT, RIGHT };
/// A player's figure on a ring, looking to the middle, with the name below.
Role* showFighter(Node& on, Vec2 feet, const msg::Fighter& fighter, Side side, float zoom);
vz::Label* showVersus(Node& on, Vec2 at, float size);
/// A dark plate with a line of text.
vz::Label* plate(Node& on, const vz::Place& place, const std::string& words, float width);

/// A button that opens a report.
vz::Button* replayButton(Node& on, Vec2 at, std::function<void()> click);

/// A line of text on paper, from its left or to its right end.
vz::Label* ink(Node& on, Vec2 at, const std::string& words, float size, vz::Color color = style::INK, Side side = LEFT);

}
