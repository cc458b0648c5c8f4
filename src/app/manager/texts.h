#pragma once
#include <string>

/// The text of an id in the player's language.
std::string text(int64_t id);
