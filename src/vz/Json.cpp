#include "vz/Json.h"
#include "vz/Log.h"
#include "vz/Text.h"

namespace vz {

Json readJson(std::string_view text)
{
    if (text.find_first_not_of(" \t\r\n") == std::string_view::npos)
        return nullptr;
    auto json = Json::parse(text, nullptr, /*allow_exceptions=*/false);
    if (!json.is_discarded())
        return json;
    logOnce(fmt::format("not JSON: {}", cutLetters(text, 0, 100)));
    return nullptr;
}

Json readJsonQuietly(std::string_view text)
{
    auto json = Json::parse(text, nullptr, /*allow_exceptions=*/false);
    if (json.is_discarded())
        return nullptr;
    return json;
}

std::string writeJson(const Json& value)
{
    return value.dump(/*indent=*/-1, /*indent_char=*/' ', /*ensure_ascii=*/false, Json::error_handler_t::replace);
}

const Json& partOf(const Json& record, std::string_view name)
{
    static const Json none;
    if (!record.is_object())
        return none;
    auto found = record.find(name);
    return found == record.end() ? none : *found;
}

double numberIn(const Json& record, std::string_view name, double fallback)
{
    auto& part = partOf(record, name);
    if (part.is_number())
        return part.get<double>();
    if (part.is_string())
        return toNumber(part.get_ref<const std::string&>()).value_or(fallback);
    return fallback;
}

std::string textIn(const Json& record, std::string_view name, std::string_view fallback)
{
    auto& part = partOf(record, name);
    if (part.is_string())
        return part.get<std::string>();
    if (part.is_number_integer())
        return part.dump();
    if (part.is_number())
        return numberText(part.get<double>()); // `dump` would write 1 as "1.0"
    return std::string(fallback);
}

}
