/*
 * Tests how game tables are read, looked up and checked. Most tests write small tables in their
 * text form into a temporary folder, where a helper also stores the encoded form, and then query
 * rows through the same classes as the game. Others give text straight to the reader or the
 * settings parser, or run the checks for broken references over the tables and over source code.
 * The last one starts a whole player to see the warning about a different revision.
 */
#include "app/config/ConfigUtils.h"
#include "app/config/DataCheck.h"
#include "player.h"
#include "table/functions.pb.h"
#include "table/items.pb.h"
#include "table/tables.pb.h"
#include "vz/Files.h"
#include "vz/Json.h"
#include "vz/Log.h"
#include <filesystem>
#include <gmock/gmock.h>

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

/// A folder of tables written for one test.
class DataFolder
{
public:
    // The process id keeps test programs that run at the same time out of each other's folders.
    // The folder is opened while still empty, so the tests depend on tables being loaded when they
    // are first asked for.
    DataFolder() : path(testing::TempDir() + "tables_" + std::to_string(::getpid()))
    {
        std::filesystem::remove_all(path);
        std::filesystem::create_directories(path + "/text");
        configs.open(path);
    }
    ~DataFolder() { std::filesystem::remove_all(path); }

    // Stores the text in any case, for the checks that read it, but the encoded table only if the
    // text can be parsed. A mistake in a test's table therefore shows up as a missing file. The
    // name must be that of a known table, because its form is dereferenced.
    void write(const std::string& name, const std::string& text)
    {
        vz::writeFile(path + "/text/" + name, text);
        std::string error;
        if (auto table = Table::fromText(*Table::form(name), text, error))
            vz::writeFile(path + "/" + name + ".bin", table->encoded());
    }

    std::string path;
    Configs configs;
    // Refers to `configs`, so it has to be declared after it.
    ConfigUtils rows{configs};
};

// Returns an empty string for text that can be read, so one comparison tells success from failure.
std::string readError(std::string_view table, std::string_view text)
{
    std::string error;
    return Table::fromText(*Table::form(table), text, error) ? "" : error;
}

}

TEST(Tables, ReadsTheTextForm)
{
    DataFolder data;
    // The number behind the closing brace announces how many rows there are. A nil in a list keeps
    // its place and reads as 0, and a comma after the last value is allowed.
    data.write("spell_team_upgrade", "return {\n{entry=1000,spell_id=900100,level=0,bind_spell={nil,790000,},"
                                     "attr_value={1.00000000,0.50000000,-2.00000000,}}\n},1");
    data.write("assistant_info", "return {\n{entry=1,[\"function\"]=100,goto=\"a \\\"b\\\" \\\\ c\\nd\"}\n},1");

    const auto* upgrade = data.rows.getSpellTeamUpgradeWithLevel(900100, 0);
    ASSERT_TRUE(upgrade);
    EXPECT_THAT(upgrade->bind_spell(), ElementsAre(0, 790000));
    EXPECT_THAT(upgrade->attr_value(), ElementsAre(1, .5, -2));
    const auto* assistant = data.rows.getTable<table::AssistantInfo>().first();
    ASSERT_TRUE(assistant);
    EXPECT_EQ(assistant->function(), 100);
    // The accessor ends with an underscore because goto is a C++ keyword.
    EXPECT_EQ(assistant->goto_(), "a \"b\" \\ c\nd");
}

TEST(Tables, RefusesDamagedFilesAndSaysWhere)
{
    const std::string good = "return {\n{entry=1,name=5,icon=2},\n{entry=2,name=6,icon=3}\n},2";
    ASSERT_EQ(readError("equip_info", good), "");
    // Cuts the text at every length, so even a file that lacks nothing but the final row count
    // must be refused.
    for (size_t size = 0; size < good.size(); size++)
        EXPECT_NE(readError("equip_info", good.substr(0, size)), "") << size;

    // Changes the first match in a copy of the good text, so each case has a single mistake.
    auto with = [&](std::string_view old, std::string_view fresh) {
        std::string text = good;
        return readError("equip_info", text.replace(text.find(old), old.size(), fresh));
    };
    EXPECT_THAT(with("},2", "},3"), HasSubstr("3 rows are announced, 2 there"));
    EXPECT_THAT(with("icon=3", "icon=\"3\""), HasSubstr("line 3: icon is no whole number"));
    EXPECT_THAT(with("icon=3", "icon=3.50000000"), HasSubstr("line 3: icon is no whole number"));
    EXPECT_THAT(with("entry=2", "entry=1"), HasSubstr("row 2: an earlier row has the same entry"));
    // The fields have to come in the table's own order; swapping two is an error even though both
    // are present and valid.
    EXPECT_THAT(with("name=6,icon=3", "icon=3,name=6"), HasSubstr("line 3"));
}

TEST(Tables, LogsMissingAndDamagedFilesOnce)
{
    std::vector<std::string> log;
    vz::onLog([&](std::string_view, std::string_view line) { log.emplace_back(line); });
    DataFolder data;
    data.write("equip_info", "return {\n{entry=1,name=5,icon=2}\n},1");
    std::string file = data.path + "/equip_info.bin";
    std::string bytes = *vz::readFile(file);
    // Flipping one bit always changes the byte, and the file keeps its length, so only its content
    // can give the damage away.
    bytes.back() ^= 1;
    vz::writeFile(file, bytes);

    EXPECT_FALSE(data.rows.getEquipInfoByEntry(1));
    EXPECT_FALSE(data.rows.getItemInfoByEntry(1));
    // Asks for the missing table a second time, in another way, which must not log it again.
    EXPECT_TRUE(data.rows.getTable<table::ItemInfo>().empty());
    // The callback refers to the local `log`, so it is removed before that goes out of scope.
    vz::onLog({});
    EXPECT_THAT(log, Contains(HasSubstr("equip_info.bin can't be read: damaged")));
    EXPECT_THAT(log, Contains(HasSubstr("item_info.bin can't be read: there is no such file")));
    EXPECT_EQ(log.size(), 2u) << "each is logged once";
}

TEST(Tables, FindsRowsByNumberAndByDecimalText)
{
    DataFolder data;
    data.write("item_info", "return {\n{entry=1,class=100},\n{entry=3,class=100},\n{entry=102,class=2}\n},3");
    const auto* diamond = data.rows.getItemInfoByEntry(3);
    ASSERT_TRUE(diamond);
    // Text and floating-point keys lead to the very same row, not to a copy.
    EXPECT_EQ(data.rows.getItemInfoByEntry("3"), diamond);
    EXPECT_EQ(data.rows.getItemInfoByEntry(3.0), diamond);
    // A key has to be a whole number in full: 3.5 isn't cut down to 3, and "3x" isn't read up to
    // the letter. The answer is null, without an exception.
    for (Key missing : {Key(4), Key(3.5), Key(""), Key("3x"), Key("nil"), Key(-3)})
        EXPECT_FALSE(data.rows.getItemInfoByEntry(missing));
    EXPECT_EQ(data.rows.getItemInfoByClass(100).size(), 2u);
    EXPECT_EQ(data.rows.getItemInfoByClass(100)[1].entry(), 3);
    EXPECT_TRUE(data.rows.getItemInfoByClass(7).empty());
}

TEST(Tables, SortsListsByTheSecondKey)
{
    DataFolder data;
    data.write("hero_upgrade", "return {\n{entry=7,hero_entry=3011,grade=1},\n{entry=8,hero_entry=3021,grade=0},\n"
                               "{entry=9,hero_entry=3011,grade=0}\n},3");
    auto grades = data.rows.getHeroUpgradeByEntry(3011);
    ASSERT_EQ(grades.size(), 2u);
    // Entry 9 comes after entry 7 in the file, but its grade 0 sorts it to the front.
    EXPECT_EQ(grades[0].entry(), 9);
    // The lookup by grade returns the address of the row in the list, so both ways share one
    // object.
    EXPECT_EQ(data.rows.getHeroUpgradeInfo(3011, 1), &grades[1]);
    EXPECT_FALSE(data.rows.getHeroUpgradeInfo(3011, -1));
}

TEST(Tables, FindsHeroesByItemsAndEquipment)
{
    DataFolder data;
    data.write("hero_info", "return {\n{entry=13021,is_active=0,item=3021,equip={130210,130211,}},\n"
                            "{entry=3021,is_active=1,item=3021,equip={30210,30211,}},\n"
                            "{entry=9011,is_active=0,item=0,equip={0,0,}}\n},3");
    data.write("friendship_info", "return {\n{hero_entry=3021,order=2,condition=\"[2,0,40]\"},\n"
                                  "{hero_entry=3021,order=1,condition=\"[3,25010,23000]\"}\n},2");
    // Both 13021 and 3021 name item 3021, and the variant comes first in the file. The row with
    // is_active set has to win over the file's order.
    EXPECT_EQ(data.rows.getHeroInfoByItem("3021")->entry(), 3021) << "not the variant, which players can't own";
    EXPECT_EQ(data.rows.getHeroInfoByEquip(130211)->entry(), 13021);
    EXPECT_FALSE(data.rows.getHeroInfoByEquip(0)) << "0 stands for an empty place";
    EXPECT_EQ(data.rows.getCanActiveHero().size(), 1u);
    EXPECT_EQ(data.rows.getFriendShipInfoByEntry(3021).first()->order(), 1);
    // The first number of a condition is its type, and only the numbers behind it are returned:
    // type 3 of "[3,25010,23000]" gives 25010 and 23000.
    EXPECT_THAT(data.rows.getFriendShipInfoByType(3021, 3), ElementsAre(25010, 23000));
}

TEST(Tables, FillsTextsWithArguments)
{
    DataFolder data;
    data.write("lang_tw", R"(return {
{id=1,text="%{1}送給%{2}：%{1}"},
{id=2,text="[{\"Type\":\"TEXT\",\"Text\":\"%{1}，你好\"}]"},
{id=3,text="100%，%{9} %{x} %d"}
},3)");
    // An argument that looks like a placeholder stays as it is, because inserted text isn't
    // searched again. Numbers lose a needless fraction: 2.5 stays, while 2.0 becomes 2 in the next
    // case.
    EXPECT_EQ(data.rows.getLangText(1, {"%{2}", 2.5}), "%{2}送給2.5：%{2}");
    EXPECT_EQ(data.rows.getLangText("1", {2.0, 7}), "2送給7：2");
    EXPECT_EQ(data.rows.getLangText(1), "%{1}送給%{2}：%{1}");
    // A numbered placeholder without an argument disappears, while %{x} and %d aren't placeholders
    // and remain.
    EXPECT_EQ(data.rows.getLangText(3, {"a"}), "100%， %{x} %d");
    EXPECT_EQ(data.rows.getLangText(4), std::nullopt);
    // A player's name may contain quotes.
    EXPECT_EQ(data.rows.getLangJson(2, {R"("\阿明)"})[0]["Text"], R"("\阿明，你好)");

    data.write("lang_jp", "return {\n{id=1,text=\"はい\"}\n},1");
    data.configs.setLanguage("jp");
    EXPECT_EQ(data.rows.getLangText(1), "はい");
    // A text that the chosen language lacks isn't taken from the previous one.
    EXPECT_EQ(data.rows.getLangText(2), std::nullopt);
}

TEST(Tables, ConvertsSettings)
{
    EXPECT_EQ(Setting("400").number(), 400);
    // The last character is the letter O, so this is no number and the given default is returned.
    EXPECT_EQ(Setting("40O").number(7), 7);
    EXPECT_EQ(Setting().number(15), 15);
    EXPECT_THAT(Setting("[1,3.5,7]").numbers(), ElementsAre(1, 3.5, 7));
    // Lists may be written with braces or brackets and may end with a comma.
    EXPECT_THAT(Setting("{{0,0.05},{1,1},}").pairs(), ElementsAre(ElementsAre(0, .05), ElementsAre(1, 1)));
    EXPECT_THAT(Setting("{{{0,1},},{{0,0}}}").tables(),
                ElementsAre(ElementsAre(ElementsAre(0, 1)), ElementsAre(ElementsAre(0, 0))));
    EXPECT_THAT(Setting(R"([["12:00","14:00"]])").textPairs(), ElementsAre(ElementsAre("12:00", "14:00")));
    EXPECT_THAT(Setting("20:3:50").parts(':'), ElementsAre("20", "3", "50"));
    // A list that breaks off gives an empty result instead of its first part.
    EXPECT_THAT(Setting("[[1,").pairs(), IsEmpty());

    // Each pair is a price and the number of purchases at that price. Purchases count from 1, so
    // the first two cost 10 and the third 20, and the first four together 10 + 10 + 20 + 20 = 60.
    // The list covers 19 purchases; after that the last price goes on, unless the caller asks for
    // Free.
    auto prices = Setting("[[10,2],[20,2],[40,2],[60,2],[80,2],[100,2],[120,2],[150,5]]").pairs();
    EXPECT_EQ(priceOf(prices, 2), 10) << "the last purchase at the first price";
    EXPECT_EQ(priceOf(prices, 3), 20);
    EXPECT_EQ(priceOfMore(prices, 0, 4), 60);
    EXPECT_EQ(priceOf(prices, 1000), 150);
    EXPECT_EQ(priceOf(prices, 1000, BeyondPriceList::Free), 0);

    // Each pair is the last rank of a group and its drop: rank 1 gets 901, ranks 2 and 3 get 902,
    // and rank 4 is behind the last group and gets 0.
    auto ranks = Setting("[[1,901],[3,902]]").pairs();
    EXPECT_EQ(dropOfRank(ranks, 1), 901);
    EXPECT_EQ(dropOfRank(ranks, 2), 902);
    EXPECT_EQ(dropOfRank(ranks, 4), 0);
}

TEST(Tables, ReportsInvalidReferencesInTables)
{
    DataFolder data;
    data.write("item_info", "return {\n{entry=1,name=0}\n},1");
    data.write("drop_base", "return {\n{drop_group_id=5,drop_type=20,item_id=1},\n"
                            "{drop_group_id=6,drop_type=20,item_id=99}\n},2");
    data.write("drop_group", "return {\n{drop_id=1,drop_group_id=5},\n{drop_id=2,drop_group_id=7}\n},2");
    data.write("match_bet_info", "return {\n{entry=1,cost=\"[[20,3,20]]\",win_gain=\"20,1,5\"}\n},1");
    data.write("variables", "return {\n{key=\"FIRST_PAY_AWARD\",value=\"3\",memo=\"\"},\n"
                            "{key=\"TASK_SCORE_AWARD\",value=\"[[1,2]\",memo=\"\"}\n},2");
    auto problems = checkData(data.path + "/text");
    // The folder holds just the few tables written above, so the line about absent ones is
    // expected and removed.
    std::erase_if(problems, [](const std::string& line) { return line.starts_with("tables without a file"); });
    // The match is exact, so the valid references must stay unreported: drop_base 5 to item 1,
    // drop_group 1 to drop_base 5, and item 1 in win_gain.
    EXPECT_THAT(problems,
                testing::UnorderedElementsAre("drop_base 6: item_id names item_info 99, which isn't there",
                                              "drop_group 2: drop_group_id names drop_base 7, which isn't there",
                                              "match_bet_info 1: cost names item_info 3, which isn't there",
                                              "variables FIRST_PAY_AWARD: names drop_group 3, which isn't there",
                                              "variables TASK_SCORE_AWARD: value is no list: [[1,2]"));
}

TEST(Tables, ReportsInvalidReferencesInCode)
{
    DataFolder data;
    data.write("lang_tw", "return {\n{id=5,text=\"a\"}\n},1");
    data.write("variables", "return {\n{key=\"STOP_SWITCH\",value=\"8\",memo=\"\"}\n},1");
    std::filesystem::create_directories(data.path + "/src");
    // Has two calls that must not be reported besides the valid ones: text(id), whose number isn't
    // known from the source, and context(9), whose name merely ends in "text".
    vz::writeFile(data.path + "/src/a.cpp", "text(5); text(id);\nlabel(text(6, {7}));\ncontext(9);\n"
                                            "getVariable(\"STOP_SWITCH\"); getVariable(\"START_SWITCH\");");
    EXPECT_THAT(checkCode(data.path + "/text", data.path + "/src"),
                ElementsAre(data.path + "/src/a.cpp:2: there is no text 6",
                            data.path + "/src/a.cpp:4: there is no setting \"START_SWITCH\""));
}

TEST(Tables, WarnsWhenTheServerHasOtherTables)
{
    Player player({.world = {.revision = "1", .seed = 7}});
    EXPECT_TRUE(player.sees("伺服器的資料（1）"));
    EXPECT_TRUE(player.sees("請更新遊戲"));
    // The warning goes away by itself, without a tap.
    player.waits(12);
    EXPECT_FALSE(player.sees("請更新遊戲"));
}
