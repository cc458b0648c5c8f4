#pragma once
#include "app/rules/dragonsoul.h"
#include <string>

namespace practice {

/// "攻擊 +20  生命 +300"
std::string wordsOf(const AttributeBonuses& bonuses, std::string_view between);
}
