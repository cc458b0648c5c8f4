#include "app/config/TableIndex.h"
#include "vz/Text.h"
#include <algorithm>
#include <bit>

namespace {

/// The value of a column; for a list, its first entry.
int64_t valueOf(const TableIndex::Message& row, const TableIndex::Field& field)
{
    const auto& read = *row.GetReflection();
    if (!field.is_repeated())
        return read.GetInt64(row, &field);
    return read.FieldSize(row, &field) > 0 ? read.GetRepeatedInt64(row, &field, 0) : 0;
}

}

TableIndex::TableIndex(const google::protobuf::Descriptor& form, const std::string& columns) : columns_(columns)
{
    for (auto& column : vz::split(columns, " "))
        fields_.push_back(form.FindFieldByName(column));
}

const TableIndex::Message* TableIndex::fill(const std::vector<const Message*>& rows)
{
    Entries entries;
    entries.reserve(rows.size());
    for (const Message* row : rows)
        addEntries(*row, entries);
    const Message* duplicate = countRows(entries);
    storeRows(entries);
    return duplicate;
}

/// Gives each key a slot, and counts the key's rows there. Returns the first row whose key an earlier row has too, or
/// null.
const TableIndex::Message* TableIndex::countRows(const Entries& entries)
{
    // At most half full, so that a search ends soon; and never fewer than two, as slotFor can't work with one.
    slots_.resize(std::bit_ceil(entries.size() * 2 + 2));
    const Message* duplicate = nullptr;
    for (auto& [key, row] : entries) {
        Slot& slot = slots_[slotFor(key)];
        if (slot.count > 0 && !duplicate)
            duplicate = row;
        slot.key = key;
        slot.count++;
    }
    return duplicate;
}

/// Stores the rows so that those with the same key stand together, in their order.
void TableIndex::storeRows(const Entries& entries)
{
    uint32_t size = 0;
    for (Slot& slot : slots_) {
        slot.first = size;
        size += slot.count;
    }
    rows_.resize(size);
    std::vector<uint32_t> stored(slots_.size()); // how many rows of each slot are in `rows_` so far
    for (auto& [key, row] : entries) {
        size_t slot = slotFor(key);
        rows_[slots_[slot].first + stored[slot]++] = row;
    }
}

/// Adds an entry for the row's key. If the indexed column is a list, adds one for each value in it instead.
void TableIndex::addEntries(const Message& row, Entries& entries) const
{
    bool isOneList = fields_.size() == 1 && fields_[0]->is_repeated();
    if (!isOneList) {
        uint64_t key = 0;
        for (const Field* field : fields_)
            key = pack(key, valueOf(row, *field));
        entries.emplace_back(key, &row);
        return;
    }
    // The list may have a value twice. The row must still be found only once by it.
    const auto firstOfRow = static_cast<long>(entries.size());
    auto isAdded = [&](uint64_t key) {
        return std::any_of(entries.begin() + firstOfRow, entries.end(),
                           [&](auto& entry) { return entry.first == key; });
    };
    const auto& read = *row.GetReflection();
    for (int i = 0; i < read.FieldSize(row, fields_[0]); i++) {
        auto key = static_cast<uint64_t>(read.GetRepeatedInt64(row, fields_[0], i));
        bool isEmptyPlace = key == 0;
        if (!isEmptyPlace && !isAdded(key))
            entries.emplace_back(key, &row);
    }
}

/// Whether the value, with its sign, has room in the bits of one column.
bool TableIndex::fits(int64_t value) const
{
    int64_t rest = value >> (bits() - 1);
    return rest == 0 || rest == -1;
}

/// Adds the value of one more column to a key. The columns share its bits evenly.
uint64_t TableIndex::pack(uint64_t before, int64_t value) const
{
    if (fields_.size() == 1)
        return static_cast<uint64_t>(value);
    return before << bits() | (static_cast<uint64_t>(value) & ((uint64_t(1) << bits()) - 1));
}

/// The slot of a key or, when it isn't there, the free slot for it.
size_t TableIndex::slotFor(uint64_t key) const
{
    // Multiplied by 2^64 divided by the golden ratio, even keys that follow each other are spread over all slots.
    constexpr uint64_t SPREAD = 0x9E3779B97F4A7C15;
    const int bits = std::countr_zero(slots_.size());
    size_t at = key * SPREAD >> (64 - bits); // the upper bits are mixed best
    while (slots_[at].count > 0 && slots_[at].key != key)
        at = (at + 1) % slots_.size();
    return at;
}

const TableIndex::Slot* TableIndex::findSlot(std::initializer_list<Key> values) const
{
    uint64_t key = 0;
    for (const Key& value : values) {
        auto number = value.number();
        if (!number || !fits(*number)) // no row can have such a value
            return nullptr;
        key = pack(key, *number);
    }
    const Slot& slot = slots_[slotFor(key)];
    return slot.count > 0 ? &slot : nullptr;
}
