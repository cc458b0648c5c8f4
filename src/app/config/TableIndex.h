#pragma once
#include "app/config/Key.h"
#include "app/config/Rows.h"
#include <vector>

/// A hash index: finds a table's rows by the values of one to three columns, packed into one number.
class TableIndex
{
public:
    using Message = google::protobuf::Message;
    using Field = google::protobuf::FieldDescriptor;

    /// `columns` are separated by spaces: "hero_entry grade".
    TableIndex(const google::protobuf::Descriptor& form, const std::string& columns);

    const std::string& columns() const { return columns_; }
    size_t width() const { return fields_.size(); }

    /// Adds all rows. Returns the first row whose key isn't unique, or null.
    const Message* fill(const std::vector<const Message*>& rows);

    template<class Row>
    Rows<Row> find(std::initializer_list<Key> values) const
    {
        const Slot* slot = findSlot(values);
        return slot ? Rows<Row>(rows_.data() + slot->first, slot->count) : Rows<Row>();
    }

private:
    struct Slot
    {
        uint64_t key = 0;
        uint32_t first = 0; // where the rows with this key begin in `rows_`
        uint32_t count = 0; // 0: a free slot
    };
    using Entries = std::vector<std::pair<uint64_t, const Message*>>;

    int bits() const { return 64 / static_cast<int>(fields_.size()); } // for the value of a column
    bool fits(int64_t value) const;
    uint64_t pack(uint64_t before, int64_t value) const;
    void addEntries(const Message& row, Entries& entries) const;
    const Message* countRows(const Entries& entries);
    void storeRows(const Entries& entries);
    size_t slotFor(uint64_t key) const;
    const Slot* findSlot(std::initializer_list<Key> values) const;

    std::string columns_;
    std::vector<const Field*> fields_;
    std::vector<Slot> slots_;
    std::vector<const Message*> rows_;
};
