#include "server/developer.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/items.h"
#include "message/dev.pb.h"
#include "message/hero.pb.h"
#include "server/campaign.h"
#include "server/heroes.h"
#include "server/operators.h"
#include "table/growth.pb.h"
#include "table/heroes.pb.h"
#include "table/items.pb.h"
#include "table/player.pb.h"
#include "vz/Date.h"

namespace server {

namespace {

/// More than anybody needs to try something out: of a single item, such as gold, and of each when all are given.
constexpr int64_t MAX_OF_ONE = 100'000'000, MAX_OF_EACH = 100'000;

void changeLevel(Player& player, const msg::DevChangeLevelReq& request)
{
    player.changeInfo().set_level(std::clamp<int64_t>(request.level(), 1, tables().getPlayerMaxLevel()));
    player.changeInfo().set_xp(0);
}

void changeVip(Player& player, const msg::DevChangeVipReq& request)
{
    constexpr int64_t MAX_VIP = 15;
    player.changeInfo().set_vip(std::clamp<int64_t>(request.vip(), 0, MAX_VIP));
}

void giveItem(Player& player, const msg::DevGetItemReq& request)
{
    if (tables().getItemInfoByEntry(request.entry()))
        player.add(request.entry(), std::clamp<int64_t>(request.amount(), 0, MAX_OF_ONE));
}

void giveItems(Player& player, const msg::DevGetAllItemReq& request)
{
    for (auto& item : tables().getTable<table::ItemInfo>())
        player.add(item.entry(), std::clamp<int64_t>(request.amount(), 0, MAX_OF_EACH));
}

void giveHeroes(Player& player, const msg::DevGetAllHeroReq&)
{
    for (auto& hero : tables().getCanActiveHero())
        if (!player.hero(hero.entry()))
            player.addHero(hero.entry());
}

/// The hero's quality limits the grade.
bool hasNextGrade(const msg::HeroRecord& hero)
{
    auto quality = tables().getHeroQualityInfo(hero.entry(), hero.quality());
    return quality && tables().getHeroUpgradeInfo(quality->sub_entry(), hero.grade() + 1);
}

void raiseHeroes(Player& player, const msg::DevAllHeroMaxReq&)
{
    constexpr int64_t STARS = 5;
    for (auto& hero : *player.state.change<msg::QueryMyselfHeroRes>().mutable_heroes()) {
        hero.set_level(heroLevelCap(player));
        hero.set_star(STARS);
        while (hasNextGrade(hero))
            hero.set_grade(hero.grade() + 1);
    }
}

void supply(Player& player, const msg::DevSupplyReq&)
{
    constexpr int64_t AMOUNT = 500;
    for (int64_t item : {ITEM_ENERGY_ENTRY, ITEM_VITALITY_ENTRY})
        player.add(item, AMOUNT);
}

void passStages(Player& player, const msg::DevGetAllStageReq&)
{
    passAllStages(player);
}

/// Sets the clock forward to the next moment with that time of day, such as "18:30".
bool setTimeOfDay(Server& server, const std::string& clock)
{
    auto time = vz::timeOfDay(clock);
    if (!time || *time >= vz::DAY)
        return false;
    int64_t today = vz::startOfDay(server.now()) + *time;
    server.later(0, [&server, today] { // after this request
        server.setTime(today > server.now() ? today : today + vz::DAY);
        server.cut(); // clients get the new time when they sign in again
    });
    return true;
}

/// Sets the time of day, or runs an operator's command.
int runDeveloperCode(Player& player, const msg::DevCodeReq& request, msg::DevCodeRes& reply)
{
    constexpr std::string_view TIME = "time ", TIME_EXAMPLE = "time 18:30";
    auto& code = request.code();
    if (code.starts_with(TIME) && setTimeOfDay(player.server, code.substr(TIME.size())))
        reply.set_data("好了");
    else // the example follows whatever the command answers, because the operators' help doesn't name `time`
        reply.set_data(runCommand(player.server, code).append(TIME_EXAMPLE));
    return 0;
}

Feature feature(ALWAYS_OPEN, [] {
    forDevelopment(runDeveloperCode);
    command<msg::DevGetAllStageReq, msg::DevGetAllStageRes>(passStages);
    command<msg::DevChangeLevelReq, msg::DevChangeLevelRes>(changeLevel);
    command<msg::DevChangeVipReq, msg::DevChangeVipRes>(changeVip);
    command<msg::DevGetItemReq, msg::DevGetItemRes>(giveItem);
    command<msg::DevGetAllItemReq, msg::DevGetAllItemRes>(giveItems);
    command<msg::DevGetAllHeroReq, msg::DevGetAllHeroRes>(giveHeroes);
    command<msg::DevAllHeroMaxReq, msg::DevAllHeroMaxRes>(raiseHeroes);
    command<msg::DevSupplyReq, msg::DevSupplyRes>(supply);
});

}

}
