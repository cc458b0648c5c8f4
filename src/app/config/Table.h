#pragma once
#include "app/config/Rows.h"
#include "app/config/TableIndex.h"
#include <google/protobuf/arena.h>
#include <memory>
#include <string>
#include <unordered_map>

/// A data table: its rows in the order of the file, and an index for every key and list in its definition.
class Table
{
public:
    using Message = google::protobuf::Message;
    using Form = google::protobuf::Descriptor;

    /// The definition of a table's rows by its name ("hero_info"), and the other way round. Null or empty for unknown
    /// names.
    static const Form* form(std::string_view name);
    static std::string name(const Form& form);
    /// The names of all tables that have a definition.
    static std::vector<std::string> names();

    /// Null for a damaged file; `error` then says what is wrong and where.
    static std::unique_ptr<Table> fromText(const Form& form, std::string_view text, std::string& error);
    static std::unique_ptr<Table> fromEncoded(const Form& form, std::string_view bytes, std::string& error);
    std::string encoded() const { return encode(form_, rows_); }
    static std::string encode(const Form& form, const std::vector<const Message*>& rows);

    template<class Row>
    Rows<Row> rows() const
    {
        return {rows_.data(), rows_.size()};
    }
    /// The row with this key, or null. A table may have several keys: this uses the first that has as many columns as
    /// there are values.
    template<class Row>
    const Row* row(std::initializer_list<Key> key) const
    {
        const TableIndex* index = indexOfKey(key.size());
        return index ? index->find<Row>(key).first() : nullptr;
    }
    /// All rows with this value in a column that is a key or a list.
    template<class Row>
    Rows<Row> rows(std::string_view column, Key value) const
    {
        const TableIndex* index = indexOf(column);
        return index ? index->find<Row>({value}) : Rows<Row>();
    }
    /// The row with this text as its key, or null.
    const Message* findText(std::string_view key) const;

private:
    explicit Table(const Form& form);

    /// Both log an error when the definition has no such key or column.
    const TableIndex* indexOfKey(size_t width) const;
    const TableIndex* indexOf(std::string_view column) const;
    Message* add();
    /// Creates all indexes. Fails when two rows have the same key.
    bool index(std::string& error);
    /// Returns the first row whose text key isn't unique, or null.
    const Message* indexTexts(const google::protobuf::FieldDescriptor& field);
    /// The rows in the order for this column's index. If a key consists of it and a second column, they are sorted by
    /// the second: a hero's rows by grade, for example.
    std::vector<const Message*> inOrderFor(const std::string& column) const;

    const Form& form_;
    google::protobuf::Arena arena_; // holds the rows
    const Message* prototype_;
    std::vector<const Message*> rows_;
    std::vector<TableIndex> indexes_; // the keys, then the lists
    size_t keys_ = 0;
    std::unordered_map<std::string_view, const Message*> byText_;
};
