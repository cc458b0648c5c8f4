#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace rows {

/// A cell of a table file. Numbers are compared by value, no matter how they are written.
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

/// A table in the text form of the data files: "return {", one row a line, "}," and the number of rows.
struct TextTable
{
    std::vector<std::string> columns;
    std::vector<std::vector<Value>> rows;
    std::vector<int> lines; // where each row stands in the file

    int column(std::string_view name) const; // -1 when there is none
};

enum class Fields { Same, MayBeMissing };
/// Reads a table. Empty for a file that is cut off, damaged, or has another number of rows; `error` then says what is
/// wrong and in which line. With `Fields::MayBeMissing` rows may have different fields; missing ones are `Value::None`.
std::optional<TextTable> readTable(std::string_view text, std::string& error, Fields fields = Fields::Same);

/// Reads a file with a single value after the word "return": a number, or a list of texts.
std::optional<Value> readValue(std::string_view text, std::string& error);

/// Reads a value as it stands in a cell, such as "{{0,0.05},{1,1},}". Empty when the text is something else.
std::optional<Value> readBareValue(std::string_view text);

/// The whole file; empty if it can't be read.
std::optional<std::string> readFile(const std::string& path);

}
