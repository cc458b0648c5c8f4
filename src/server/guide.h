#pragma once
#include "server/Player.h"

namespace server {

/// To be called after a rise in level: the guide explains what that has opened.
void showLessons(Player& player);

}
