#include "app/views/common/jumps.h"
#include "app/manager/App.h"
#include "app/manager/Scene.h"
#include "app/manager/constants/functions.h"
#include "app/manager/events/home.h"
#include "app/manager/screens.h"
#include "app/models/RoleModel.h"
#include "app/models/arena/ArenaModel.h"
#include "vz/Text.h"

namespace {

struct Target
{
    int64_t function; // whose lock counts
    const char* view;
};

const std::map<std::string_view, Target> PLACES{
    {"jumpToMelee", {FUNCTION_MELEE, "MeleeView"}},
    {"jumpToPagoda", {FUNCTION_PAGODA, "TempleView"}},
    {"jumpToRobHoly", {FUNCTION_ROB_HOLY_PALACE, "RobHolyEquipView"}},
    {"jumpToExplore", {FUNCTION_EXPLORE_PALACE, "ExploreViewNew"}},
    {"jumpToGuildGve", {FUNCTION_GUILD_GVE, "GveView"}},
    {"jumpToFriendSend", {FUNCTION_FRIEND, "FriendsView"}},
    {"jumpToTavern", {FUNCTION_CARD, "RecruitView"}},
    {"jumpToHero", {FUNCTION_HERO, "NewHeroListView"}},
};

/// Functions that aren't icons of the home screen but places of their own.
const std::map<int64_t, const char*> VIEWS{
    {FUNCTION_TOP_FIGHT, "TopFightView"},       {FUNCTION_DUNGEON, "DungeonView"},
    {FUNCTION_TOWER, "InfiniteView"},           {FUNCTION_BOT, "BotView"},
    {FUNCTION_HERO_STAR_UP, "NewHeroListView"}, {FUNCTION_HERO_FETTER, "NewHeroListView"},
    {FUNCTION_NEW_TAlENT, "NewHeroListView"},   {FUNCTION_GUILD_TECH, "GuildTechView"},
    {FUNCTION_HERO_BREAK, "NewHeroListView"},   {117, "LineView"},
};

void open(const char* view)
{
    app.scene->pushView(vz::Screen<>{view});
}

void jumpToFunction(int64_t function)
{
    auto view = VIEWS.find(function);
    if (view == VIEWS.end())
        app.events.dispatch(OPEN_FUNCTION, function);
    else if (app.roleModel->conditionsTest(function))
        open(view->second);
}

}

void jumpTo(std::string_view where, int64_t extra)
{
    constexpr std::string_view FUNCTION = "fun_";
    if (where == "jumpToLevel")
        return app.scene->pushView(LEVEL_VIEW, {.levelType = extra});
    if (where == "jumpToRecharge" || where == RECHARGE_VIEW.name)
        return app.scene->pushView(RECHARGE_VIEW, 2);
    if (where == "jumpToPointGold")
        return app.scene->openPanel(GOLD_POINTING_DIALOG);
    if (where == "jumpToArena")
        return app.roleModel->conditionsTest(FUNCTION_ARENA) ? ArenaModel::enter() : void();
    if (where.starts_with(FUNCTION))
        return jumpToFunction(static_cast<int64_t>(vz::toNumber(where.substr(FUNCTION.size())).value_or(0)));
    auto place = PLACES.find(where);
    if (place != PLACES.end() && app.roleModel->conditionsTest(place->second.function))
        open(place->second.view);
}
