#pragma once
#include "app/views/common/kit.h"

/// A button at a screen's lower edge: an icon with its name below, on a bar of 84 points.
vz::Button* footButton(vz::Node& bar, float x, const char* picture, int64_t words, std::function<void()> click);
