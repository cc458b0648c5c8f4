#pragma once
#include <cstdint>
#include <string>

/// The name of a function for players: the title of its screen. Empty for a removed function.
std::string functionName(int64_t function);
