#pragma once
#include "vz/geometry.h"
#include <string>

inline constexpr vz::Color TOAST_COLOR{0xffe6b6};

/// A short message in the middle of the screen, above everything, that fades by itself.
void toast(const std::string& message, vz::Color color = TOAST_COLOR);
/// The same with a text's id.
void toast(int64_t textId);
