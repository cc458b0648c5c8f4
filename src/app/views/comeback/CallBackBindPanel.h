#pragma once
#include "vz/Node.h"
#include <span>

namespace comeback {

/// The size of a page, below the title of the hub's window.
inline constexpr vz::Size PANEL{620, 478};

/// The page that binds an old role to the present one, for a prize.
vz::Ptr<vz::Node> makeBindPanel();

/// Shows the rules as a list, with a flag before each line.
void showSteps(vz::Node& on, std::span<const int64_t> texts);

}
