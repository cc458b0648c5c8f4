#include "app/manager/Dialogs.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/activities.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/items.h"
#include "app/manager/constants/tasks.h"
#include "app/manager/screens/home.h"
#include "app/models/RoleModel.h"
#include "app/models/home/Door.h"
#include "app/rules/openHours.h"
#include "app/views/home/FunctionWidget.h"
#include "message/activity.pb.h"
#include "message/arena.pb.h"
#include "message/escort.pb.h"
#include "message/pagoda.pb.h"
#include "message/recruit.pb.h"
#include "message/team.pb.h"
#include "message/trials.pb.h"
#include "message/wish.pb.h"
#include "save/championship.pb.h"
#include "save/halvane.pb.h"
#include "save/save.pb.h"
#include "table/functions.pb.h"
#include "table/tasks.pb.h"
#include "team_fight.h"
#include "vz/Sprite.h"
#include "vz/Stage.h"
#include <gmock/gmock.h>

static void goHome(Player& player)
{
    for (int i = 0; i < 9 && (app.scene->getTopViewName() != HOME_VIEW.name || app.dialogs->getDialogOpened()); i++)
        player.goesBack().waits(.5);
}

/// Each function opens a screen or a dialog, or says what is missing.
TEST(Doors, OpenAScreenOrSayWhatIsMissing)
{
    constexpr int64_t NEVER = 255; // the level of functions that aren't offered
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
            player.waits(3); // until the message has disappeared, because the next one may be the same
        }
    }
}

/// Icons must not move when a new level adds others.
TEST(Doors, KeepTheirIconsInPlaceOnNewLevels)
{
    std::map<int64_t, std::pair<vz::Vec2, int64_t>> icons; // position, and the first level with the icon
    for (int64_t level : {3, 5, 6, 7, 8, 9, 10, 11, 12, 14, 15, 20, 26}) {
        Player player({.level = level});
        vz::Stage::get().root->find([&](vz::Node& node) {
            if (auto icon = dynamic_cast<home::FunctionWidget*>(&node)) {
                auto [known, isNew] = icons.try_emplace(icon->row().entry(), icon->position, level);
                auto distance = icon->position - known->second.first;
                EXPECT_LT(std::hypot(distance.x, distance.y), 1)
                    << text(icon->row().name()) << " from level " << known->second.second << " to " << level;
            }
            return false;
        });
    }
    EXPECT_GT(icons.size(), 20u);
}

static std::vector<std::string> iconsWithDot()
{
    std::vector<std::string> names;
    vz::Stage::get().root->find([&](vz::Node& node) {
        if (auto icon = dynamic_cast<home::FunctionWidget*>(&node))
            for (auto& child : icon->children())
                if (auto dot = dynamic_cast<vz::Sprite*>(child.get()); dot && dot->path() == "ui/dot" && dot->visible)
                    names.push_back(text(icon->row().name()));
        return false;
    });
    return names;
}

/// Claims, draws and fights everything that is available once a day.
static void useUpTheDay(server::Player& role)
{
    constexpr int64_t OFTEN = 1000;
    constexpr int64_t POOLS[] = {1000, 2000, 4000};
    auto& state = role.state;
    role.add(ITEM_ENERGY_ENTRY, -role.amount(ITEM_ENERGY_ENTRY));
    role.changeDaily().set_buy_gold_times(1);
    state.change<save::Letters>().clear_unread();
    state.change<save::SignIn>().set_today(CHECKIN_COMPLETE);
    state.change<msg::DailyEnergyQueryRes>().mutable_award_status()->Resize(9, true);
    auto& pools = state.change<msg::QueryGachaRes>();
    pools.clear_gacha_info();
    for (int64_t entry : POOLS) {
        auto& pool = *pools.add_gacha_info();
        pool.set_entry(entry);
        pool.set_free_cd_time(role.server.now() + vz::DAY);
    }
    for (auto& [kind, draw] : *state.change<save::TimedDraws>().mutable_kinds())
        draw.set_free_used(1);
    state.change<msg::DipperQueryRes>().mutable_player()->set_dipper_times(OFTEN);
    state.change<msg::ArenaEnterRes>().mutable_player_stats()->set_rest_fight_times(0);
    state.change<msg::PagodaEnterRes>().set_rest_cnt(0);
    state.change<msg::TeamInfoRes>().set_rest_fight_times(0);
    state.change<msg::TransportEnterRes>().set_rest_gold_times(0);
    state.change<msg::TrialsQueryRes>().clear_trials();
    for (int kind = 1; kind <= 4; kind++) {
        auto& trial = *state.change<msg::TrialsQueryRes>().add_trials();
        trial.set_difficulty(1);
        trial.set_fight_times(OFTEN);
    }
    for (auto& chapter : *state.change<msg::QueryMyselfStageRes>().mutable_daily_chapter())
        chapter.set_challenge_cnt(0);
    state.change<save::Championship>().set_score(1000);
    state.change<save::Championship>().set_rest_fights(0);
    state.change<save::HalvaneFighter>().set_times(0);
}

static void claimTasks(server::Player& role)
{
    auto& activities = role.state.change<msg::QueryMyselfActivityRes>();
    for (auto& task : *activities.mutable_tasks())
        task.set_status(TASK_CLAIMED);
    for (auto& task : *activities.mutable_carnival())
        task.set_stats(TASK_CLAIMED);
    for (auto& day : *activities.mutable_login_accumulate())
        day.set_stats(TASK_CLAIMED);
}

/// Possible upgrades and purchases must not show a red dot on the home screen, and offers only until they are opened.
TEST(Doors, ShowNoDotsWhenTheDaysTasksAreDone)
{
    for (int64_t level : {20, 43, 60, 86}) {
        SCOPED_TRACE(level);
        Player player({.level = level, .prepare = [](server::Player& role) {
                           fillLineup(role);
                           useUpTheDay(role);
                       }});
        for (int i = 0; i < 20; i++) // each claimed task may unlock the next one
            player.changes(claimTasks);
        for (int64_t offer : {FUNCTION_GIFT_PACK, FUNCTION_KFJJ}) {
            Door::open(offer);
            player.waits(1);
            goHome(player);
        }
        player.waits(3);
        EXPECT_TRUE(app.roleModel->canHeroUpdate());
        EXPECT_THAT(iconsWithDot(), testing::IsEmpty());
    }
}

TEST(Doors, ExistForAllTasksInTheTables)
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

TEST(Doors, AgreeWithTheServerOnOpeningHours)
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
        EXPECT_EQ(modes::doHalvanePointsCountTwice(date), each.bonus);
    }
    // The server computes the hours from the start of the season, the client from day and hour. Both must agree.
    constexpr int64_t WEEK = 7 * 24;
    championship::Season season{0, WEEK * vz::HOUR};
    for (int hour = 0; hour < WEEK; hour++)
        EXPECT_EQ(modes::isTopFightOpen({.hour = hour % 24, .min = 30, .week = (MONDAY + hour / 24) % 7}),
                  season.isOpen(hour * vz::HOUR + vz::HOUR / 2))
            << hour;
}
