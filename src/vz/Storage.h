#pragma once
#include "vz/Text.h"
#include <map>
#include <set>
#include <string>
#include <string_view>

namespace vz {

/// What the game remembers on this device: short texts by key, stored at once and kept across restarts and crashes.
class Storage
{
public:
    static Storage& get();

    /// Reads what is there. Without a file everything is forgotten at the end, which suits tests.
    void open(const std::string& file);

    /// Empty when nothing is stored, which is the same as an empty text.
    std::string getItem(std::string_view key) const;
    double getNumber(std::string_view key, double fallback = 0) const;
    /// What was stored as true.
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
    /// The next start will find it. What couldn't be written is tried again: the disk may have room by now.
    bool willLast(std::string_view key) const;
    void removeItem(std::string_view key) { store(key, ""); }
    void removeAll();

private:
    using Items = std::map<std::string, std::string, std::less<>>;

    void store(std::string_view key, std::string_view text);
    /// What another game on this device has stored meanwhile stays.
    Items withOthers() const;
    void save(const Items& items) const;

    std::string file_;
    Items items_;
    std::set<std::string, std::less<>> changed_; // keys, by this game
};

}
