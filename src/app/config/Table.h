#pragma once
#include <cstdint>
#include <google/protobuf/message.h>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <unordered_map>
#include <vector>

/// What a row is asked by: a number, or the same number in decimal digits, as the server's texts carry it.
class Key
{
public:
    template<class Number, std::enable_if_t<std::is_arithmetic_v<Number> || std::is_enum_v<Number>, int> = 0>
    Key(Number number) : number_(static_cast<int64_t>(number)), isWhole_(static_cast<Number>(number_) == number)
    {}
    Key(std::string_view text);
    Key(const std::string& text) : Key(std::string_view(text)) {}
    Key(const char* text) : Key(std::string_view(text)) {}

    /// Nothing for a text that isn't a number, and for a broken one: no row has such a key.
    std::optional<int64_t> number() const { return isWhole_ ? std::optional(number_) : std::nullopt; }

private:
    int64_t number_ = 0;
    bool isWhole_ = false;
};

/// Rows of one table, in the table's order. They belong to the table and live as long as the program.
template<class Row>
class Rows
{
public:
    using Message = google::protobuf::Message;

    class Iterator
    {
    public:
        using value_type = Row;
        using difference_type = std::ptrdiff_t;
        explicit Iterator(const Message* const* at = nullptr) : at_(at) {}
        const Row& operator*() const { return static_cast<const Row&>(**at_); }
        const Row* operator->() const { return &**this; }
        Iterator& operator++() { return ++at_, *this; }
        Iterator operator++(int) { return Iterator(at_++); }
        bool operator==(const Iterator&) const = default;

    private:
        const Message* const* at_;
    };

    Rows() = default;
    Rows(const Message* const* first, size_t size) : first_(first), size_(size) {}

    size_t size() const { return size_; }
    bool empty() const { return size_ == 0; }
    const Row& operator[](size_t place) const { return static_cast<const Row&>(*first_[place]); }
    /// The first of the rows, or nothing: most lists by a key hold one row.
    const Row* first() const { return empty() ? nullptr : &(*this)[0]; }
    const Row* last() const { return empty() ? nullptr : &(*this)[size_ - 1]; }
    Iterator begin() const { return Iterator(first_); }
    Iterator end() const { return Iterator(first_ + size_); }

private:
    const Message* const* first_ = nullptr;
    size_t size_ = 0;
};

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
    /// The rows whose columns have these values. The columns are those of a key or list of the table's form.
    template<class Row>
    Rows<Row> find(std::string_view columns, std::initializer_list<Key> values) const
    {
        auto found = look(columns, values);
        return {found.first, found.second};
    }
    /// By a key that is a text.
    const Message* findText(std::string_view key) const;

private:
    class Index;

    explicit Table(const Form& form);
    ~Table();
    friend std::default_delete<Table>;

    Message* add();
    /// Fails when two rows have the same key.
    bool index(std::string& error);
    std::pair<const Message* const*, size_t> look(std::string_view columns, std::initializer_list<Key> values) const;

    const Form& form_;
    std::unique_ptr<google::protobuf::Arena> arena_;
    const Message* example_;
    std::vector<const Message*> rows_;
    std::vector<Index> indexes_;
    std::unordered_map<std::string_view, const Message*> byText_;
};
