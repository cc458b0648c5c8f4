/*
 * Builds a copy of the program's data folder as it is after an update: some rows are gone and, the
 * second time, some numbers differ. Unchanged files are links to the originals, changed tables are
 * new files. The rows are read once into rows_ and stay there; removed_ decides which ones textOf
 * leaves out. Numbers must change before removeRows, which writes the texts, and encode must come
 * last, because it needs the final removed_ and the changed_ that write fills.
 */
#include "updates.h"
#include "app/config/DataCheck.h"
#include "app/config/Table.h"
#include "table/options.pb.h"
#include "vz/Files.h"
#include "vz/Random.h"
#include "vz/Text.h"
#include <filesystem>
#include <fmt/format.h>
#include <fmt/ranges.h>
#include <map>
#include <regex>
#include <set>

namespace year {

namespace {

namespace fs = std::filesystem;

/// How many rows an update removes from which tables.
constexpr std::pair<const char*, int> REMOVED[] = {{"item_info", 3},   {"hero_info", 1},  {"store_goods_info", 20},
                                                   {"task_info", 5},   {"stage_info", 2}, {"mall_goods_info", 2},
                                                   {"gacha_order", 1}, {"avatar_info", 2}};
/// Columns whose numbers the second update halves or doubles in every fifth row.
constexpr std::pair<const char*, const char*> CHANGED[] = {
    {"item_info", "stackable"}, {"store_goods_info", "limit"}, {"store_goods_info", "amount"},
    {"task_info", "progress"},  {"stage_info", "energy"},      {"mall_goods_info", "item_amount"}};

/// A table and the key of a row, as `checkData` prints them: "item_info" "102", "hero_upgrade" "3011/2".
using Row = std::pair<std::string, std::string>;

class Update
{
public:
    Update(fs::path folder, uint64_t seed) : folder_(std::move(folder)), random_(seed)
    {
        for (auto& name : Table::names())
            if (auto text = vz::readFile(source() / "text" / name))
                read(name, *text);
    }

    /// Removes random rows, and all rows that refer to them. Rows that can't be missing are put back.
    void removeRows()
    {
        for (auto [table, count] : REMOVED)
            for (auto& rows = rows_[table]; count > 0 && !rows.empty(); count--)
                chosen_.insert({table, random_.oneOf(rows).first});
        // Each round that finds a gap either adds rows to removed_ or takes at least one from
        // chosen_, so the loop comes to an end.
        removed_ = chosen_;
        do
            write();
        while (!isConsistent());
    }

    void changeNumbers()
    {
        for (auto [table, column] : CHANGED) {
            // The character in front keeps longer names apart: "limit" matches in "{limit=5", but
            // not in "{day_limit=5".
            std::regex number(fmt::format("([{{,]{}=)([0-9]+)", column));
            for (auto& [key, text] : rows_[table]) {
                std::smatch words;
                if (random_.between(1, 5) > 1 || !std::regex_search(text, words, number))
                    continue;
                auto amount = std::stoll(words[2]);
                // Halving rounds up, so 5 becomes 3 and 1 stays 1: a positive number never becomes
                // 0.
                text = words.prefix().str() + words[1].str() +
                       std::to_string(random_.between(0, 1) ? amount * 2 : (amount + 1) / 2) + words.suffix().str();
            }
        }
    }

    /// Writes the changed tables in the format that the game loads.
    void encode()
    {
        for (auto& name : changed_) {
            std::string error;
            auto table = Table::fromText(*Table::form(name), textOf(name), error);
            if (!table)
                throw std::runtime_error(name + ": " + error);
            // The name may still be a link to the program's own file, and writing through it could
            // change the original.
            fs::remove(folder_ / (name + ".bin"));
            vz::writeFile(folder_ / (name + ".bin"), table->encoded());
        }
    }

private:
    static fs::path source() { return fs::path(vz::programFolder()) / "data"; }

    void read(const std::string& name, const std::string& text)
    {
        auto& options = Table::form(name)->options();
        auto columns = vz::split(options.ExtensionSize(table::key) ? options.GetExtension(table::key, 0)
                                                                   : options.GetExtension(table::list, 0),
                                 " ");
        for (auto& line : vz::split(text, "\n")) {
            if (!line.starts_with('{'))
                continue;
            std::vector<std::string> key;
            // The key must look as checkData prints it, since isConsistent puts printed keys into
            // removed_: the values 3011 and 2 give "3011/2".
            for (auto& column : columns) {
                auto at = line.find(column + "=") + column.size() + 1;
                key.push_back(line.substr(at, line.find_first_of(",}", at) - at));
            }
            // Cuts off the comma behind the row, because textOf puts its own between the rows that
            // it keeps.
            rows_[name].emplace_back(fmt::format("{}", fmt::join(key, "/")), line.substr(0, line.rfind('}') + 1));
        }
    }

    std::string textOf(const std::string& name)
    {
        std::vector<std::string_view> kept;
        for (auto& [key, text] : rows_[name])
            if (!removed_.contains({name, key}))
                kept.push_back(text);
        return fmt::format("return {{\n{}\n}},{}", fmt::join(kept, ",\n"), kept.size());
    }

    void write()
    {
        // Starts afresh each round, since a table rewritten in the round before may have got all
        // its rows back.
        fs::remove_all(folder_);
        fs::create_directories(folder_ / "text");
        for (auto from : {source(), source() / "text"})
            for (auto& file : fs::directory_iterator(from))
                if (file.path() != source() / "text")
                    fs::create_symlink(file.path(),
                                       folder_ / (from == source() ? "" : "text") / file.path().filename());
        changed_.clear();
        for (auto& [name, key] : removed_)
            changed_.insert(name);
        for (auto [name, column] : CHANGED)
            changed_.insert(name);
        for (auto& name : changed_) {
            fs::remove(folder_ / "text" / name);
            vz::writeFile(folder_ / "text" / name, textOf(name));
        }
    }

    bool isConsistent()
    {
        static const std::regex MISSING("(\\S+) (\\S+): .*names (\\S+) (\\S+), which isn't there");
        std::set<Row> needed;
        bool isWhole = true;
        for (auto& problem : checkData(folder_ / "text", SIZE_MAX)) {
            std::smatch words;
            if (!std::regex_match(problem, words, MISSING))
                throw std::runtime_error("no update can do this: " + problem);
            isWhole = false;
            bool isFixed =
                words[1] == "variables" || Table::form(words[1].str())->options().GetExtension(table::counted);
            // The row that names a missing one is removed too. If it can't be, or is reported
            // although it is in removed_ already, the missing row has to come back instead.
            if (isFixed || !removed_.insert({words[1], words[2]}).second)
                needed.insert({words[3], words[4]});
        }
        // Say item 102 was chosen, a hero was removed because he names it, and a variable names
        // that hero. The hero is needed but wasn't chosen himself, so the first chosen row is put
        // back, whichever it is. Then removed_ shrinks to the chosen rows, and the next rounds
        // find anew what depends on them.
        if (!needed.empty()) {
            auto isNeeded = [&](auto& row) { return needed.contains(row); };
            if (!std::erase_if(chosen_, isNeeded)) // needed only indirectly: put back any of them
                chosen_.erase(chosen_.begin());
            removed_ = chosen_;
        }
        return isWhole;
    }

    fs::path folder_;
    vz::Random random_;
    std::map<std::string, std::vector<std::pair<std::string, std::string>>>
        rows_; // by table; key and text, in the table's order
    std::set<Row> chosen_, removed_;
    std::set<std::string> changed_; // names of tables
};

}

// Both updates start from the program's own tables, so the second doesn't build on the first and
// may bring back rows that the first removed.
std::string writeUpdatedTables(const std::string& folder, bool isSecond, uint64_t seed)
{
    Update update(folder, seed + isSecond);
    if (isSecond)
        update.changeNumbers();
    update.removeRows();
    update.encode();
    return folder;
}

}
