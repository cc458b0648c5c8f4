#pragma once
#include <cstdint>
#include <string>

/// As players call it: the heading of its screen. Empty for one that is gone.
std::string functionName(int64_t function);
