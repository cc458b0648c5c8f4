/*
 * Turns the text of a setting into numbers, texts and nested lists, and picks prices and drops
 * from such lists. Each list getter parses the whole text anew through read() and then converts
 * the resulting tree with listOf(), so a caller that needs a list often should keep it. Text that
 * can't be read ends as an empty list, not as an error.
 */
#include "app/config/Setting.h"
#include "app/config/rows/TextTable.h"
#include "vz/Text.h"
#include <charconv>

using rows::Value;

namespace {

/// Reads a list. Brackets and braces are equivalent, and a comma may stand before the closing one.
Value read(std::string_view text)
{
    std::string braces(text);
    bool isQuoted = false;
    for (char& c : braces) {
        // Brackets inside quotes are part of a text and stay: ["a[1]",2] becomes {"a[1]",2}.
        isQuoted ^= c == '"';
        if (!isQuoted)
            c = c == '[' ? '{' : c == ']' ? '}' : c;
    }
    return rows::readBareValue(braces).value_or(Value{});
}

template<class Part>
auto listOf(const Value& value, Part part)
{
    std::vector<decltype(part(value))> list;
    for (const Value& place : value.list)
        list.push_back(part(place));
    return list;
}

double numberOf(const Value& value)
{
    // A quoted number counts too: ["5",3] gives 5 and 3. A text that is no number gives 0.
    return value.kind == Value::Text ? Setting(value.text).number() : value.number();
}

std::string textOf(const Value& value)
{
    return value.kind == Value::Integer ? std::to_string(value.integer) : value.text;
}

Setting::Numbers numbersOf(const Value& value)
{
    return listOf(value, numberOf);
}

Setting::Texts textsOf(const Value& value)
{
    return listOf(value, textOf);
}

}

bool Setting::isList() const
{
    return read(text_).kind == Value::List;
}

double Setting::number(double fallback) const
{
    double number = 0;
    auto [end, error] = std::from_chars(text_.data(), text_.data() + text_.size(), number);
    // The whole text must be a number: "20x" gives the fallback, and so does the empty text of a
    // missing setting.
    return error == std::errc() && end == text_.data() + text_.size() ? number : fallback;
}

Setting::Numbers Setting::numbers() const
{
    return numbersOf(read(text_));
}

std::vector<Setting::Numbers> Setting::pairs() const
{
    return listOf(read(text_), numbersOf);
}

std::vector<std::vector<Setting::Numbers>> Setting::tables() const
{
    return listOf(read(text_), [](const Value& table) { return listOf(table, numbersOf); });
}

Setting::Texts Setting::texts() const
{
    return textsOf(read(text_));
}

std::vector<Setting::Texts> Setting::textPairs() const
{
    return listOf(read(text_), textsOf);
}

Setting::Texts Setting::parts(char sign) const
{
    return isThere_ ? vz::split(text_, {&sign, 1}) : Texts();
}

int64_t priceOf(const std::vector<Setting::Numbers>& tiers, int64_t purchase, BeyondPriceList beyond)
{
    double count = 0;
    for (const auto& tier : tiers) {
        if (tier.size() < 2)
            continue;
        // `count` is the last purchase that this tier covers. With [[10,2],[20,5]] purchases 1 and
        // 2 cost 10, and 3 to 7 cost 20.
        count += tier[1];
        if (static_cast<double>(purchase) <= count)
            return static_cast<int64_t>(tier[0]);
    }
    // Purchase 8 of that example costs 20 again, or 0 with Free. A last tier without a count, such
    // as [30], was skipped above but still gives the last price.
    bool hasLastPrice = !tiers.empty() && !tiers.back().empty();
    return hasLastPrice && beyond == BeyondPriceList::LastPrice ? static_cast<int64_t>(tiers.back()[0]) : 0;
}

int64_t priceOfMore(const std::vector<Setting::Numbers>& tiers, int64_t bought, int64_t more)
{
    int64_t price = 0;
    // With the same tiers, 3 more after 1 are purchases 2, 3 and 4: 10 + 20 + 20 = 50.
    for (int64_t purchase = bought + 1; purchase <= bought + more; purchase++)
        price += priceOf(tiers, purchase);
    return price;
}

int64_t dropOfRank(const std::vector<Setting::Numbers>& ranks, int64_t rank)
{
    // The ranks must ascend, as the first match wins. With [[1,100],[10,200]] rank 5 gets 200 and
    // rank 11 gets 0.
    for (const auto& pair : ranks)
        if (pair.size() >= 2 && static_cast<double>(rank) <= pair[0])
            return static_cast<int64_t>(pair[1]);
    return 0;
}
