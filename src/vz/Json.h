#pragma once
#include <nlohmann/json.hpp>
#include <string_view>

namespace vz {

using Json = nlohmann::json;

/// Parses JSON. Null for an empty or malformed text; errors are logged once.
Json readJson(std::string_view text);
/// The same without logging: for texts that needn't be JSON, and for those that the log mustn't show.
Json readJsonQuietly(std::string_view text);
/// Writes JSON on one line. Replaces invalid UTF-8, for which `dump` alone would throw.
std::string writeJson(const Json& value);

/// The value of a field, or the fallback when it is missing or has another type. Numbers can come as strings and
/// strings as numbers.
double numberIn(const Json& record, std::string_view name, double fallback = 0);
std::string textIn(const Json& record, std::string_view name, std::string_view fallback = "");
/// The field as it is; null when it is missing.
const Json& partOf(const Json& record, std::string_view name);

}
