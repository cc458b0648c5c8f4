#include "app/models/home/Door.h"
#include "app/manager/App.h"
#include "app/manager/constants/functions.h"
#include "app/manager/constants/words.h"
#include "app/manager/toast.h"
#include "app/models/RoleBase.h"
#include "app/rules/battlefield.h"
#include "vz/Log.h"
#include "vz/Text.h"

namespace {

auto& doors()
{
    static std::unordered_map<int64_t, std::function<void()>> doors;
    return doors;
}

}

Door::Door(int64_t function, std::function<void()> open)
{
    if (!doors().emplace(function, std::move(open)).second)
        vz::logError("Two doors lead to function {}", function);
}

std::span<const int64_t> modesOf(int64_t hub)
{
    static const std::map<int64_t, std::vector<int64_t>> HUBS{
        {FUNCTION_TRAIN,
         {FUNCTION_ARENA, FUNCTION_ROB_HOLY_PALACE, FUNCTION_PAGODA, FUNCTION_RESOURCE, FUNCTION_BOT, FUNCTION_TEAM,
          FUNCTION_MELEE, FUNCTION_EXPLORE_PALACE, FUNCTION_DUNGEON, FUNCTION_TOWER, FUNCTION_DAILY_TRAIN}},
        {FUNCTION_INTER_SERVICE, {FUNCTION_TEAM, FUNCTION_TRANSPORT, FUNCTION_LADDER_PVP, FUNCTION_BATTLEFIELD}},
        {FUNCTION_PVP_SELECT, {FUNCTION_TOP_FIGHT, FUNCTION_MINE_NORMAL, FUNCTION_HALVANE, FUNCTION_ARENA}},
    };
    auto found = HUBS.find(hub);
    return found == HUBS.end() ? std::span<const int64_t>() : found->second;
}

/// A hub exists as soon as one of its modes does.
bool Door::has(int64_t function)
{
    auto modes = modesOf(function);
    return doors().contains(function) && (modes.empty() || std::ranges::any_of(modes, &Door::has));
}

bool Door::open(int64_t function)
{
    if (!has(function))
        return false;
    bool isUnlocked = app.role().conditionsTest(function).isOpen; // if not, this also tells the player why
    bool isClosedByOperators = app.role().isFunctionBlack(function);
    if (!isUnlocked || isClosedByOperators)
        return false;
    doors().at(function)();
    return true;
}

int64_t functionOf(std::string_view where, int64_t extra)
{
    constexpr std::string_view FUNCTION = "fun_";
    constexpr int64_t DREAMS = 2, DAILY_STAGES = 4; // values of `extra`
    static const std::map<std::string_view, int64_t> PLACES{
        {"jumpToArena", FUNCTION_ARENA},       {"jumpToExplore", FUNCTION_EXPLORE_PALACE},
        {"jumpToFriendSend", FUNCTION_FRIEND}, {"jumpToGuildGve", FUNCTION_GUILD_GVE},
        {"jumpToHero", FUNCTION_HERO},         {"jumpToMelee", FUNCTION_MELEE},
        {"jumpToPagoda", FUNCTION_PAGODA},     {"jumpToPointGold", FUNCTION_GOLD_GIVE},
        {"jumpToRecharge", FUNCTION_RECHARGE}, {"jumpToRobHoly", FUNCTION_ROB_HOLY_PALACE},
        {"jumpToTavern", FUNCTION_CARD},
    };
    if (where == "jumpToLevel")
        return extra == DREAMS ? FUNCTION_ELITE : extra == DAILY_STAGES ? FUNCTION_RESOURCE : FUNCTION_LEVEL;
    if (where.starts_with(FUNCTION))
        return static_cast<int64_t>(vz::toNumber(where.substr(FUNCTION.size())).value_or(0));
    auto place = PLACES.find(where);
    return place == PLACES.end() ? 0 : place->second;
}

void jumpTo(std::string_view where, int64_t extra)
{
    int64_t function = functionOf(where, extra);
    if (app.role().isFunctionBlack(function))
        return toast(WORD_NOT_OPEN);
    Door::open(function);
}
