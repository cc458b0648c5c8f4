#pragma once
#include "vz/Node.h"

namespace chat {

/// Listens for the events that open the panels of chat and friends, on any screen.
void listenForPanels(vz::Node& scene);

/// Adds a button that opens the chat. It floats above the screens, if the player wants it.
void addFloatingButton();

}
