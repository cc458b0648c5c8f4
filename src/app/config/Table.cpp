#include "app/config/Table.h"
#include "app/config/rows/TextTable.h"
#include "table/options.pb.h"
#include "table/tables.pb.h"
#include <algorithm>
#include <bit>
#include <charconv>
#include <cmath>
#include <cstring>
#include <google/protobuf/arena.h>

using google::protobuf::Descriptor;
using google::protobuf::FieldDescriptor;
using google::protobuf::Message;
using google::protobuf::Reflection;

Key::Key(std::string_view text)
{
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number_);
    isWhole_ = error == std::errc() && end == text.data() + text.size();
}

/// Finds rows by the value of one to three columns, packed into one number.
class Table::Index
{
public:
    Index(const Form& form, const std::string& columns, bool isUnique) : columns_(columns), isUnique_(isUnique)
    {
        for (size_t at = 0; at <= columns.size();) {
            size_t end = std::min(columns.find(' ', at), columns.size());
            fields_.push_back(form.FindFieldByName(columns.substr(at, end - at)));
            at = end + 1;
        }
    }

    const std::string& columns() const { return columns_; }
    const std::vector<const FieldDescriptor*>& fields() const { return fields_; }

    /// The first row that has the key of an earlier one, when no two rows may.
    const Message* fill(const std::vector<const Message*>& rows)
    {
        std::vector<std::pair<uint64_t, const Message*>> entries;
        entries.reserve(rows.size());
        for (const Message* row : rows)
            addEntries(*row, entries);
        slots_.resize(std::bit_ceil(entries.size() * 2 + 1));
        for (auto& [key, row] : entries) {
            Slot& slot = slots_[place(key)];
            if (slot.count > 0 && isUnique_)
                return row;
            slot.key = key;
            slot.count++;
        }
        // Each key's rows lie side by side; filled from the back, they keep their order.
        uint32_t end = 0;
        for (Slot& slot : slots_)
            slot.first = end += slot.count;
        rows_.resize(end);
        for (auto entry = entries.rbegin(); entry != entries.rend(); ++entry)
            rows_[--slots_[place(entry->first)].first] = entry->second;
        return nullptr;
    }

    std::pair<const Message* const*, size_t> look(std::initializer_list<Key> values) const
    {
        uint64_t key = 0;
        for (const Key& value : values) {
            auto number = value.number();
            if (!number || !fits(*number))
                return {};
            key = pack(key, *number);
        }
        const Slot& slot = slots_[place(key)];
        return {rows_.data() + slot.first, slot.count};
    }

private:
    struct Slot
    {
        uint64_t key = 0;
        uint32_t first = 0;
        uint32_t count = 0; // 0: nobody's slot
    };

    int width() const { return 64 / static_cast<int>(fields_.size()); }
    bool fits(int64_t value) const
    {
        return fields_.size() == 1 || (value >> (width() - 1)) == 0 || (value >> (width() - 1)) == -1;
    }
    uint64_t pack(uint64_t before, int64_t value) const
    {
        if (fields_.size() == 1)
            return static_cast<uint64_t>(value);
        return before << width() | (static_cast<uint64_t>(value) & ((uint64_t(1) << width()) - 1));
    }

    /// Of a list, its first place.
    static int64_t valueOf(const Message& row, const FieldDescriptor& field)
    {
        const Reflection& read = *row.GetReflection();
        if (!field.is_repeated())
            return read.GetInt64(row, &field);
        return read.FieldSize(row, &field) > 0 ? read.GetRepeatedInt64(row, &field, 0) : 0;
    }

    void addEntries(const Message& row, std::vector<std::pair<uint64_t, const Message*>>& entries) const
    {
        const Reflection& read = *row.GetReflection();
        if (fields_.size() > 1 || !fields_[0]->is_repeated()) {
            uint64_t key = 0;
            for (const FieldDescriptor* field : fields_)
                key = pack(key, valueOf(row, *field));
            entries.emplace_back(key, &row);
            return;
        }
        // A list that names the same thing twice still is one row of it; 0 is an empty place.
        size_t own = entries.size();
        for (int i = 0; i < read.FieldSize(row, fields_[0]); i++) {
            auto key = static_cast<uint64_t>(read.GetRepeatedInt64(row, fields_[0], i));
            bool isNew = std::none_of(entries.begin() + static_cast<long>(own), entries.end(),
                                      [&](auto& entry) { return entry.first == key; });
            if (key != 0 && isNew)
                entries.emplace_back(key, &row);
        }
    }

    /// The slot of a key, or the free one where it belongs.
    size_t place(uint64_t key) const
    {
        constexpr uint64_t SPREAD = 0x9E3779B97F4A7C15; // 2^64 divided by the golden ratio
        const size_t last = slots_.size() - 1;
        size_t at = (key * SPREAD >> (std::countl_zero(slots_.size()) + 1) % 64) & last;
        while (slots_[at].count > 0 && slots_[at].key != key)
            at = (at + 1) & last;
        return at;
    }

    std::string columns_;
    bool isUnique_;
    std::vector<const FieldDescriptor*> fields_;
    std::vector<Slot> slots_;
    std::vector<const Message*> rows_;
};

Table::Table(const Form& form)
    : form_(form), arena_(std::make_unique<google::protobuf::Arena>()),
      example_(google::protobuf::MessageFactory::generated_factory()->GetPrototype(&form))
{}

Table::~Table() = default;

const Table::Form* Table::form(std::string_view name)
{
    std::string message = "table.";
    bool isStart = true;
    for (char c : name) {
        if (c != '_')
            message += isStart ? static_cast<char>(std::toupper(static_cast<unsigned char>(c))) : c;
        isStart = c == '_';
    }
    return google::protobuf::DescriptorPool::generated_pool()->FindMessageTypeByName(message);
}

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
    const auto* all = google::protobuf::DescriptorPool::generated_pool()->FindFileByName("table/tables.proto");
    for (int i = 0; i < all->dependency_count(); i++)
        for (int j = 0; j < all->dependency(i)->message_type_count(); j++)
            names.push_back(name(*all->dependency(i)->message_type(j)));
    std::sort(names.begin(), names.end());
    return names;
}

Message* Table::add()
{
    Message* row = example_->New(arena_.get());
    rows_.push_back(row);
    return row;
}

bool Table::index(std::string& error)
{
    const auto& options = form_.options();
    const auto keys = options.GetRepeatedExtension(table::key);
    const auto lists = options.GetRepeatedExtension(table::list);
    indexes_.reserve(static_cast<size_t>(keys.size() + lists.size()));
    for (const auto& columns : keys) {
        const FieldDescriptor* first = form_.FindFieldByName(columns);
        if (first && first->cpp_type() == FieldDescriptor::CPPTYPE_STRING) {
            for (const Message* row : rows_) {
                std::string unused;
                if (byText_.emplace(row->GetReflection()->GetStringReference(*row, first, &unused), row).second)
                    continue;
                error = "two rows have the same " + columns;
                return false;
            }
            continue;
        }
        if (const Message* twin = indexes_.emplace_back(form_, columns, true).fill(rows_)) {
            auto at = std::find(rows_.begin(), rows_.end(), twin) - rows_.begin();
            error = "row " + std::to_string(at + 1) + ": an earlier row has the same " + columns;
            return false;
        }
    }
    for (const auto& column : lists) {
        // Rows of one hero stand by grade when the key is hero and grade.
        auto key = std::find_if(keys.begin(), keys.end(), [&](auto& key) { return key.starts_with(column + " "); });
        auto rows = rows_;
        if (key != keys.end()) {
            const auto* second = form_.FindFieldByName(key->substr(column.size() + 1));
            const Reflection& read = *example_->GetReflection();
            if (second)
                std::stable_sort(rows.begin(), rows.end(), [&](const Message* a, const Message* b) {
                    return read.GetInt64(*a, second) < read.GetInt64(*b, second);
                });
        }
        indexes_.emplace_back(form_, column, false).fill(rows);
    }
    return true;
}

std::pair<const Message* const*, size_t> Table::look(std::string_view columns, std::initializer_list<Key> values) const
{
    for (const Index& index : indexes_)
        if (index.columns() == columns)
            return index.look(values);
    return {};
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

/// An empty place of a list holds 0 or an empty text.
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
        return value.kind == Value::Integer || (value.kind == Value::Real && value.real == std::floor(value.real));
    }
}

void put(Message& row, const FieldDescriptor* field, const Value& value)
{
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

/// What is wrong with a cell; nothing when it is now in the row.
std::string fill(Message& row, const FieldDescriptor* field, const Value& value, size_t length)
{
    if (!field->is_repeated()) {
        if (!isOfKind(*field, value))
            return "is no " + kindOf(*field);
        put(row, field, value);
        return {};
    }
    if (value.kind != Value::List)
        return "is no list";
    if (value.list.size() != length)
        return "holds " + std::to_string(value.list.size()) + " places, " + std::to_string(length) +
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
            auto wrong = fill(*row, fields[column], cells->rows[i][column], cells->rows[0][column].list.size());
            if (wrong.empty())
                continue;
            error = "line " + std::to_string(cells->lines[i]) + ": " + cells->columns[column] + " " + wrong;
            return nullptr;
        }
    }
    return table->index(error) ? std::move(table) : nullptr;
}

// The encoded form: a head, then every row with its length before it.

namespace {

struct Head
{
    char mark[4] = {'R', 'O', 'W', 'S'};
    uint32_t count = 0;
    uint64_t form = 0;
    uint64_t content = 0;
};

uint64_t digest(std::string_view bytes)
{
    return std::hash<std::string_view>{}(bytes);
}

uint64_t digest(const Descriptor& form)
{
    google::protobuf::DescriptorProto columns;
    form.CopyTo(&columns);
    columns.clear_name(); // the texts of all languages have one form
    columns.clear_options();
    for (auto& field : *columns.mutable_field())
        field.clear_options();
    return digest(columns.SerializeAsString());
}

}

std::string Table::encode(const Form& form, const std::vector<const Message*>& rows)
{
    std::string bytes(sizeof(Head), '\0');
    for (const Message* row : rows) {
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
    for (uint32_t size; bytes.size() >= sizeof size; bytes.remove_prefix(size)) {
        std::memcpy(&size, bytes.data(), sizeof size);
        bytes.remove_prefix(sizeof size);
        if (size > bytes.size() || !table->add()->ParseFromArray(bytes.data(), static_cast<int>(size))) {
            error = "row " + std::to_string(table->rows_.size()) + " is damaged";
            return nullptr;
        }
    }
    if (!bytes.empty() || table->rows_.size() != head.count) {
        error = std::to_string(head.count) + " rows are announced, " + std::to_string(table->rows_.size()) + " there";
        return nullptr;
    }
    return table->index(error) ? std::move(table) : nullptr;
}
