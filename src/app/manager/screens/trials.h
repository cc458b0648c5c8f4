/*
 * Declares the screen registered as "TrainViewNew", which is opened without arguments.
 */
#pragma once
#include "vz/Screens.h"

inline constexpr vz::Screen<> TRAIN_VIEW{"TrainViewNew"};
