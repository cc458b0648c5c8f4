#pragma once
#include "app/views/common/kit.h"

/// Like `footerButton`, but smaller.
vz::Button* smallFooterButton(vz::Node& footer, float x, std::string_view picture, const std::string& name,
                              std::function<void()> click);
