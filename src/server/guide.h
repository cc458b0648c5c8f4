#pragma once
#include "server/Player.h"

namespace server {

/// What the level just reached has opened is shown by the guide, where it has a lesson.
void showLessons(Player& player);

}
