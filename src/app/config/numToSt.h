#pragma once
#include <cstdint>
#include <string>

/// Shortens a number above 1000: 25000 is "2萬", 10000 is "10千".
std::string numToSt(int64_t amount);
