/*
 * Writes a generated set of tables to a temporary folder, then times one load of them all and
 * repeated lookups of a single item. The first call of folder() creates the files and later calls
 * return the same path, so both benchmarks share them until main removes the folder at the end.
 * Cell values depend on nothing but the row number and the column, so each run measures the same
 * data. FULL_SET gives the size of each table and also the tables to be loaded.
 */
#include "app/config/ConfigUtils.h"
#include "table/options.pb.h"
#include "table/tables.pb.h"
#include "vz/Files.h"
#include <benchmark/benchmark.h>
#include <filesystem>
#include <fstream>
#include <unistd.h>

// Measures how long a full set of tables takes to load, and a row to be found.

namespace {

using google::protobuf::FieldDescriptor;
using google::protobuf::Message;

/// Each table and how many rows it has in a full set.
const std::map<std::string, int> FULL_SET{
    {"lang_cn", 29141},
    {"lang_tw", 29141},
    {"lang_jp", 16448},
    {"lang_en", 1},
    {"mail_info", 69},
    {"notice_info", 40},
    {"variables", 419},
    {"function", 154},
    {"access_config", 50},
    {"assistant_info", 10},
    {"new_player_guide_info", 205},
    {"old_new_player_guide_info", 205},
    {"player_levelup", 100},
    {"vip_info", 54},
    {"avatar_info", 39},
    {"frame_info", 9},
    {"title_info", 39},
    {"channel_info", 38},
    {"topic_comment_info", 25},
    {"task_info", 563},
    {"activity_task_info", 42},
    {"carnival_info", 246},
    {"new_carnival_info", 141},
    {"item_info", 899},
    {"item_compose", 111},
    {"item_attr_info", 150},
    {"drop_group", 23485},
    {"drop_base", 17693},
    {"drop_select", 397},
    {"hero_info", 111},
    {"hero_model_info", 56},
    {"model_height", 86},
    {"image_setting", 52},
    {"recommend_hero_info", 18},
    {"friendship_info", 170},
    {"attribute_info", 31},
    {"hero_levelup", 100},
    {"hero_upgrade", 2106},
    {"hero_quality_info", 72},
    {"hero_star_info", 43},
    {"hero_advance_info", 17},
    {"weapon_awaken_info", 840},
    {"spell_info", 1981},
    {"spell_initiative_effect", 2412},
    {"spell_passive_effect", 41},
    {"spell_team_upgrade", 105},
    {"hero_spell_info", 117},
    {"expression", 26},
    {"battle_buff", 8},
    {"battle_build", 17},
    {"npc_info", 24355},
    {"npc_group_info", 4096},
    {"npc_spell_level", 151},
    {"robot_level_ability", 100},
    {"robot_vacation_info", 5},
    {"equip_info", 228},
    {"equip_levelup_cost", 960},
    {"equip_upquality_info", 68},
    {"equip_awaken_info", 45},
    {"equip_refine_normal_info", 200},
    {"equip_refine_special_info", 360},
    {"artifact_info", 21},
    {"artifact_levelup", 100},
    {"artifact_refine", 378},
    {"talent_tree_info", 3},
    {"talent_info", 16},
    {"talent_upgrade_cost", 12},
    {"talent_attr_max", 404},
    {"talent_attr_rand", 69},
    {"talent_skill", 200},
    {"dragon_soul", 64},
    {"dragon_soul_upgrade", 64},
    {"dragon_crystal_info", 26},
    {"dragon_crystal_level_up", 2600},
    {"dragon_crystal_star_up", 260},
    {"element_sprite", 315},
    {"element_sprite_level", 2100},
    {"element_sprite_extra_attr", 112},
    {"element_jewel", 1970},
    {"element_book", 10},
    {"fetter_info", 76},
    {"fetter_upgrade_info", 988},
    {"pokedex_hero", 34},
    {"pokedex_total", 8},
    {"pokedex_npc", 33},
    {"chapter_info", 122},
    {"stage_info", 1073},
    {"stage_info_scene", 10},
    {"daily_chapter_info", 8},
    {"daily_stage_info", 88},
    {"teamstage_info", 24},
    {"story_stage_info", 14},
    {"story_info", 10},
    {"dungeon_progress", 30},
    {"dungeon_fight", 690},
    {"dungeon_buff", 6},
    {"trials_info", 24},
    {"tower_progress", 1000},
    {"tower_buff", 3000},
    {"pagoda_chapter_info", 14},
    {"pagoda_floor_info", 382},
    {"pagoda_buff_info", 18},
    {"pagoda_box_info", 27},
    {"explore_event_info", 13},
    {"explore_level_hp_info", 5000},
    {"explore_drop_info", 400},
    {"bounty_info", 4},
    {"ruin_explorers_name", 5},
    {"store_info", 17},
    {"store_goods_info", 1999},
    {"mall_goods_info", 13},
    {"recharge_info", 25},
    {"gift_packs", 2},
    {"gift_packs_activity_recharge", 39},
    {"arena_rank_award", 29},
    {"arena_rank_level", 14},
    {"championship_score_level", 9},
    {"realtime_info", 17},
    {"realtime_win_award", 5},
    {"master_info", 70},
    {"mine_info", 7},
    {"mineral_info", 63},
    {"mining_ladder", 5},
    {"transport_goods_info", 4},
    {"transport_goods_level_num", 10},
    {"relic_task_info", 2005},
    {"generalteam_info", 1},
    {"gacha_info", 4},
    {"gacha_group", 69},
    {"gacha_order", 81},
    {"timed_hero_info", 18},
    {"global_timed_hero_info", 2},
    {"mystery_info", 32},
    {"dipper_level_info", 10},
    {"dipper_chest_info", 20},
    {"dipper_prize_pool_info", 20},
    {"dipper_accelerate_info", 32},
    {"dipper_task_info", 93},
    {"dipper_dialogue_info", 2},
    {"guild_job_info", 4},
    {"guild_level_info", 40},
    {"guild_badge_info", 6},
    {"guild_donate_info", 3},
    {"guild_exchange_info", 2},
    {"guild_log", 6},
    {"guild_main_bg", 4},
    {"guild_npc_info", 8},
    {"guild_red_packets_info", 5},
    {"guild_tech_info", 7},
    {"guild_tech_levelup", 560},
    {"checkin_info", 1189},
    {"checkin_total", 82},
    {"recharge_checkin_info", 365},
    {"login_accumulate", 7},
    {"honor_signin_info", 2},
    {"honor_signin_drop", 6},
    {"resource_getback_info", 15},
    {"shake_diamond_info", 9},
    {"old_player_back_return_percent", 15},
    {"match_bet_info", 5},
    {"gve_info", 38},
    {"gve_pool_info", 8000},
};

/// A number for this column of the row. Columns of keys get values that are unique together.
int64_t numberFor(const FieldDescriptor& field, int64_t row)
{
    // Splits the row number between the two columns of a combined key, so that the pair is unique:
    // row 250 gives 3 in the first column and 50 in the last.
    constexpr int64_t LEVELS = 100;
    const auto& options = field.containing_type()->options();
    // The options name the key columns in one string, separated by spaces. The first key that
    // contains the column decides its value.
    for (const std::string& key : options.GetRepeatedExtension(table::key)) {
        // A key of one column counts from 1, which is also where findAnItem starts.
        if (key == field.name())
            return row + 1;
        // The added space makes the whole name match. Without it, a column whose name is just the
        // beginning of the key's first column would be taken for it.
        if (key.starts_with(field.name() + " "))
            return 1 + row / LEVELS;
        if (key.ends_with(" " + field.name()))
            return row % LEVELS;
    }
    // Five rows in a row share each value, so they form one list: rows 0 to 4 get 1, rows 5 to 9
    // get 2.
    for (const std::string& list : options.GetRepeatedExtension(table::list))
        if (list == field.name())
            return 1 + row / 5;
    // Other columns are 0 in every seventh row and otherwise spread below a million: row 7 gives
    // 0, row 8 gives 248.
    return row % 7 == 0 ? 0 : row * 31 % 1'000'000;
}

// Fills all columns through reflection, because the type of the row is known only at run time.
// What is neither a string nor a double is written as int64. Protobuf stops the program if the
// type doesn't fit, so a column of another type needs its own branch here.
void fill(Message& row, int64_t number)
{
    const auto& write = *row.GetReflection();
    const auto& form = *row.GetDescriptor();
    // Language tables get a sentence whose characters take three bytes each in UTF-8, the others a
    // short list in brackets.
    const std::string text = form.name().starts_with("Lang") ? "恭喜獲得了新的夥伴，快去看看吧！" : "[[20,200131,25]]";
    for (int i = 0; i < form.field_count(); i++) {
        const auto* field = form.field(i);
        // The number of elements for a repeated column. It has no effect on a single one, since
        // the loop below doesn't run for it.
        int places = field->name().starts_with("attr_base") || field->name() == "arg" ? 15 : 4;
        auto kind = field->cpp_type();
        for (int place = 0; field->is_repeated() && place < places; place++) {
            if (kind == FieldDescriptor::CPPTYPE_STRING)
                write.AddString(&row, field, text);
            else if (kind == FieldDescriptor::CPPTYPE_DOUBLE)
                write.AddDouble(&row, field, static_cast<double>(number) * .25);
            else
                write.AddInt64(&row, field, numberFor(*field, number) + place);
        }
        // Reflection has separate calls for repeated and single columns, and the setters below
        // would fail on a repeated one.
        if (field->is_repeated())
            continue;
        // A text column named "key" must differ from row to row, so it gets the row number instead
        // of the common text.
        if (kind == FieldDescriptor::CPPTYPE_STRING)
            write.SetString(&row, field, field->name() == "key" ? std::to_string(number) : text);
        else if (kind == FieldDescriptor::CPPTYPE_DOUBLE)
            write.SetDouble(&row, field, static_cast<double>(number) * .25);
        else
            write.SetInt64(&row, field, numberFor(*field, number));
    }
}

// Returns the folder with the encoded tables. The static path is initialized once, so only the
// first call has to generate and write them.
std::string folder()
{
    static const std::string path = [] {
        // The process number keeps two benchmarks that run at the same time out of each other's
        // folder.
        auto folder = std::filesystem::temp_directory_path() / ("tables_" + std::to_string(::getpid()));
        std::filesystem::create_directories(folder);
        for (const auto& [name, count] : FULL_SET) {
            const auto& form = *Table::form(name);
            // Owns the rows of one table and frees them together at the end of this round. The
            // list below holds just pointers into it, so the rows must be encoded before then.
            google::protobuf::Arena arena;
            std::vector<const Message*> rows;
            for (int i = 0; i < count; i++) {
                // The prototype is the empty message of the type that the descriptor describes.
                // New() makes another of that type, which belongs to the arena.
                auto* row = google::protobuf::MessageFactory::generated_factory()->GetPrototype(&form)->New(&arena);
                fill(*row, i);
                rows.push_back(row);
            }
            vz::writeFile(folder / (name + ".bin"), Table::encode(form, rows));
        }
        return folder.string();
    }();
    return path;
}

double memoryInUse() // in MB
{
    // The second number in statm counts the resident pages; the first is read only to get past it.
    // With pages of 4096 bytes, 1000 pages are 4.096 MB. Where the file can't be read, both stay 0
    // and so does the result.
    size_t total = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> total >> resident;
    return static_cast<double>(resident * static_cast<size_t>(::sysconf(_SC_PAGESIZE))) / 1e6;
}

/// The first load, as at the start of the game.
void loadEverything(benchmark::State& state)
{
    // Generates the files before the clock starts and before memory is measured. Otherwise the
    // first call inside the loop would count as loading time.
    folder();
    double before = memoryInUse();
    for (auto _ : state) {
        auto* configs = new Configs; // never freed, because a start doesn't free it either
        configs->open(folder());
        // Tables that couldn't be loaded are skipped, so a counter below the sum of FULL_SET shows
        // that some are missing.
        size_t rows = 0;
        for (const auto& [name, count] : FULL_SET)
            if (const Table* table = configs->table(*Table::form(name)))
                rows += table->rows<Message>().size();
        state.counters["rows"] = static_cast<double>(rows);
    }
    // The growth still contains the loaded tables, because they are never freed.
    state.counters["MB"] = memoryInUse() - before;
}
// A single iteration keeps this a first load, and the memory that of one set. Each further one
// would keep another set in memory.
BENCHMARK(loadEverything)->Iterations(1)->Unit(benchmark::kMillisecond);

// Measures a lookup by key through ConfigUtils. Opening the tables stays outside the loop and
// isn't timed.
void findAnItem(benchmark::State& state)
{
    Configs configs;
    configs.open(folder());
    ConfigUtils rows(configs);
    // The lookups go round within this count, so it must not be 0. For a missing name, at()
    // throws.
    const int64_t items = FULL_SET.at("item_info");
    int64_t entry = 0;
    // Entries run from 1 to 899 and then start at 1 again, so that the lookups don't repeat one
    // row. DoNotOptimize keeps the compiler from dropping a call whose result isn't used.
    for (auto _ : state)
        benchmark::DoNotOptimize(rows.getItemInfoByEntry(1 + entry++ % items));
}
BENCHMARK(findAnItem);

}

int main(int count, char** words)
{
    // Takes the benchmark library's own options out of the arguments, so it must come before the
    // run.
    benchmark::Initialize(&count, words);
    benchmark::RunSpecifiedBenchmarks();
    // Must come after the run, since both benchmarks read from this folder.
    std::filesystem::remove_all(folder());
}
