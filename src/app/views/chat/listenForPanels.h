#pragma once
#include "vz/Node.h"

namespace chat {

/// Listens for the events that open the panels of chat and friends, on any screen.
void listenForPanels(vz::Node& scene);

}
