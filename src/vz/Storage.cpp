#include "vz/Storage.h"
#include "vz/Files.h"
#include "vz/Json.h"
#include "vz/Log.h"

namespace vz {

constexpr unsigned OWNER_ONLY = 0600; // accounts and their keys are in it

Storage& Storage::get()
{
    static Storage storage;
    return storage;
}

template<class Items>
static bool readItems(const std::string& text, Items& items)
{
    auto saved = Json::parse(text, nullptr, false);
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
    auto text = readFile(file);
    if (!text)
        return;
    std::string copy = file + ".old"; // as they were when the game began
    if (readItems(*text, items_)) {
        writeFile(copy, *text, OWNER_ONLY);
        return;
    }
    std::string aside = file + ".broken";
    std::rename(file.c_str(), aside.c_str());
    bool isSaved = readItems(readFile(copy).value_or(""), items_);
    save(); // or the next start would find nothing
    logError("{} can't be read and is now {}; {}", file, aside,
             isSaved ? "its copy takes its place" : "the settings start anew");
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
    save();
}

void Storage::removeAll()
{
    items_.clear();
    save();
}

void Storage::save() const
{
    if (!file_.empty())
        writeFile(file_, Json(items_).dump(1, ' ', false, Json::error_handler_t::replace) + "\n", OWNER_ONLY);
}

}
