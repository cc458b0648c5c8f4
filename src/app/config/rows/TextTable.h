#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace rows {

/// One cell of a table file. Numbers compare by value however they are written.
struct Value
{
    enum Kind : uint8_t { None, Integer, Real, Text, List };

    Kind kind = None;
    int64_t integer = 0;
    double real = 0;
    std::string text;
    std::vector<Value> list;

    bool isNumber() const { return kind == Integer || kind == Real; }
    double number() const { return kind == Integer ? static_cast<double>(integer) : kind == Real ? real : 0; }
    int64_t whole() const { return kind == Real ? static_cast<int64_t>(real) : kind == Integer ? integer : 0; }
};

/// A table in the text form of the data files: "return {", a row a line, "}," and the number of rows.
struct TextTable
{
    std::vector<std::string> columns;
    std::vector<std::vector<Value>> rows;
    std::vector<int> lines; // where each row stands in the file

    int column(std::string_view name) const; // -1 when there is none
};

/// Nothing for a file that is cut, miscounted or damaged; `error` then says what and in which line.
/// With `Fields::Any` rows may leave fields out or have more: what a row lacks is `Value::None`.
enum class Fields { Same, Any };
std::optional<TextTable> readTable(std::string_view text, std::string& error, Fields fields = Fields::Same);

/// A file that holds one value: a number, or a list of texts.
std::optional<Value> readValue(std::string_view text, std::string& error);

/// A list written in braces inside a text cell: "{{0,0.05},{1,1},}". Nothing when it is none.
std::optional<Value> readBraces(std::string_view text);

/// The whole file, or nothing.
std::optional<std::string> readFile(const std::string& path);

}
