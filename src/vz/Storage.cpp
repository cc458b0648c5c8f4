#include "vz/Storage.h"
#include "vz/Files.h"
#include "vz/Json.h"
#include "vz/Log.h"
#include <filesystem>

namespace vz {

constexpr unsigned OWNER_ONLY = 0600; // it contains accounts and their secrets

Storage& Storage::get()
{
    static Storage storage;
    return storage;
}

template<class Items>
static bool readItems(const std::string& text, Items& items)
{
    auto saved = readJsonQuietly(text);
    if (!saved.is_object())
        return false;
    for (auto& [key, value] : saved.items())
        if (value.is_string())
            items[key] = value.template get<std::string>();
    return true;
}

void Storage::open(const std::string& file)
{
    file_ = file;
    items_.clear();
    changed_.clear();
    std::string copy = file + ".old"; // the items at the last start of the game
    if (auto text = readFile(file); text && readItems(*text, items_)) {
        writeFile(copy, *text, OWNER_ONLY);
        return;
    }
    std::error_code error;
    if (!std::filesystem::exists(file, error) && !std::filesystem::exists(copy, error))
        return; // the game starts for the first time
    std::string aside = file + ".broken";
    bool isAside = std::rename(file.c_str(), aside.c_str()) == 0;
    bool hasCopy = readItems(readFile(copy).value_or(""), items_);
    save(items_); // so that the next start finds a whole file again
    logError("{} {}; {}", file, isAside ? "can't be read and is now " + aside : "is gone",
             hasCopy ? "its copy takes its place" : "the settings start anew");
}

std::string Storage::getItem(std::string_view key) const
{
    auto found = items_.find(key);
    return found == items_.end() ? "" : found->second;
}

double Storage::getNumber(std::string_view key, double fallback) const
{
    return toNumber(getItem(key)).value_or(fallback);
}

void Storage::store(std::string_view key, std::string_view text)
{
    if (getItem(key) == text)
        return;
    if (text.empty())
        items_.erase(std::string(key));
    else
        items_[std::string(key)] = text;
    changed_.emplace(key);
    save(mergedWithFile());
}

bool Storage::ensureOnDisk(std::string_view key) const
{
    auto isWritten = [&] {
        Items saved;
        readItems(readFile(file_).value_or(""), saved);
        return saved[std::string(key)] == getItem(key);
    };
    if (file_.empty()) // tests keep nothing
        return true;
    if (isWritten())
        return true;
    save(mergedWithFile()); // the disk may have been full when the item was stored
    return isWritten();
}

void Storage::removeAll()
{
    items_.clear();
    save(items_);
}

Storage::Items Storage::mergedWithFile() const
{
    Items all;
    if (file_.empty() || !readItems(readFile(file_).value_or(""), all))
        return items_;
    for (auto& key : changed_)
        if (auto own = items_.find(key); own != items_.end())
            all[key] = own->second;
        else
            all.erase(key);
    return all;
}

void Storage::save(const Items& items) const
{
    if (!file_.empty())
        writeFile(file_, Json(items).dump(1, ' ', false, Json::error_handler_t::replace) + "\n", OWNER_ONLY);
}

}
