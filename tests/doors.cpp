#include "app/manager/Dialogs.h"
#include "app/manager/Scene.h"
#include "app/manager/screens/home.h"
#include "app/models/RoleModel.h"
#include "app/models/home/Door.h"
#include "app/rules/openHours.h"
#include "app/views/home/FunctionWidget.h"
#include "player.h"
#include "table/functions.pb.h"
#include "table/tasks.pb.h"
#include "vz/Stage.h"
#include <gtest/gtest.h>

static void goHome(Player& player)
{
    for (int i = 0; i < 9 && (app.scene->getTopViewName() != HOME_VIEW.name || app.dialogs->getDialogOpened()); i++)
        player.goesBack().waits(.5);
}

/// What somebody sees changes with each tap: a screen, a dialog, or a word on what is missing.
TEST(Doors, EveryFunctionLeadsSomewhereOrSaysWhatIsMissing)
{
    constexpr int64_t NEVER = 255;
    for (int64_t level : {1, 25, 60}) {
        Player player({.level = level});
        std::vector<int64_t> functions;
        for (auto& row : app.configUtils->getTable<table::Function>())
            if (Door::has(row.entry()) && row.player_level() < NEVER && !app.role().isFunctionBlack(row.entry()))
                functions.push_back(row.entry());
        EXPECT_GT(functions.size(), 60u);
        for (int64_t function : functions) {
            SCOPED_TRACE(fmt::format("function {} at level {}", function, level));
            auto before = player.reads();
            auto top = app.scene->getTopViewName();
            Door::open(function);
            player.waits(.5);
            EXPECT_TRUE(app.scene->getTopViewName() != top || player.reads() != before);
            goHome(player);
            player.waits(3); // several say the same: the last word has gone by then
        }
    }
}

/// Whoever has come to a new level finds what he knows where it was.
TEST(Doors, NewIconsMoveNoOldOnes)
{
    std::map<int64_t, std::pair<vz::Vec2, int64_t>> places; // and since which level
    for (int64_t level : {3, 5, 6, 7, 8, 9, 10, 11, 12, 14, 15, 20, 26}) {
        Player player({.level = level});
        vz::Stage::get().root->find([&](vz::Node& node) {
            if (auto icon = dynamic_cast<home::FunctionWidget*>(&node)) {
                auto [known, isNew] = places.try_emplace(icon->row().entry(), icon->position, level);
                auto way = icon->position - known->second.first;
                EXPECT_LT(std::hypot(way.x, way.y), 1)
                    << text(icon->row().name()) << " from level " << known->second.second << " to " << level;
            }
            return false;
        });
    }
    EXPECT_GT(places.size(), 20u);
}

TEST(Doors, TheTablesNameNoUnknownPlace)
{
    Player player;
    auto isKnown = [](const std::string& where, int64_t extra) {
        return where == "0" || app.configUtils->getFunctionByEntry(functionOf(where, extra));
    };
    for (auto& row : app.configUtils->getTable<table::TaskInfo>())
        EXPECT_TRUE(isKnown(row.where(), row.extra())) << row.entry() << " " << row.where();
    for (auto& row : app.configUtils->getTable<table::CarnivalInfo>())
        EXPECT_TRUE(isKnown(row.where(), row.extra())) << row.entry() << " " << row.where();
}

TEST(Doors, ContestsKeepTheirHours)
{
    using modes::MineHours;
    constexpr int SUNDAY = 0, MONDAY = 1, SATURDAY = 6;
    struct
    {
        int week, hour, min;
        bool topFight;
        MineHours mine;
        bool halvane, bonus;
    } CASES[] = {
        {SUNDAY, 22, 59, true, MineHours::Open, false, false},
        {SUNDAY, 23, 0, false, MineHours::Counting, false, false},
        {SUNDAY, 23, 11, false, MineHours::Closed, false, false},
        {MONDAY, 8, 59, false, MineHours::Closed, false, false},
        {MONDAY, 9, 0, true, MineHours::Open, false, false},
        {SATURDAY, 23, 10, true, MineHours::Counting, false, false},
        {SATURDAY, 13, 59, true, MineHours::Open, true, true},
        {SATURDAY, 14, 0, true, MineHours::Open, true, false},
        {SATURDAY, 21, 59, true, MineHours::Open, true, true},
    };
    for (auto& each : CASES) {
        vz::Date date{.hour = each.hour, .min = each.min, .week = each.week};
        SCOPED_TRACE(fmt::format("day {} {}:{}", each.week, each.hour, each.min));
        EXPECT_EQ(modes::isTopFightOpen(date), each.topFight);
        EXPECT_EQ(modes::mineHours(date), each.mine);
        EXPECT_EQ(modes::isHalvaneOpen(date), each.halvane);
        EXPECT_EQ(modes::hasHalvaneBonus(date), each.bonus);
    }
    // The server counts a season's hours from its Monday; the card looks at the day and the hour.
    constexpr int64_t WEEK = 7 * 24;
    championship::Season season{0, WEEK * vz::HOUR};
    for (int hour = 0; hour < WEEK; hour++)
        EXPECT_EQ(modes::isTopFightOpen({.hour = hour % 24, .min = 30, .week = (MONDAY + hour / 24) % 7}),
                  season.isOpen(hour * vz::HOUR + vz::HOUR / 2))
            << hour;
}
