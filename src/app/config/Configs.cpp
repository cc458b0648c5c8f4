/*
 * Keeps one entry per table, keyed by the address of its form, and fills it from a file on the
 * first request. Both named loaders and the lookup by form go through the same load step, so
 * whichever comes first decides where the rows come from. Opening a folder destroys the loaded
 * tables, so pointers to them end there.
 */
#include "app/config/Configs.h"
#include "app/config/rows/TextTable.h"
#include "table/texts.pb.h"
#include "vz/Files.h"
#include "vz/Log.h"
#include <algorithm>
#include <filesystem>

namespace {

/// Bytes. Reading a file of this size takes about a millisecond.
constexpr uintmax_t MIN_PROGRESS_SIZE = 200'000;

// A list that can't be read is logged and comes back empty, just like a list without names.
std::vector<std::string> readNames(const std::string& file)
{
    std::string error;
    auto text = vz::readFile(file);
    auto list = text ? rows::readValue(*text, error) : std::nullopt;
    std::vector<std::string> names;
    if (list)
        for (const auto& name : list->list)
            names.push_back(name.text);
    else
        vz::logError("{}: {}", file, text ? error : "there is no such file");
    return names;
}

}

void Configs::open(const std::string& folder)
{
    folder_ = folder;
    tables_.clear();
}

std::vector<std::string> Configs::getLuaNameListAll() const
{
    return readNames(folder_ + "/text/dbs");
}

std::vector<std::string> Configs::getLuaNameList() const
{
    // These names keep their order in front: "b, a" here and "a, b, c" in the full list give "b,
    // a, c".
    auto names = readNames(folder_ + "/text/dbs_frist");
    for (auto& name : getLuaNameListAll())
        if (std::find(names.begin(), names.end(), name) == names.end())
            names.push_back(std::move(name));
    std::erase_if(names, [&](const std::string& name) {
        // The login screen shows texts itself, so the player's language is loaded already. The others aren't needed.
        bool isLanguage = name.starts_with("lang_");
        std::error_code missing;
        // On failure the size is the largest uintmax_t, which would pass the size test, so the
        // error has to be checked too.
        auto size = std::filesystem::file_size(folder_ + "/" + name + ".bin", missing);
        return isLanguage || missing || size < MIN_PROGRESS_SIZE;
    });
    return names;
}

bool Configs::loadLuaByProto(std::string_view name)
{
    const auto* form = Table::form(name);
    return form && load(*form, folder_ + "/" + fileOf(*form) + ".bin", Table::fromEncoded);
}

bool Configs::loadLua(std::string_view name)
{
    const auto* form = Table::form(name);
    return form && load(*form, folder_ + "/text/" + fileOf(*form), Table::fromText);
}

const Table* Configs::table(const Table::Form& form)
{
    auto known = tables_.find(&form);
    if (known != tables_.end())
        return known->second.get();
    load(form, folder_ + "/" + fileOf(form) + ".bin", Table::fromEncoded);
    // The load has made an entry even if it failed, so this finds null then.
    return tables_[&form].get();
}

bool Configs::load(const Table::Form& form, const std::string& file, Reader read)
{
    // The null entry goes in before reading and stays after a failure, so a bad file is read and
    // logged just once.
    auto [known, isNew] = tables_.try_emplace(&form);
    if (!isNew)
        return known->second != nullptr;
    std::string error = "there is no such file";
    if (auto bytes = vz::readFile(file))
        known->second = read(form, *bytes, error);
    if (!known->second)
        vz::logError("the data table {} can't be read: {}", file, error);
    return known->second != nullptr;
}

/// All languages have the same columns. Code asks for the texts of one language and gets those of the player's.
std::string Configs::fileOf(const Table::Form& form) const
{
    return &form == table::LangTw::descriptor() ? "lang_" + language_ : Table::name(form);
}

void Configs::setLanguage(const std::string& code)
{
    if (code == language_)
        return;
    language_ = code;
    // The next request for texts reads the new language's file, such as lang_cn.bin for "cn".
    tables_.erase(table::LangTw::descriptor());
}

int64_t Configs::revision() const
{
    std::string error;
    auto text = vz::readFile(folder_ + "/text/version");
    auto number = text ? rows::readValue(*text, error) : std::nullopt;
    return number ? number->whole() : 0;
}
