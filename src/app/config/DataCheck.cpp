#include "app/config/DataCheck.h"
#include "app/config/Setting.h"
#include "app/config/Table.h"
#include "app/config/rows/TextTable.h"
#include "app/manager/constants/activities.h"
#include "app/manager/constants/prizes.h"
#include "table/options.pb.h"
#include "table/tables.pb.h"
#include "vz/Text.h"
#include <charconv>
#include <cmath>
#include <filesystem>
#include <fmt/format.h>
#include <map>
#include <set>
#include <unordered_set>

using google::protobuf::FieldDescriptor;
using google::protobuf::Message;

namespace {

/// The table for a prize's category, or for the place where a monster is met.
const std::map<int64_t, std::string_view> KINDS{
    {TYPE_ITEM, "item_info"},
    {TYPE_HERO, "hero_info"},
    {TYPE_ARTIFACT, "artifact_info"},
    {TYPE_ELEMENT_JEWEL, "element_jewel"},
    {TYPE_SPRITE, "element_sprite"},
    {TYPE_DRAGON_CRYSTAL, "dragon_crystal_info"},
    {LINE_NUM, "stage_info"},
    {PARADISE_NUM, "pagoda_floor_info"},
    {GVE_NUM, "gve_info"},
};

/// The tables to which the numbers in a setting refer, in the words of the tables' definitions.
const std::map<std::string_view, std::string_view> SETTINGS{
    {"ABILITY_RANK_AWARD", "rank drop_group"},
    {"ABILITY_VALUE_AWARD", "power drop_group"},
    {"ACTIVITY_TIMED_HERO_PRAISE", "drop_group"},
    {"ARENA_DAILY_AWARDS", "rank drop_group"},
    {"ARENA_RANK_AWARD_SHOW", "item_info"},
    {"ARENA_SCORE_AWARDS", "drop_group"},
    {"ARENA_WORSHIP_AWARD", "drop_group"},
    {"ASTROLOGY_COST", "item_info amount"},
    {"ASTROLOGY_DROP", "drop_group"},
    {"ASTROLOGY_SHOW", "item_info"},
    {"BOUNTY_SCORE_PRIZE", "points drop_group"},
    {"BOUNTY_SS_NUMBER_PRIZE", "points drop_group"},
    {"BUY_GOLD_PROGRESS_BOX", "times drop_group"},
    {"CARNIVAL_FUNCTIONID", "edition function"},
    {"CARNIVAL_TASK_PRIZE", "progress drop_group"},
    {"CHAMPIONSHIP_FIGHT_REWARD", "fights drop_group"},
    {"CHAMPIONSHIP_GRADE_REWARD", "grade drop_group"},
    {"CHAMPIONSHIP_GROUP_RANK_REWARD", "rank drop_group"},
    {"CHAMPIONSHIP_RANK_REWARD", "rank drop_group"},
    {"DAILY_SHOW", "category prize"},
    {"EXPLORE_BOSS_PRIZE", "explore_event_info drop_group"},
    {"EXPLORE_DAMAGE_RANK_PRIZE", "rank drop_group"},
    {"EXPLORE_PLAYER_RANK_PRIZE", "rank drop_group"},
    {"FIGHTATTR_CLASS", "attribute"},
    {"FIRST_PAY_AWARD", "drop_group"},
    {"GVE_BUY_BUFF_AWARD", "drop_group"},
    {"HERO_TRANSFER_ID", "hero_info"},
    {"LOTTERY_HERO_NUMBER", "hero_info"},
    {"LUCKEY_TURNTABLE_GIVEBACK_ITEM", "category prize amount"},
    {"MATCH_GROUP_RANK_PRIZE", "rank drop_group"},
    {"MATCH_PLAYOFF_RANK_PRIZE", "rank drop_group"},
    {"MONTHLY_VIP_INFO", "price diamonds unused days lang_tw"},
    {"OLD_PLAYER_BACK_BIND_REWARDS", "level drop_group"},
    {"PAGODA_BOX_NUM_PRIZE", "boxes drop_group"},
    {"PLAYER_INIT_ELITE_STAGE_ENTRY", "stage_info"},
    {"PLAYER_TEAM_SPELL", "spell_info level"},
    {"QGSK_DAILY_AWARD_DROP_ID", "drop_group"},
    {"REALTIME_RANK_AWARD", "rank drop_group"},
    {"RUIN_EXPLORERS_VIP_ADD_ITEMID", "item_info"},
    {"TASK_SCORE_AWARD", "score drop_group"},
    {"TOP_FIGHT_BUBBLE_AWARD", "times item_info"},
};

std::vector<std::string> wordsOf(std::string_view text)
{
    return vz::split(text, " ");
}

/// The table in "hero_upgrade.hero_entry", or in "hero_info", which is a table alone.
std::string tableOf(const std::string& where)
{
    return where.substr(0, where.find('.'));
}

std::vector<int64_t> numbersIn(std::string_view text)
{
    std::vector<int64_t> numbers;
    const char* end = text.data() + text.size();
    for (const char* at = text.data(); at < end;) {
        double number = 0; // so that 1.5 isn't taken for two numbers
        auto read = std::from_chars(at, end, number);
        if (read.ec == std::errc())
            numbers.push_back(static_cast<int64_t>(number));
        at = std::max(at + 1, read.ptr);
    }
    return numbers;
}

class DataCheck
{
public:
    std::vector<std::string> problems;

    explicit DataCheck(std::string folder, size_t shownPerColumn = 0)
        : folder_(std::move(folder)), shownPerColumn_(shownPerColumn)
    {
        std::string missing;
        for (const std::string& name : Table::names())
            if (!load(name))
                missing += " " + name;
        if (!missing.empty())
            problems.push_back("tables without a file:" + missing);
    }

    void run()
    {
        for (auto& [name, table] : tables_)
            checkTable(name, *table);
        checkSettings();
        checkStages();
        checkMonsterGroups();
        checkGuildBossBoxes();
    }

    bool hasText(int64_t id) { return values("lang_tw").count(id) > 0; }
    bool hasSetting(std::string_view key) { return tables_.count("variables") && tables_["variables"]->findText(key); }

private:
    /// False when there is no such file.
    bool load(const std::string& name)
    {
        auto text = rows::readFile(folder_ + "/" + name);
        if (!text)
            return false;
        std::string error;
        if (auto table = Table::fromText(*Table::form(name), *text, error))
            tables_[name] = std::move(table);
        else
            problems.push_back(name + ": " + error);
        return true;
    }

    /// All values of a column: "hero_info" stands for the table's first key, "hero_upgrade.hero_entry" for another
    /// column.
    const std::unordered_set<int64_t>& values(const std::string& where)
    {
        auto [known, isNew] = values_.try_emplace(where);
        auto& found = known->second;
        auto name = tableOf(where);
        if (!isNew || !tables_.count(name)) // already read, or there is no such table to read
            return found;
        const auto& form = *Table::form(name);
        std::string column = where.size() > name.size() ? where.substr(name.size() + 1) : firstKey(form);
        const FieldDescriptor* field = form.FindFieldByName(column);
        for (const Message& row : tables_[name]->rows<Message>())
            found.insert(row.GetReflection()->GetInt64(row, field));
        return found;
    }

    /// The column by which other tables name a table's rows.
    static std::string firstKey(const Table::Form& form)
    {
        const auto& options = form.options();
        if (options.ExtensionSize(table::key))
            return wordsOf(options.GetExtension(table::key, 0))[0];
        // Tables of drops have no key, as several rows share a number. Other tables name all of these rows by it.
        return wordsOf(options.GetExtension(table::list, 0))[0];
    }

    /// A word of a pattern says what a number names. Returns the table, or the column of a table, that must have the
    /// number. Empty for a word such as "amount", whose number names nothing.
    static std::string placeFor(const std::string& word, int64_t prizeCategory)
    {
        if (word == "attribute")
            return "attribute_info";
        if (word == "prize") {
            auto kind = KINDS.find(prizeCategory);
            return kind == KINDS.end() ? "" : std::string(kind->second);
        }
        return Table::form(tableOf(word)) ? word : "";
    }

    /// Looks for the row that a number refers to; `word` says in which table. Returns an empty text if the row is
    /// there, otherwise table and number, such as "hero_info 3011". `prizeCategory` only counts for the word "prize".
    std::string lackingRow(const std::string& word, int64_t number, int64_t prizeCategory)
    {
        const std::string place = placeFor(word, prizeCategory);
        if (word == "attribute")
            number /= 1000; // it is the attribute's id times 1000, plus the kind of bonus
        bool refersToRow = !place.empty() && number != 0;
        bool hasTable = tables_.count(tableOf(place)) > 0; // a table without a file was reported already
        if (!refersToRow || !hasTable || values(place).count(number))
            return "";
        return fmt::format("{} {}", place, number);
    }

    void checkTable(const std::string& name, const Table& table)
    {
        const auto& form = *Table::form(name);
        if (form.options().GetExtension(table::counted))
            checkCounted(name, table);
        bool hasTextsForPlayers = name.starts_with("lang_"); // some are JSON, which begins like a list but isn't one
        for (int i = 0; i < form.field_count(); i++) {
            const FieldDescriptor& field = *form.field(i);
            if (field.cpp_type() == FieldDescriptor::CPPTYPE_STRING && !hasTextsForPlayers)
                checkLists(name, table, field);
            for (const auto& pattern : field.options().GetRepeatedExtension(table::names))
                checkReferences(name, table, field, wordsOf(pattern));
        }
    }

    /// A text that begins like a list must be a valid list.
    void checkLists(const std::string& name, const Table& table, const FieldDescriptor& field)
    {
        for (const Message& row : table.rows<Message>()) {
            const auto& read = *row.GetReflection();
            int places = field.is_repeated() ? read.FieldSize(row, &field) : 1;
            for (int i = 0; i < places; i++) {
                auto text = field.is_repeated() ? read.GetRepeatedString(row, &field, i) : read.GetString(row, &field);
                size_t start = text.find_first_not_of(' ');
                bool beginsLikeList = start != text.npos && (text[start] == '[' || text[start] == '{');
                if (beginsLikeList && !Setting(text).isList())
                    problems.push_back(fmt::format("{} {}: {} is no list: {}", name, keyOf(row), field.name(), text));
            }
        }
    }

    /// The first key must count the rows from 1.
    void checkCounted(const std::string& name, const Table& table)
    {
        const FieldDescriptor* key = Table::form(name)->FindFieldByName(firstKey(*Table::form(name)));
        int64_t place = 0;
        for (const Message& row : table.rows<Message>())
            if (row.GetReflection()->GetInt64(row, key) != ++place)
                return problems.push_back(
                    fmt::format("{}: row {} must have the {} {}", name, place, key->name(), place));
    }

    /// The rows that a column refers to must exist. `words` says what its numbers name; see `placeFor`.
    void checkReferences(const std::string& name, const Table& table, const FieldDescriptor& field,
                         const std::vector<std::string>& words)
    {
        size_t found = 0;
        for (const Message& row : table.rows<Message>()) {
            std::set<std::string> lacks; // each problem once a row
            for (auto& what : missingIn(row, field, words))
                lacks.insert(what);
            for (auto& what : lacks)
                if (found++ < shownPerColumn_)
                    problems.push_back(
                        fmt::format("{} {}: {} names {}, which isn't there", name, keyOf(row), field.name(), what));
        }
        if (found > shownPerColumn_)
            problems.push_back(fmt::format("{}: {} more in {}", name, found - shownPerColumn_, field.name()));
    }

    /// How a message names a row: by the values of its key, such as "3011/2" for a key of two columns.
    static std::string keyOf(const Message& row)
    {
        const auto& form = *row.GetDescriptor();
        const auto& read = *row.GetReflection();
        std::string columns =
            form.options().ExtensionSize(table::key) ? form.options().GetExtension(table::key, 0) : firstKey(form);
        std::string text;
        for (auto& column : wordsOf(columns)) {
            const auto* field = form.FindFieldByName(column);
            if (field->is_repeated())
                continue; // a list in a key isn't needed to find the row: the column before it is enough
            bool isText = field->cpp_type() == FieldDescriptor::CPPTYPE_STRING;
            text += (text.empty() ? "" : "/") +
                    (isText ? read.GetString(row, field) : std::to_string(read.GetInt64(row, field)));
        }
        return text;
    }

    /// The numbers in each value of a field, which has one value unless it is a list.
    static std::vector<std::vector<int64_t>> numbersOf(const Message& row, const FieldDescriptor& field)
    {
        const auto& read = *row.GetReflection();
        bool isText = field.cpp_type() == FieldDescriptor::CPPTYPE_STRING;
        if (!field.is_repeated())
            return {isText ? numbersIn(read.GetString(row, &field)) : std::vector{read.GetInt64(row, &field)}};
        std::vector<std::vector<int64_t>> values;
        for (int i = 0; i < read.FieldSize(row, &field); i++)
            values.push_back(isText ? numbersIn(read.GetRepeatedString(row, &field, i))
                                    : std::vector{read.GetRepeatedInt64(row, &field, i)});
        return values;
    }

    /// What a field refers to that isn't there. `words` says what each of its numbers names, in turn; see
    /// `placeFor`. With "prize of drop_type" the number names a prize, and the column `drop_type` has its category.
    std::vector<std::string> missingIn(const Message& row, const FieldDescriptor& field,
                                       const std::vector<std::string>& words)
    {
        bool isCategoryElsewhere = words.size() == 3 && words[1] == "of";
        if (isCategoryElsewhere) {
            const auto& read = *row.GetReflection();
            auto category = read.GetInt64(row, row.GetDescriptor()->FindFieldByName(words[2]));
            auto what = lackingRow(words[0], read.GetInt64(row, &field), category);
            return what.empty() ? std::vector<std::string>() : std::vector{what};
        }
        std::vector<std::string> found;
        for (const auto& numbers : numbersOf(row, field))
            for (auto& what : missingAmong(numbers, words))
                found.push_back(std::move(what));
        return found;
    }

    std::vector<std::string> missingAmong(const std::vector<int64_t>& numbers, const std::vector<std::string>& words)
    {
        std::vector<std::string> found;
        for (size_t i = 0; i < numbers.size(); i++) {
            int64_t before = i > 0 ? numbers[i - 1] : 0; // the category, if this number names a prize
            auto what = lackingRow(words[i % words.size()], numbers[i], before);
            if (!what.empty())
                found.push_back(std::move(what));
        }
        return found;
    }

    void checkSettings()
    {
        for (const auto& row : rowsOf<table::Variables>("variables")) {
            auto pattern = SETTINGS.find(row.key());
            if (pattern == SETTINGS.end())
                continue;
            for (auto& what : missingAmong(numbersIn(row.value()), wordsOf(pattern->second)))
                problems.push_back(fmt::format("variables {}: names {}, which isn't there", row.key(), what));
        }
    }

    /// Bosses are groups of monsters, which must exist. The tables' definitions can't say so, since in other rows the
    /// same column means something else.
    void checkMonsterGroups()
    {
        constexpr int BOSS_FLOOR = 3, BOSS_EVENT = 1;
        for (const auto& floor : rowsOf<table::PagodaFloorInfo>("pagoda_floor_info"))
            if (floor.catalog() == BOSS_FLOOR)
                tell("pagoda_floor_info", floor.entry(), "arg",
                     missingAmong(numbersIn(floor.arg()), {"npc_group_info"}));
        for (const auto& event : rowsOf<table::ExploreEventInfo>("explore_event_info"))
            if (event.class_() == BOSS_EVENT && event.arg_size() > 1) // the first argument is the boss's kind
                tell("explore_event_info", event.entry(), "arg", missingAmong({event.arg(1)}, {"npc_group_info"}));
    }

    /// Each box of the guild boss takes its prizes from a pool in gve_pool_info. The screen that tells what a box may
    /// contain shows the drop_group with the pool's number instead, so there must be one.
    void checkGuildBossBoxes()
    {
        for (const auto& stage : rowsOf<table::GveInfo>("gve_info"))
            tell("gve_info", stage.stage(), "progress_award",
                 missingAmong(numbersIn(stage.progress_award()), {"percent", "drop_group"}));
    }

    /// Reports what a row names that isn't there.
    void tell(std::string_view table, int64_t key, std::string_view column, const std::vector<std::string>& missing)
    {
        for (const auto& what : missing)
            problems.push_back(fmt::format("{} {}: {} names {}, which isn't there", table, key, column, what));
    }

    template<class Row>
    Rows<Row> rowsOf(const std::string& name)
    {
        auto table = tables_.find(name);
        return table == tables_.end() ? Rows<Row>() : table->second->rows<Row>();
    }

    /// A fight's stage is looked up in stage_info first, then in daily_stage_info, so their entries must differ.
    void checkStages()
    {
        for (int64_t entry : values("daily_stage_info"))
            if (values("stage_info").count(entry))
                problems.push_back(fmt::format("daily_stage_info {}: stage_info has the same entry", entry));
    }

    std::string folder_;
    size_t shownPerColumn_;
    std::map<std::string, std::unique_ptr<Table>> tables_;
    std::map<std::string, std::unordered_set<int64_t>> values_;
};

}

std::vector<std::string> checkData(const std::string& folder, size_t shownPerColumn)
{
    DataCheck check(folder, shownPerColumn);
    check.run();
    return check.problems;
}

namespace {

/// The places where the code calls one of these functions: the position, and the text of the first argument.
std::vector<std::pair<size_t, std::string_view>> callsOf(std::initializer_list<std::string_view> functions,
                                                         std::string_view code)
{
    std::vector<std::pair<size_t, std::string_view>> calls;
    for (std::string_view function : functions)
        for (size_t at = code.find(function); at != code.npos; at = code.find(function, at + 1)) {
            size_t argument = at + function.size() + 1;
            bool isWhole = at == 0 || !(std::isalnum(static_cast<unsigned char>(code[at - 1])) || code[at - 1] == '_');
            if (isWhole && argument < code.size() && code[argument - 1] == '(')
                calls.emplace_back(at, code.substr(argument, code.find_first_of(",)", argument) - argument));
        }
    return calls;
}

}

std::vector<std::string> checkCode(const std::string& folder, const std::string& sources)
{
    DataCheck data(folder);
    std::vector<std::string> problems;
    for (const auto& file : std::filesystem::recursive_directory_iterator(sources)) {
        if (file.path().extension() != ".cpp" && file.path().extension() != ".h")
            continue;
        const std::string code = rows::readFile(file.path()).value_or("");
        auto tell = [&](size_t at, std::string_view kind, std::string_view name) {
            auto line = 1 + std::count(code.begin(), code.begin() + static_cast<long>(at), '\n');
            problems.push_back(fmt::format("{}:{}: there is no {} {}", file.path().string(), line, kind, name));
        };
        for (auto [at, id] : callsOf({"text", "toast", "getLangText", "getLangJson"}, code)) {
            auto number = Key(id).number(); // empty when the code has a constant's name there
            if (number && !data.hasText(*number))
                tell(at, "text", id);
        }
        for (auto [at, key] : callsOf({"getVariable", "getVariableSafe"}, code)) {
            bool isLiteral = key.size() > 2 && key.front() == '"' && key.back() == '"';
            if (isLiteral && !data.hasSetting(key.substr(1, key.size() - 2)))
                tell(at, "setting", key);
        }
    }
    return problems;
}
