#pragma once
#include <cstddef>
#include <google/protobuf/message.h>

/// Rows of a table, in the table's order. They belong to the table and live as long as the program.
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
    /// The first row, or null. Most keys have just one row.
    const Row* first() const { return empty() ? nullptr : &(*this)[0]; }
    const Row* last() const { return empty() ? nullptr : &(*this)[size_ - 1]; }
    Iterator begin() const { return Iterator(first_); }
    Iterator end() const { return Iterator(first_ + size_); }

private:
    const Message* const* first_ = nullptr;
    size_t size_ = 0;
};
