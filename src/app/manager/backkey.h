#pragma once
#include "vz/Node.h"

/// Handles the back key while the node is on the screen. The newest handler is called.
void onBackKey(vz::Node& node, std::function<void()> call);
/// Presses the back key. False when nothing on the screen handles it.
bool pressBackKey();
