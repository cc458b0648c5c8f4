#pragma once
#include "vz/Node.h"

namespace comeback {

/// Under the title of the hub's window.
inline constexpr vz::Size PANEL{620, 478};

/// An old role is found again and bound to this one, and brings a gift.
vz::Ptr<vz::Node> makeBindPanel();
/// What comes back of the old role's payments.
vz::Ptr<vz::Node> makeCashPanel();

/// The lines that say how it works, each behind a flag.
void showSteps(vz::Node& on, std::initializer_list<int64_t> texts);

}
