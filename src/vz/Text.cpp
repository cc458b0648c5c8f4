#include "vz/Text.h"
#include "vz/Log.h"
#include "vz/language.h"
#include <charconv>

namespace vz {

namespace {

/// How many bytes a UTF-8 letter has, by the leading bits of its first byte.
size_t sizeByFirstByte(uint8_t first)
{
    if (first >> 5 == 0b110)
        return 2;
    if (first >> 4 == 0b1110)
        return 3;
    return first >> 3 == 0b11110 ? 4 : 1;
}

/// Whether no letter of several bytes may begin with these two.
bool isInvalidStart(uint8_t first, uint8_t second)
{
    // A form with more bytes than the letter needs.
    bool isTooLong = first < 0xc2 || (first == 0xe0 && second < 0xa0) || (first == 0xf0 && second < 0x90);
    bool isHalfOfPair = first == 0xed && second > 0x9f; // one of two numbers that only UTF-16 uses
    bool isBeyondUnicode = first > 0xf4 || (first == 0xf4 && second > 0x8f);
    return isTooLong || isHalfOfPair || isBeyondUnicode;
}

/// The number of bytes of the first UTF-8 letter. An invalid byte counts as a letter of its own.
size_t letterSize(std::string_view text)
{
    auto byte = [text](size_t i) { return static_cast<uint8_t>(text[i]); };
    size_t size = sizeByFirstByte(byte(0));
    if (size == 1 || size > text.size() || isInvalidStart(byte(0), byte(1)))
        return 1;
    for (size_t i = 1; i < size; i++)
        if (byte(i) >> 6 != 0b10) // all further bytes begin with these bits
            return 1;
    return size;
}

}

/// Decodes a letter from its UTF-8 bytes. A single byte from 0x80 on is invalid, and becomes a question mark.
static char32_t decodeLetter(std::string_view bytes)
{
    auto first = static_cast<uint8_t>(bytes[0]);
    if (bytes.size() == 1)
        return first < 0x80 ? first : U'?';
    // The first byte begins with as many ones as there are bytes, and a zero: 1110xxxx has four bits of the letter.
    char32_t letter = first & (0x7f >> bytes.size());
    for (char next : bytes.substr(1)) // 10xxxxxx: six more bits
        letter = letter << 6 | (static_cast<uint8_t>(next) & 0b111111);
    return letter;
}

std::u32string letters(std::string_view text)
{
    std::u32string all;
    while (!text.empty()) {
        size_t size = letterSize(text);
        all.push_back(decodeLetter(text.substr(0, size)));
        text.remove_prefix(size);
    }
    return all;
}

size_t countLetters(std::string_view text)
{
    size_t count = 0;
    for (; !text.empty(); count++)
        text.remove_prefix(letterSize(text));
    return count;
}

std::string_view cutLetters(std::string_view text, size_t from, size_t count)
{
    for (; from > 0 && !text.empty(); from--)
        text.remove_prefix(letterSize(text));
    size_t end = 0;
    for (; count > 0 && end < text.size(); count--)
        end += letterSize(text.substr(end));
    return text.substr(0, end);
}

bool mayNotBeginLine(char32_t letter)
{
    return std::u32string_view(U"，。、！？：；）」』》…,.!?:;)%").find(letter) != std::u32string_view::npos;
}

std::vector<std::string> split(std::string_view text, std::string_view separator)
{
    std::vector<std::string> pieces;
    for (;;) {
        size_t end = separator.empty() ? std::string_view::npos : text.find(separator);
        pieces.emplace_back(text.substr(0, end));
        if (end == std::string_view::npos)
            return pieces;
        text.remove_prefix(end + separator.size());
    }
}

// --- numbers

std::string numberText(double number)
{
    constexpr double TOO_LONG = 1e15; // from here on, numbers are written with an exponent
    if (number == 0)
        return "0"; // also for -0
    if (std::fabs(number) < TOO_LONG && number == std::trunc(number))
        return std::to_string(static_cast<int64_t>(number));
    // 14 digits leave out rounding errors: with all 17, the sum of 0.1 and 0.2 would be 0.30000000000000004.
    return fmt::format("{:.14g}", number);
}

std::optional<double> toNumber(std::string_view text)
{
    size_t start = text.find_first_not_of(" \t\r\n");
    if (start == std::string_view::npos)
        return {};
    text = text.substr(start, text.find_last_not_of(" \t\r\n") - start + 1);
    bool hasPlus = text[0] == '+' && text.size() > 1 && text[1] != '-'; // "+-5" is no number
    if (hasPlus)
        text.remove_prefix(1); // `from_chars` takes a minus, but no plus
    double number = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size() || !std::isfinite(number))
        return {};
    return number;
}

std::string formatThousands(int64_t number)
{
    std::string digits = std::to_string(number);
    std::string text;
    for (size_t i = 0; i < digits.size(); i++) {
        if (i > 0 && (digits.size() - i) % 3 == 0 && digits[i - 1] != '-')
            text += ',';
        text += digits[i];
    }
    return text;
}

std::string numberSwitch(double number)
{
    constexpr double TEN_THOUSAND = 1e4, HUNDRED_THOUSAND = 1e5, MILLION = 1e6, HUNDRED_MILLIONS = 1e8;
    number = std::trunc(number);
    double size = std::fabs(number);
    if (size >= HUNDRED_MILLIONS) // with two decimals, as players earn some millions in a day
        return numberText(std::trunc(number / MILLION) / 100) + hundredMillions;
    bool isRound = std::fmod(size, TEN_THOUSAND) == 0;
    if (size >= MILLION || (isRound && size >= HUNDRED_THOUSAND))
        return numberText(std::trunc(number / TEN_THOUSAND)) + tenThousands;
    return size >= TEN_THOUSAND ? formatThousands(static_cast<int64_t>(number)) : numberText(number);
}

// --- colours

std::string colorText(Color color)
{
    auto text = fmt::format("#{:02x}{:02x}{:02x}", color.r, color.g, color.b);
    return color.a == 255 ? text : text + fmt::format("{:02x}", color.a);
}

std::optional<Color> toColor(std::string_view text)
{
    if (text.starts_with('#'))
        text.remove_prefix(1);
    uint32_t number = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number, 16);
    if ((text.size() != 6 && text.size() != 8) || error != std::errc() || end != text.data() + text.size())
        return {};
    return text.size() == 6 ? Color(number) : Color(number >> 8, static_cast<uint8_t>(number));
}

// --- placeholders in texts from the data

namespace {

struct Placeholder
{
    bool left = false, zeros = false, plus = false, space = false;
    int width = 0;
    int precision = -1;
    char kind = 0;

    bool isNumber() const { return kind != 's' && kind != 'c'; }
};

constexpr int MAX_WIDTH = 100; // a larger one is an error in the text

/// Reads what follows a "%", such as "-8.2f": flags, width, precision and kind, of which only the kind must be there.
/// Removes it from `rest`. If it is no placeholder, `rest` stays as it is, and `kind` is 0.
Placeholder readPlaceholder(std::string_view& rest)
{
    Placeholder placeholder;
    std::string_view text = rest;
    auto next = [&] { return text.empty() ? '\0' : text.front(); };
    auto number = [&] {
        int value = 0;
        for (; next() >= '0' && next() <= '9'; text.remove_prefix(1))
            value = std::min(value * 10 + next() - '0', MAX_WIDTH);
        return value;
    };
    for (; std::string_view("-0+ #").find(next()) != std::string_view::npos; text.remove_prefix(1)) {
        placeholder.left |= next() == '-';
        placeholder.zeros |= next() == '0';
        placeholder.plus |= next() == '+';
        placeholder.space |= next() == ' ';
    }
    placeholder.width = number();
    if (next() == '.') {
        text.remove_prefix(1);
        placeholder.precision = number();
    }
    if (std::string_view("diufgsxXc%").find(next()) != std::string_view::npos) {
        placeholder.kind = next();
        text.remove_prefix(1);
        rest = text;
    }
    return placeholder;
}

std::string textOf(const Argument& argument)
{
    if (auto text = std::get_if<std::string_view>(&argument.value))
        return std::string(*text);
    if (auto whole = std::get_if<int64_t>(&argument.value))
        return std::to_string(*whole);
    return numberText(std::get<double>(argument.value));
}

/// The number of an argument, which may also be written as text.
std::optional<double> numberOf(const Argument& argument)
{
    if (auto text = std::get_if<std::string_view>(&argument.value))
        return toNumber(*text);
    if (auto whole = std::get_if<int64_t>(&argument.value))
        return static_cast<double>(*whole);
    return std::get<double>(argument.value);
}

/// Writes a number without its fraction, in decimal or hexadecimal digits. `number` is the argument's value. Large
/// whole numbers are taken from the argument itself, as a `double` would round them.
std::string formatWhole(const Argument& argument, double number, char kind)
{
    constexpr double MAXIMUM = 9.2e18; // a little less than the largest whole number
    auto exact = std::get_if<int64_t>(&argument.value);
    auto whole = exact ? *exact : static_cast<int64_t>(std::clamp(std::trunc(number), -MAXIMUM, MAXIMUM));
    if (kind == 'x')
        return fmt::format("{:x}", whole);
    return kind == 'X' ? fmt::format("{:X}", whole) : std::to_string(whole);
}

/// Writes a number as the placeholder's kind, precision and flags say.
std::string formatNumber(const Placeholder& placeholder, const Argument& argument, double number)
{
    constexpr int USUAL_DIGITS = 6; // as printf has them
    int digits = placeholder.precision < 0 ? USUAL_DIGITS : placeholder.precision;
    std::string text;
    if (placeholder.kind == 'f')
        text = fmt::format("{:.{}f}", number, digits);
    else if (placeholder.kind == 'g')
        text = fmt::format("{:.{}g}", number, digits);
    else
        text = formatWhole(argument, number, placeholder.kind);
    if (!text.starts_with('-') && (placeholder.plus || placeholder.space))
        text.insert(0, placeholder.plus ? "+" : " ");
    return text;
}

std::string padded(std::string text, const Placeholder& placeholder)
{
    size_t size = countLetters(text);
    if (size >= static_cast<size_t>(placeholder.width))
        return text;
    size_t missing = placeholder.width - size;
    if (placeholder.left)
        return text + std::string(missing, ' ');
    if (!placeholder.zeros || !placeholder.isNumber())
        return std::string(missing, ' ') + text;
    size_t sign = text.find_first_of("+- ") == 0; // 1 if there is one: the zeros come after it
    return text.insert(sign, missing, '0');
}

/// The text that takes a placeholder's place. Empty when the placeholder needs a number and the argument isn't one.
std::optional<std::string> fill(const Placeholder& placeholder, const Argument& argument)
{
    if (!placeholder.isNumber()) {
        auto text = textOf(argument);
        if (placeholder.precision >= 0) // of a text, the precision is the largest length
            text = std::string(cutLetters(text, 0, placeholder.precision));
        return padded(text, placeholder);
    }
    auto number = numberOf(argument);
    if (!number || !std::isfinite(*number))
        return {};
    return padded(formatNumber(placeholder, argument, *number), placeholder);
}

}

std::string format(std::string_view pattern, const std::vector<Argument>& arguments)
{
    std::string text;
    size_t used = 0;
    bool fits = true;
    for (auto rest = pattern;;) {
        size_t start = rest.find('%');
        text += rest.substr(0, start);
        if (start == std::string_view::npos)
            break;
        rest.remove_prefix(start + 1);

        Placeholder placeholder = readPlaceholder(rest);
        if (placeholder.kind == '%' || !placeholder.kind) {
            text += '%'; // a single % stands for itself
            continue;
        }
        if (used == arguments.size()) {
            fits = false;
            continue;
        }
        const Argument& argument = arguments[used++];
        auto filled = fill(placeholder, argument);
        fits &= filled.has_value();
        text += filled ? *filled : textOf(argument);
    }
    if (!fits || used < arguments.size())
        logOnce(fmt::format("the text \"{}\" doesn't fit its {} arguments", pattern, arguments.size()));
    return text;
}

}
