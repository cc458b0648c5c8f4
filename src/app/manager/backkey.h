#pragma once
#include "vz/Node.h"

/// What the back key does while the node is on the screen; who came last is asked first.
void onBackKey(vz::Node& node, std::function<void()> call);
/// False when nothing on the screen takes it.
bool pressBackKey();
