#pragma once
#include "app/models/logic/FightResult.h"
#include "app/models/logic/Tracer.h"
#include <string>

namespace logic {

/// Writes JSON. Numbers have up to 14 significant digits, an empty list is {}.
std::string toJson(const FightResult& result);
std::string toJson(const std::vector<Tracer::Record>& trace);
/// A text in quotes.
std::string toJson(std::string_view text);

}
