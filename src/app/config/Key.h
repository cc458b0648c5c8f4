#pragma once
#include <charconv>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>

/// A value to look up rows by: a number, or the same number as a text, since some messages have it so.
class Key
{
public:
    template<class Number, std::enable_if_t<std::is_arithmetic_v<Number> || std::is_enum_v<Number>, int> = 0>
    Key(Number number) : number_(static_cast<int64_t>(number)), isWhole_(static_cast<Number>(number_) == number)
    {}
    Key(std::string_view text)
    {
        auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number_);
        isWhole_ = error == std::errc() && end == text.data() + text.size();
    }
    Key(const std::string& text) : Key(std::string_view(text)) {}
    Key(const char* text) : Key(std::string_view(text)) {}

    /// Empty for a fraction and for a text that isn't a whole number: no row has such a key.
    std::optional<int64_t> number() const { return isWhole_ ? std::optional(number_) : std::nullopt; }

private:
    int64_t number_ = 0;
    bool isWhole_ = false;
};
