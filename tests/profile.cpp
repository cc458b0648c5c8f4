/*
 * Checks the player's profile through its panels: renaming and its price, the names that are
 * allowed, the highest level, the phone number and the meal notifications. The tests tap and type
 * like a player and then compare what the game shows, stores or logs with what should have
 * happened. For renaming and the phone number, the diamonds are the measure: the amounts are
 * chosen so that a charge or a reward must show. The rule for names is held against the characters
 * that the fonts contain.
 */
#include "app/manager/screens/profile.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/models/RoleModel.h"
#include "player.h"
#include "server/names.h"
#include "vz/Label.h"
#include "vz/Storage.h"
#include <filesystem>
#include <ft2build.h>
#include <gtest/gtest.h>
#include FT_FREETYPE_H

TEST(Profile, ChargesFromTheSecondRenamingOn)
{
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 150}}});
    auto rename = [&](const char* name) {
        player.taps("改名").waits(.5).tapsPicture("ui/input").types(name);
        player.tapsPicture("btn_yellow");
    };
    player.opensPanel(PLAYER_INFO_SET_PANEL);
    rename("燈下黑");
    player.waits(2);
    EXPECT_EQ(app.roleModel->getNickName(), "燈下黑");
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 150);
    // The first renaming was free; this one takes 100 of the 150 diamonds.
    rename("燈上白");
    player.waits(2);
    EXPECT_EQ(app.roleModel->getNickName(), "燈上白");
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 50);

    // With 1050 diamonds, only the length can be the reason for the refusal.
    player.changes([](server::Player& role) { role.add(ITEM_DIAMOND_ENTRY, 1000); });
    int64_t diamonds = player.owns(ITEM_DIAMOND_ENTRY);
    rename("名字長到別人的排行榜都放不下");
    EXPECT_TRUE(player.sees("這個名字太長了")) << player.reads();
    EXPECT_EQ(app.roleModel->getNickName(), "燈上白");
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), diamonds);
}

TEST(Profile, SaysThatTheHighestLevelIsReached)
{
    Player player({.level = 100});
    player.opensPanel(PLAYER_INFO_SET_PANEL);
    EXPECT_TRUE(player.sees("max")) << player.reads();
}

/// The second name has a price, while the dialog still says that renaming is free.
TEST(Profile, RenamesOnceOnASlowConnection)
{
    // Enough for the price of 100, so that a second renaming would show in the amount.
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 150}}});
    // Answers take 3 seconds, so the second name is entered before the game knows that the first
    // was accepted.
    player.opensPanel(PLAYER_INFO_SET_PANEL).taps("改名").waits(.5).server->delay(3);
    for (auto name : {"燈下黑", "燈上白"})
        player.tapsPicture("ui/input").types(name).tapsPicture("btn_yellow").waits(.5);
    player.waits(5);
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 150);
}

/// All allowed characters are in both fonts, and no wider than the rule assumes.
TEST(Profile, AllowsOnlyNamesThatCanBeDisplayed)
{
    constexpr int TRADITIONAL_CHINESE = 3; // the face within the font's file
    FT_Library library;
    ASSERT_EQ(FT_Init_FreeType(&library), 0);
    for (std::string name : {"Sans", "Serif"}) {
        FT_Face font;
        auto file = "/usr/share/fonts/opentype/noto/Noto" + name + "CJK-Bold.ttc";
        ASSERT_EQ(FT_New_Face(library, file.c_str(), TRADITIONAL_CHINESE, &font), 0);
        for (char32_t letter = ' '; letter < 0xffff; letter++) {
            // A lone half is no character and has no valid UTF-8, so it is never converted.
            bool isHalf = 0xd800 <= letter && letter < 0xe000; // half of a surrogate pair
            auto text = isHalf ? "" : std::filesystem::path(std::u32string(1, letter)).string();
            bool isAllowed = !isHalf && server::isDisplayable(text);
            // Index 0 stands for a missing glyph. Characters that the rule forbids pass without
            // one.
            EXPECT_TRUE(!isAllowed || FT_Get_Char_Index(font, letter)) << name << " lacks " << text;
        }
        FT_Done_Face(font);
    }
    FT_Done_FreeType(library);
    // The rule counts in tenths of a letter. It may be wrong by one letter.
    for (auto name : {"燈下黑", "WWWWWWWWWWWW", "Illumination's little hill", "★Ω★"})
        EXPECT_LT(vz::make<vz::Label>(name, vz::TextStyle{.size = 100})->size.w,
                  10.f * static_cast<float>(server::widthOf(name)) + 100)
            << name;
    // 😀 lies above 0xffff, where the loop doesn't reach.
    for (auto name : {"😀", "สวัสดี", "\u200b", "小明#Ff0000"}) // the last would be "小明" in the team's log
        EXPECT_FALSE(server::isDisplayable(name)) << name;
    for (auto name : {"ㄋㄧˇㄏㄠˇ", "≧▽≦", "◢燈◣Ⅱ", "小明#12"})
        EXPECT_TRUE(server::isDisplayable(name)) << name;
}

TEST(Profile, AcceptsOneValidPhoneNumber)
{
    // Without diamonds at first, the 100 at the end can only be the reward.
    Player player({.has = {{ITEM_DIAMOND_ENTRY, 0}}, .level = 12});
    auto isOffered = [] { return app.roleModel->conditionsTest(FUNCTION_PHONE_BIND, RoleModel::TellNothing).isOpen; };
    EXPECT_TRUE(isOffered());
    app.lang = "cn"; // a country with other phone numbers
    EXPECT_FALSE(isOffered());
    app.lang = "tw";
    // Ten characters, but only nine digits.
    player.opensPanel(CELL_PHONE_DIALOG).tapsPicture("ui/input").types("0912 34567");
    player.tapsPicture("btn_yellow");
    EXPECT_TRUE(player.sees("這個號碼不對")) << player.reads();
    player.tapsPicture("ui/close").opensPanel(CELL_PHONE_DIALOG).tapsPicture("ui/input").types("0912345678");
    player.tapsPicture("btn_yellow").waits(2);
    EXPECT_EQ(app.roleModel->getPhone(), "0912345678");
    EXPECT_EQ(player.owns(ITEM_DIAMOND_ENTRY), 100);
    EXPECT_FALSE(isOffered());
}

TEST(Profile, SchedulesMealNotificationsUnlessSwitchedOff)
{
    Player player;
    auto isScheduled = [&] { return player.logged().find("push: meal") != std::string::npos; };
    EXPECT_TRUE(isScheduled());
    player.opensPanel(PLAYER_INFO_SET_PANEL).waits(1).taps("手機別通知我").waits(1);
    EXPECT_TRUE(vz::Storage::get().isOn("PUSH_CLOSE_FLAG"));
    // The log still holds the entry from the first start, so the search after the restart must
    // begin here.
    size_t before = player.logged().size();
    player.restartsGame().signsIn();
    EXPECT_EQ(player.logged().find("push: meal", before), std::string::npos);
}
