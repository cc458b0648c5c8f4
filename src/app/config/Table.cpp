/*
 * Loads a table of rows from text or from an encoded binary form, and builds the indexes by which
 * rows are looked up. Both loaders start with an empty Table for a form, which is a protobuf
 * message type whose fields are the columns; they add one message for each row and call index()
 * last. A failure at any step returns null, so a caller never gets a half-built table. The lookups
 * read what index() stored: byText_ for text keys, indexes_ for numbers. encode() writes the bytes
 * that fromEncoded() checks and reads back.
 */
#include "app/config/Table.h"
#include "app/config/rows/TextTable.h"
#include "table/options.pb.h"
#include "table/tables.pb.h"
#include "vz/Log.h"
#include "vz/Text.h"
#include <algorithm>
#include <cmath>
#include <cstring>

using google::protobuf::Descriptor;
using google::protobuf::FieldDescriptor;
using google::protobuf::Message;
using google::protobuf::Reflection;

Table::Table(const Form& form)
    : form_(form), prototype_(google::protobuf::MessageFactory::generated_factory()->GetPrototype(&form))
{}

const Table::Form* Table::form(std::string_view name)
{
    // "hero_info" is the message table.HeroInfo.
    std::string message = "table.";
    bool isStart = true;
    for (char c : name) {
        if (c != '_')
            message += isStart ? static_cast<char>(std::toupper(static_cast<unsigned char>(c))) : c;
        isStart = c == '_';
    }
    // Null for a name that no message has.
    return google::protobuf::DescriptorPool::generated_pool()->FindMessageTypeByName(message);
}

// The reverse of form(): HeroInfo becomes hero_info. Each capital but the first gets an underscore
// before it, so ABTest would become a_b_test.
std::string Table::name(const Form& form)
{
    std::string name;
    for (char c : form.name()) {
        if (std::isupper(static_cast<unsigned char>(c)) && !name.empty())
            name += '_';
        name += static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
    }
    return name;
}

std::vector<std::string> Table::names()
{
    std::vector<std::string> names;
    // tables.proto imports every file that defines tables, and no other.
    const auto* all = google::protobuf::DescriptorPool::generated_pool()->FindFileByName("table/tables.proto");
    for (int i = 0; i < all->dependency_count(); i++)
        for (int j = 0; j < all->dependency(i)->message_type_count(); j++)
            names.push_back(name(*all->dependency(i)->message_type(j)));
    // Sorted, so that the result doesn't depend on the order of the imports.
    std::sort(names.begin(), names.end());
    return names;
}

Message* Table::add()
{
    // The arena owns the message, so nobody may delete a row. Rows must be added before index()
    // runs, as later ones would be in no index.
    Message* row = prototype_->New(&arena_);
    rows_.push_back(row);
    return row;
}

bool Table::index(std::string& error)
{
    const auto& options = form_.options();
    for (const std::string& columns : options.GetRepeatedExtension(table::key)) {
        // A key is a text, or up to three columns of numbers. Texts have an index of their own.
        const FieldDescriptor* onlyField = form_.FindFieldByName(columns); // null for a key of several columns
        bool isText = onlyField && onlyField->cpp_type() == FieldDescriptor::CPPTYPE_STRING;
        // Both calls return a row whose key an earlier row has already taken, or null if all keys
        // differ.
        const Message* duplicate = isText ? indexTexts(*onlyField) : indexes_.emplace_back(form_, columns).fill(rows_);
        if (duplicate) {
            auto place = std::find(rows_.begin(), rows_.end(), duplicate) - rows_.begin();
            error = "row " + std::to_string(place + 1) + ": an earlier row has the same " + columns;
            return false;
        }
    }
    keys_ = indexes_.size(); // the indexes after these are those of lists
    // Rows that share a value are expected in a list, so the result of fill() isn't an error here.
    for (const std::string& column : options.GetRepeatedExtension(table::list))
        indexes_.emplace_back(form_, column).fill(inOrderFor(column));
    return true;
}

const Message* Table::indexTexts(const FieldDescriptor& field)
{
    // emplace() doesn't replace an existing text, and its result reveals the duplicate. The map is
    // one for the whole table: with two text keys, a text in one column may not occur in the other
    // either.
    for (const Message* row : rows_) {
        std::string unused;
        if (!byText_.emplace(row->GetReflection()->GetStringReference(*row, &field, &unused), row).second)
            return row;
    }
    return nullptr;
}

std::vector<const Message*> Table::inOrderFor(const std::string& column) const
{
    // Sorts a copy, so the table keeps its own order. If the form has a key of this column and a
    // second one, the list is sorted by the second: with the key "hero_id level", a hero's rows
    // with the levels 3, 1, 2 are listed as 1, 2, 3. Without such a key the table's order remains.
    auto rows = rows_;
    for (const std::string& key : form_.options().GetRepeatedExtension(table::key)) {
        auto columns = vz::split(key, " ");
        if (columns.size() != 2 || columns[0] != column)
            continue;
        const FieldDescriptor* second = form_.FindFieldByName(columns[1]);
        const Reflection& read = *prototype_->GetReflection();
        // Stable, so rows with equal values keep their order. GetInt64 demands that the second
        // column is an int64.
        std::stable_sort(rows.begin(), rows.end(), [&](const Message* a, const Message* b) {
            return read.GetInt64(*a, second) < read.GetInt64(*b, second);
        });
    }
    return rows;
}

const TableIndex* Table::indexOfKey(size_t width) const
{
    // Stops at keys_, so that the index of a list isn't taken for a key. Of two keys with the same
    // width, the one declared first is used.
    for (size_t i = 0; i < keys_; i++)
        if (indexes_[i].width() == width)
            return &indexes_[i];
    vz::logOnce("no key of " + std::to_string(width) + " columns has the table " + name(form_));
    return nullptr;
}

const TableIndex* Table::indexOf(std::string_view column) const
{
    // Searches keys as well as lists, so a number column that is a key by itself is found too. The
    // name must match the form's option exactly.
    for (const TableIndex& index : indexes_)
        if (index.columns() == column)
            return &index;
    vz::logOnce("the table " + name(form_) + " is asked by " + std::string(column) + ", which its form doesn't list");
    return nullptr;
}

const Message* Table::findText(std::string_view key) const
{
    auto found = byText_.find(key);
    return found == byText_.end() ? nullptr : found->second;
}

// The text form.

namespace {

using rows::Value;

std::string kindOf(const FieldDescriptor& field)
{
    switch (field.cpp_type()) {
    case FieldDescriptor::CPPTYPE_STRING:
        return "text";
    case FieldDescriptor::CPPTYPE_DOUBLE:
        return "number";
    default:
        return "whole number";
    }
}

/// Whether a cell has the type of its column. Lists can have empty cells, which are 0 or an empty text.
bool isOfKind(const FieldDescriptor& field, const Value& value)
{
    if (value.kind == Value::None)
        return field.is_repeated();
    switch (field.cpp_type()) {
    case FieldDescriptor::CPPTYPE_STRING:
        return value.kind == Value::Text;
    case FieldDescriptor::CPPTYPE_DOUBLE:
        return value.isNumber();
    default:
        // A real number without a fraction passes as whole: 3.0 does, 3.5 doesn't.
        return value.kind == Value::Integer || (value.kind == Value::Real && value.real == std::floor(value.real));
    }
}

void put(Message& row, const FieldDescriptor* field, const Value& value)
{
    // Reflection sets a plain field but appends to a repeated one, so fill() calls this once for
    // each place of a list. Whatever is neither text nor double is written as int64, so a column
    // of whole numbers must be declared as int64.
    const Reflection& write = *row.GetReflection();
    bool isList = field->is_repeated();
    switch (field->cpp_type()) {
    case FieldDescriptor::CPPTYPE_STRING:
        return isList ? write.AddString(&row, field, value.text) : write.SetString(&row, field, value.text);
    case FieldDescriptor::CPPTYPE_DOUBLE:
        return isList ? write.AddDouble(&row, field, value.number()) : write.SetDouble(&row, field, value.number());
    default:
        return isList ? write.AddInt64(&row, field, value.whole()) : write.SetInt64(&row, field, value.whole());
    }
}

/// Stores a cell in the row. Returns an error, or an empty text. A list must have as many places as the same column has
/// in the table's first row: another length is a mistake in the data.
std::string fill(Message& row, const FieldDescriptor* field, const Value& value, size_t lengthInFirstRow)
{
    if (!field->is_repeated()) {
        if (!isOfKind(*field, value))
            return "is no " + kindOf(*field);
        put(row, field, value);
        return {};
    }
    if (value.kind != Value::List)
        return "is no list";
    // If the first row has {1,2,3}, a later {1,2} gives "holds 2 places, 3 in the first row".
    if (value.list.size() != lengthInFirstRow)
        return "holds " + std::to_string(value.list.size()) + " places, " + std::to_string(lengthInFirstRow) +
               " in the first row";
    for (const Value& place : value.list) {
        if (!isOfKind(*field, place))
            return "holds something that is no " + kindOf(*field);
        put(row, field, place);
    }
    return {};
}

}

std::unique_ptr<Table> Table::fromText(const Form& form, std::string_view text, std::string& error)
{
    auto cells = rows::readTable(text, error);
    if (!cells)
        return nullptr;
    // Looked up once, so that cells are matched to fields by position. A column of the form that
    // the text lacks isn't reported: its field keeps the default value.
    std::vector<const FieldDescriptor*> fields;
    for (const auto& column : cells->columns) {
        fields.push_back(form.FindFieldByName(column));
        if (!fields.back()) {
            error = "there is no column " + column;
            return nullptr;
        }
    }
    std::unique_ptr<Table> table(new Table(form));
    for (size_t i = 0; i < cells->rows.size(); i++) {
        Message* row = table->add();
        for (size_t column = 0; column < fields.size(); column++) {
            // The first row is compared with itself and so sets the length for the others. For a
            // column that is no list, fill() ignores the length.
            auto wrong = fill(*row, fields[column], cells->rows[i][column], cells->rows[0][column].list.size());
            if (wrong.empty())
                continue;
            error = "line " + std::to_string(cells->lines[i]) + ": " + cells->columns[column] + " " + wrong;
            return nullptr;
        }
    }
    // The move is needed: the conditional expression would otherwise have to copy the unique_ptr.
    return table->index(error) ? std::move(table) : nullptr;
}

// The binary form: a header, then every row after its length.

namespace {

// Copied to and from the bytes as raw memory, in the byte order of the machine. A change to the
// fields, their order or their sizes changes the file format, for encode() and fromEncoded()
// alike.
struct Head
{
    char mark[4] = {'R', 'O', 'W', 'S'};
    uint32_t count = 0;
    uint64_t form = 0;
    uint64_t content = 0;
};

uint64_t digest(std::string_view bytes)
{
    // std::hash may differ between standard libraries, so the program that encodes and the one
    // that reads must use the same one.
    return std::hash<std::string_view>{}(bytes);
}

/// Identifies the columns of a table, to recognise files that were built for other ones.
uint64_t digest(const Descriptor& form)
{
    google::protobuf::DescriptorProto columns;
    form.CopyTo(&columns);
    columns.clear_name(); // the text tables of all languages have the same columns
    // The options hold the keys and lists, which index() builds anew at each load. So a new key
    // needs no new file, while a renamed column or another type does.
    columns.clear_options();
    for (auto& field : *columns.mutable_field())
        field.clear_options();
    return digest(columns.SerializeAsString());
}

/// Cuts the next row off the front of the bytes. Empty if they end before the row does.
std::optional<std::string_view> takeRow(std::string_view& bytes)
{
    uint32_t size = 0;
    // Needs at least four bytes, which the loop in fromEncoded() ensures. Copied rather than cast,
    // as a length after a row of odd size isn't aligned.
    std::memcpy(&size, bytes.data(), sizeof size);
    bytes.remove_prefix(sizeof size);
    if (size > bytes.size())
        return {};
    auto row = bytes.substr(0, size);
    bytes.remove_prefix(size);
    return row;
}

}

std::string Table::encode(const Form& form, const std::vector<const Message*>& rows)
{
    // Leaves room for the header, which is written last because its digest needs all the rows.
    std::string bytes(sizeof(Head), '\0');
    for (const Message* row : rows) {
        // A protobuf message doesn't mark its own end, hence the length before it: a row of 12
        // bytes takes 16.
        auto size = static_cast<uint32_t>(row->ByteSizeLong());
        bytes.append(reinterpret_cast<const char*>(&size), sizeof size);
        row->AppendToString(&bytes);
    }
    Head head{.count = static_cast<uint32_t>(rows.size()),
              .form = digest(form),
              .content = digest(std::string_view(bytes).substr(sizeof(Head)))};
    std::memcpy(bytes.data(), &head, sizeof head);
    return bytes;
}

std::unique_ptr<Table> Table::fromEncoded(const Form& form, std::string_view bytes, std::string& error)
{
    Head head;
    if (bytes.size() < sizeof head || std::memcmp(bytes.data(), head.mark, sizeof head.mark) != 0) {
        error = "no encoded table";
        return nullptr;
    }
    std::memcpy(&head, bytes.data(), sizeof head);
    bytes.remove_prefix(sizeof head);
    // Comes before any parsing, since protobuf could read rows made for other columns without an
    // error and put values into the wrong fields.
    if (head.form != digest(form)) {
        error = "made for other columns: build the data anew";
        return nullptr;
    }
    if (head.content != digest(bytes)) {
        error = "damaged or cut";
        return nullptr;
    }
    std::unique_ptr<Table> table(new Table(form));
    table->rows_.reserve(head.count);
    while (bytes.size() >= sizeof(uint32_t)) { // the length of the next row
        auto row = takeRow(bytes);
        // Parsing copies the values into the message, so the bytes needn't outlive this call.
        if (!row || !table->add()->ParseFromArray(row->data(), static_cast<int>(row->size()))) {
            error = "row " + std::to_string(table->rows_.size()) + " is damaged";
            return nullptr;
        }
    }
    // Up to three bytes can be left over, too few for a length. The content digest doesn't cover
    // the header, so the announced count is compared here.
    if (!bytes.empty() || table->rows_.size() != head.count) {
        error = std::to_string(head.count) + " rows are announced, " + std::to_string(table->rows_.size()) + " there";
        return nullptr;
    }
    return table->index(error) ? std::move(table) : nullptr;
}
