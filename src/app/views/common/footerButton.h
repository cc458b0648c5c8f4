#pragma once
#include "app/views/common/kit.h"

/// A button of a screen's footer: an icon with its name below. The footer is 84 points high.
vz::Button* footerButton(vz::Node& bar, float x, const char* picture, int64_t words, std::function<void()> click);
