#pragma once
#include "app/config/Rows.h"
#include "app/config/TableIndex.h"
#include <google/protobuf/arena.h>
#include <memory>
#include <string>
#include <unordered_map>

/// One data table: its rows in file order, and an index for every key and list that its form names.
class Table
{
public:
    using Message = google::protobuf::Message;
    using Form = google::protobuf::Descriptor;

    /// The form of a table's rows by the table's name ("hero_info"), and the other way round. Nothing for unknown
    /// names.
    static const Form* form(std::string_view name);
    static std::string name(const Form& form);
    /// Every table that has a form, by name.
    static std::vector<std::string> names();

    /// Both give nothing for a damaged file, and then say what is wrong with it and where.
    static std::unique_ptr<Table> fromText(const Form& form, std::string_view text, std::string& error);
    static std::unique_ptr<Table> fromEncoded(const Form& form, std::string_view bytes, std::string& error);
    std::string encoded() const { return encode(form_, rows_); }
    static std::string encode(const Form& form, const std::vector<const Message*>& rows);

    template<class Row>
    Rows<Row> rows() const
    {
        return {rows_.data(), rows_.size()};
    }
    /// The row that the form's first key of so many columns names.
    template<class Row>
    const Row* row(std::initializer_list<Key> key) const
    {
        const TableIndex* index = indexOfKey(key.size());
        return index ? index->find<Row>(key).first() : nullptr;
    }
    /// The rows with this value in a column that is a key or a list of the form.
    template<class Row>
    Rows<Row> rows(std::string_view column, Key value) const
    {
        const TableIndex* index = indexOf(column);
        return index ? index->find<Row>({value}) : Rows<Row>();
    }
    /// By a key that is a text.
    const Message* findText(std::string_view key) const;

private:
    explicit Table(const Form& form);

    /// Both say in the log when the form names no such key or column.
    const TableIndex* indexOfKey(size_t width) const;
    const TableIndex* indexOf(std::string_view column) const;
    Message* add();
    /// Fails when two rows have the same key.
    bool index(std::string& error);
    /// The first row whose text an earlier one has already, or nothing.
    const Message* indexTexts(const google::protobuf::FieldDescriptor& field);
    /// A hero's rows stand by grade where hero and grade are a key; all others as in the file.
    std::vector<const Message*> inOrderFor(const std::string& column) const;

    const Form& form_;
    google::protobuf::Arena arena_; // holds the rows
    const Message* example_;
    std::vector<const Message*> rows_;
    std::vector<TableIndex> indexes_; // the keys, then the lists
    size_t keys_ = 0;
    std::unordered_map<std::string_view, const Message*> byText_;
};
