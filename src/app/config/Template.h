#pragma once
#include <cstdint>
#include <nlohmann/json_fwd.hpp>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

/// What fills a place of a text: a text as it is, or a number without needless zeros.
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

/// Puts the arguments into the places %{1}, %{2} ... in one pass, so that what they hold is never taken for a place.
/// A place without an argument becomes empty; without any arguments the text stays as it is.
std::string fillText(std::string_view text, const TextArguments& arguments);

/// The same for every text in a JSON value. Mail bodies are parsed first and filled then: a name may hold quotes.
nlohmann::json fillTexts(nlohmann::json value, const TextArguments& arguments);
