#pragma once
#include <cstdint>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

/// An argument for a placeholder of a text: a text, or a number, which is written without trailing zeros.
class TextArgument
{
public:
    TextArgument(std::string text) : text_(std::move(text)) {}
    TextArgument(std::string_view text) : text_(text) {}
    TextArgument(const char* text) : text_(text) {}
    TextArgument(double number);
    template<class Whole, std::enable_if_t<std::is_integral_v<Whole> || std::is_enum_v<Whole>, int> = 0>
    TextArgument(Whole number) : text_(std::to_string(static_cast<int64_t>(number)))
    {}

    const std::string& text() const { return text_; }

private:
    std::string text_;
};

using TextArguments = std::vector<TextArgument>;

/// Replaces the placeholders %{1}, %{2} and so on by the arguments, in one pass: placeholders within arguments are left
/// alone. A placeholder without an argument becomes empty. Without any arguments the text stays as it is.
std::string fillText(std::string_view text, const TextArguments& arguments);

/// The same for every text in a JSON value. Parse the JSON first, as for mails: an argument such as a name may contain
/// quotes.
nlohmann::json fillTexts(nlohmann::json value, const TextArguments& arguments);
