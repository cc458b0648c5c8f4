/*
 * Lets any includer open the task screen, which takes no arguments.
 */
#pragma once
#include "vz/Screens.h"

inline constexpr vz::Screen<> TASK_VIEW{"TaskView"};
