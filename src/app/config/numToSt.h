#pragma once
#include <cstdint>
#include <string>

/// Shortens a number: 25000 is "2萬".
std::string numToSt(int64_t amount);
