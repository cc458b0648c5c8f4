#pragma once
#include "vz/Node.h"

/// Handles the back key while the node is on the screen. The newest handler is called.
void onBackKey(vz::Node& node, std::function<void()> call);
/// Whether the key is ignored: in the background, and for a moment after the return. The press that closes one of the
/// device's own screens isn't meant for the game.
bool isBackKeyIgnored();
/// Presses the back key. False when nothing on the screen handles it.
bool pressBackKey();
