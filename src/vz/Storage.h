#pragma once
#include "vz/Text.h"
#include <map>
#include <set>
#include <string>
#include <string_view>

namespace vz {

/// What the game stores on this device: short texts by key, written to the disk at once.
class Storage
{
public:
    static Storage& get();

    /// Reads the stored items. Without a file name nothing is written, which suits tests.
    void open(const std::string& file);

    /// Empty when nothing is stored under the key.
    std::string getItem(std::string_view key) const;
    double getNumber(std::string_view key, double fallback = 0) const;
    /// Whether true was stored under the key.
    bool isOn(std::string_view key) const { return getItem(key) == "1"; }

    /// Numbers are stored as texts, true and false as "1" and "0".
    template<class Value>
    void setItem(std::string_view key, const Value& value)
    {
        if constexpr (std::is_same_v<Value, bool>)
            store(key, value ? "1" : "0");
        else if constexpr (std::is_arithmetic_v<Value>)
            store(key, numberText(static_cast<double>(value)));
        else
            store(key, value);
    }
    /// Returns whether the item is on the disk. If it isn't, tries once more to write it: there may be room by now.
    bool ensureOnDisk(std::string_view key) const;
    void removeItem(std::string_view key) { store(key, ""); }
    void removeAll();

private:
    using Items = std::map<std::string, std::string, std::less<>>;

    void store(std::string_view key, std::string_view text);
    /// The items to write: other instances of the game may have changed theirs in the same file.
    Items mergedWithFile() const;
    void save(const Items& items) const;

    std::string file_;
    Items items_;
    std::set<std::string, std::less<>> changed_; // the keys that this instance has changed
};

}
