#pragma once
#include <nlohmann/json.hpp>
#include <string_view>

namespace vz {

using Json = nlohmann::json;

/// Null for an empty or malformed text, which is logged once and never stops the game.
Json readJson(std::string_view text);

/// What a record holds under a name, or the fallback when it is absent or of another type. Numbers may come as texts
/// and texts as numbers.
double numberIn(const Json& record, std::string_view name, double fallback = 0);
std::string textIn(const Json& record, std::string_view name, std::string_view fallback = "");
/// Null when there is none.
const Json& partOf(const Json& record, std::string_view name);

}
