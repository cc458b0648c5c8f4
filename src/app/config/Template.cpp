#include "app/config/Template.h"
#include "vz/Json.h"
#include <charconv>
#include <fmt/format.h>

TextArgument::TextArgument(double number) : text_(fmt::format("{}", number)) {}

std::string fillText(std::string_view text, const TextArguments& arguments)
{
    if (arguments.empty())
        return std::string(text);
    std::string filled;
    while (true) {
        size_t place = text.find("%{");
        filled += text.substr(0, place);
        if (place == text.npos)
            return filled;
        text.remove_prefix(place + 2);
        size_t number = 0;
        auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
        bool isPlaceholder = error == std::errc() && end != text.data() + text.size() && *end == '}';
        if (!isPlaceholder) {
            filled += "%{";
            continue;
        }
        if (number >= 1 && number <= arguments.size())
            filled += arguments[number - 1].text();
        text.remove_prefix(static_cast<size_t>(end + 1 - text.data()));
    }
}

nlohmann::json fillTexts(nlohmann::json value, const TextArguments& arguments)
{
    if (value.is_string())
        return fillText(value.get_ref<const std::string&>(), arguments);
    if (value.is_structured())
        for (auto& part : value)
            part = fillTexts(std::move(part), arguments);
    return value;
}
