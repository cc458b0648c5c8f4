#pragma once
#include "vz/Node.h"

namespace chat {

/// From now on the panels of chat and friends open wherever the player is when somebody asks for them.
void hearOfPanels(vz::Node& scene);

}
