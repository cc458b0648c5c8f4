#pragma once
#include "vz/geometry.h"
#include <cstdint>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace vz {

/// Decodes a UTF-8 text. Invalid bytes become question marks.
std::u32string letters(std::string_view utf8);
size_t countLetters(std::string_view utf8);
/// A part of the text, counted in letters, not in bytes.
std::string_view cutLetters(std::string_view utf8, size_t from, size_t count = std::string_view::npos);

/// Whether the letter may not begin a line, such as a comma.
bool mayNotBeginLine(char32_t letter);

/// Keeps empty pieces: "a;;b" has three.
std::vector<std::string> split(std::string_view text, std::string_view separator);

/// Shortest form with at most 14 significant digits: 0.3, 12, 1500000.
std::string numberText(double number);
/// Empty unless the whole text is a number.
std::optional<double> toNumber(std::string_view text);
/// 1,234,567
std::string formatThousands(int64_t number);
/// A short form of large amounts: 9999, 98,760, 20萬, 123萬, 1.23億. The rest is cut off, not rounded.
std::string numberSwitch(double number);

/// "#" and two digits a channel; the alpha only when it isn't full.
std::string colorText(Color color);
/// Six or eight hexadecimal digits, with or without "#".
std::optional<Color> toColor(std::string_view text);

/// One argument of `format`.
struct Argument
{
    std::variant<int64_t, double, std::string_view> value;

    template<class Number>
    requires std::is_integral_v<Number> || std::is_enum_v<Number> Argument(Number number)
        : value(static_cast<int64_t>(number))
    {}
    Argument(double number) : value(number) {}
    Argument(std::string_view text) : value(text) {}
    Argument(const std::string& text) : value(std::string_view(text)) {}
    Argument(const char* text) : value(std::string_view(text)) {}
};

/// Fills the placeholders "%d", "%s", "%02d", "%0.1f" of a text from the game's data. Arguments that don't fit are
/// logged and shown as well as possible; the pattern never reaches the C library's printf.
std::string format(std::string_view pattern, const std::vector<Argument>& arguments);

template<class... Arguments>
std::string format(std::string_view pattern, const Arguments&... arguments)
{
    return format(pattern, std::vector<Argument>{Argument(arguments)...});
}

}
