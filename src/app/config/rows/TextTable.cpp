#include "app/config/rows/TextTable.h"
#include <charconv>
#include <fstream>
#include <sstream>

namespace rows {

namespace {

constexpr int MAX_DEPTH = 32;

class Reader
{
public:
    explicit Reader(std::string_view text) : text_(text) {}

    std::string error;

    bool fail(std::string_view what)
    {
        if (error.empty())
            error = "line " + std::to_string(line_) + ": " + std::string(what);
        return false;
    }

    void skipSpaces()
    {
        for (; at_ < text_.size(); at_++) {
            char c = text_[at_];
            if (c != ' ' && c != '\n' && c != '\t' && c != '\r')
                break;
            line_ += c == '\n';
        }
    }
    bool atEnd()
    {
        skipSpaces();
        return at_ >= text_.size();
    }
    char peek()
    {
        skipSpaces();
        return at_ < text_.size() ? text_[at_] : '\0';
    }
    bool consumeIf(char c)
    {
        if (peek() != c)
            return false;
        at_++;
        return true;
    }
    bool consumeWord(std::string_view word)
    {
        skipSpaces();
        if (!text_.substr(at_).starts_with(word))
            return false;
        at_ += word.size();
        return true;
    }

    bool value(Value& out, int depth = 0)
    {
        char c = peek();
        if (c == '{')
            return list(out, depth);
        if (c == '"') {
            out.kind = Value::Text;
            return quoted(out.text);
        }
        if (consumeWord("nil")) {
            out.kind = Value::None;
            return true;
        }
        return number(out);
    }

    bool list(Value& out, int depth)
    {
        if (depth > MAX_DEPTH)
            return fail("lists too deep");
        consumeIf('{');
        out.kind = Value::List;
        while (!consumeIf('}')) {
            if (!value(out.list.emplace_back(), depth + 1))
                return false;
            if (!consumeIf(',') && peek() != '}')
                return fail("a list that doesn't end");
        }
        return true;
    }

    bool quoted(std::string& out)
    {
        consumeIf('"');
        for (; at_ < text_.size(); at_++) {
            char c = text_[at_];
            if (c == '"') {
                at_++;
                return true;
            }
            if (c == '\\' && at_ + 1 < text_.size())
                c = text_[++at_] == 'n' ? '\n' : text_[at_];
            out += c;
        }
        return fail("a text that doesn't end");
    }

    bool number(Value& out)
    {
        skipSpaces();
        const char *begin = text_.data() + at_, *end = text_.data() + text_.size();
        auto whole = std::from_chars(begin, end, out.integer);
        bool hasFraction = whole.ptr != end && std::string_view(".eE").find(*whole.ptr) != std::string_view::npos;
        bool isInteger = whole.ec == std::errc() && !hasFraction; // nor an exponent
        if (isInteger) {
            out.kind = Value::Integer;
            at_ = static_cast<size_t>(whole.ptr - text_.data());
            return true;
        }
        auto real = std::from_chars(begin, end, out.real);
        if (real.ec != std::errc())
            return fail("neither a number nor a text nor a list");
        out.kind = Value::Real;
        at_ = static_cast<size_t>(real.ptr - text_.data());
        return true;
    }

    /// Reads the name of a field. Names that are reserved words of the file format are written as ["function"].
    bool name(std::string& out)
    {
        if (consumeIf('[')) {
            bool isComplete = peek() == '"' && quoted(out) && consumeIf(']');
            return isComplete || fail("a field name that doesn't end");
        }
        skipSpaces();
        while (at_ < text_.size() && (std::isalnum(static_cast<unsigned char>(text_[at_])) || text_[at_] == '_'))
            out += text_[at_++];
        return !out.empty() || fail("a field name is missing");
    }

    /// Reads a row and adds it to the table. The first row decides which columns the table has; with
    /// `Fields::MayBeMissing` later rows can add more.
    bool row(TextTable& table)
    {
        if (!consumeIf('{'))
            return fail("a row is missing");
        table.lines.push_back(line_);
        auto& cells = table.rows.emplace_back();
        cells.reserve(table.columns.size());
        size_t count = 0; // fields read so far
        for (; !consumeIf('}'); count++) {
            std::string field;
            if (!name(field) || !consumeIf('='))
                return fail("a field without a value");
            auto column = columnFor(table, field, count);
            if (!column)
                return false;
            if (cells.size() <= *column)
                cells.resize(*column + 1);
            if (!value(cells[*column]))
                return false;
            if (!consumeIf(',') && peek() != '}')
                return fail("a row that doesn't end");
        }
        if (fields == Fields::Same && count != table.columns.size())
            return fail("a row with too few fields");
        cells.resize(table.columns.size());
        return true;
    }

    Fields fields = Fields::Same;

private:
    /// The column for a field of the newest row, which stands at this position in it. Fails if all rows must have the
    /// same fields in the same order, and this one differs.
    std::optional<size_t> columnFor(TextTable& table, const std::string& field, size_t position)
    {
        bool isFirstRow = table.rows.size() == 1;
        if (isFirstRow) {
            table.columns.push_back(field);
            return position;
        }
        if (position < table.columns.size() && table.columns[position] == field)
            return position;
        if (fields == Fields::MayBeMissing)
            return columnOf(table, field);
        fail("the field " + field + " doesn't stand in this place in the rows before");
        return {};
    }

    /// The column of a field. A new field gets a new column.
    static size_t columnOf(TextTable& table, const std::string& field)
    {
        if (const int known = table.column(field); known >= 0)
            return static_cast<size_t>(known);
        table.columns.push_back(field);
        for (auto& row : table.rows)
            row.resize(table.columns.size());
        return table.columns.size() - 1;
    }

    std::string_view text_;
    size_t at_ = 0;
    int line_ = 1;
};

}

int TextTable::column(std::string_view name) const
{
    for (size_t i = 0; i < columns.size(); i++)
        if (columns[i] == name)
            return static_cast<int>(i);
    return -1;
}

std::optional<TextTable> readTable(std::string_view text, std::string& error, Fields fields)
{
    // return {{entry=1,name=2},{entry=3,name=4}},2
    Reader reader(text);
    reader.fields = fields;
    TextTable table;
    auto read = [&] {
        if (!reader.consumeWord("return") || !reader.consumeIf('{'))
            return reader.fail("no table begins here");
        while (!reader.consumeIf('}')) {
            if (!reader.row(table))
                return false;
            if (!reader.consumeIf(',') && reader.peek() != '}')
                return reader.fail("a comma is missing");
        }
        Value count;
        if (!reader.consumeIf(',') || !reader.number(count))
            return reader.fail("the number of rows is missing");
        if (count.whole() != static_cast<int64_t>(table.rows.size()))
            return reader.fail(std::to_string(count.whole()) + " rows are announced, " +
                               std::to_string(table.rows.size()) + " there");
        return reader.atEnd() || reader.fail("something stands after the table");
    };
    if (read())
        return table;
    error = reader.error;
    return {};
}

std::optional<Value> readValue(std::string_view text, std::string& error)
{
    Reader reader(text);
    Value value;
    if (reader.consumeWord("return") && reader.value(value) && reader.atEnd())
        return value;
    reader.fail("no value");
    error = reader.error;
    return {};
}

std::optional<Value> readBareValue(std::string_view text)
{
    Reader reader(text);
    Value value;
    if (reader.value(value) && reader.atEnd())
        return value;
    return {};
}

std::optional<std::string> readFile(const std::string& path)
{
    std::ifstream file(path, std::ios::binary);
    if (!file)
        return {};
    std::ostringstream content;
    content << file.rdbuf();
    return std::move(content).str();
}

}
