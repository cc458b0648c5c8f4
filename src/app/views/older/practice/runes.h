#pragma once
#include "app/rules/dragons.h"
#include <string>

namespace practice {

/// "攻擊 +20  生命 +300"
std::string wordsOf(const Gains& gains, std::string_view between);

}
