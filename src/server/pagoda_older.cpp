#include "server/pagoda_older.h"
#include "app/config/ConfigUtils.h"
#include "app/config/tables.h"
#include "app/manager/constants/items.h"
#include "save/pagoda.pb.h"
#include "server/developer.h"
#include "table/heroes.pb.h"
#include "table/towers.pb.h"
#include "vz/Date.h"

// The tower as it was before it had chapters. Only a server for development still has it.

namespace server {

namespace {

/// The boxes and the fast pass begin anew each day. The points stay.
auto& ownToday(Player& player)
{
    auto& own = player.state.change<save::OlderPagoda>();
    int64_t day = vz::startOfDay(player.server.now());
    if (own.day() != day) {
        own.set_day(day);
        own.clear_boxes();
        own.clear_has_passed();
    }
    return own;
}

int64_t highestFloor(Player& player)
{
    return player.state.get<save::Pagoda>().best();
}

/// The heroes of the day: each day the next five.
std::vector<int64_t> heroesOf(int64_t day)
{
    constexpr size_t SHOWN = 5;
    std::vector<int64_t> all;
    for (auto& hero : tables().getCanActiveHero())
        all.push_back(hero.entry());
    if (all.size() <= SHOWN)
        return all;
    std::ranges::rotate(all,
                        all.begin() + static_cast<ptrdiff_t>(static_cast<size_t>(day / vz::DAY) * SHOWN % all.size()));
    all.resize(SHOWN);
    return all;
}

/// How many floors can be passed at once: one for each hero of the day that the player has, and half of the highest
/// floor.
int64_t fastFloors(Player& player)
{
    return highestFloor(player) / 2 + std::ranges::count_if(heroesOf(ownToday(player).day()),
                                                            [&](int64_t hero) { return player.hero(hero) != nullptr; });
}

/// The older tower has no chapters, so its boxes are those of the first.
Prizes openBoxes(Player& player, int64_t boxes, int64_t (table::PagodaChapterInfo::*drop)() const)
{
    Prizes prizes;
    auto chapters = tables().getTable<table::PagodaChapterInfo>();
    for (int64_t n = 0; n < boxes && !chapters.empty(); n++)
        prizes.MergeFrom(roll(player.server, (chapters[0].*drop)(), player.level()));
    player.give(prizes);
    return prizes;
}

/// Once a day some floors can be passed without a fight.
int passFast(Player& player, const msg::PagodaFastPassReq&, msg::PagodaFastPassRes& reply)
{
    constexpr int64_t POINTS = 10; // for each floor
    auto& own = ownToday(player);
    int64_t floors = fastFloors(player);
    if (own.has_passed())
        return proto::ALREADY_DONE;
    if (floors == 0)
        return proto::NOT_YET;
    own.set_has_passed(true);
    own.set_points(own.points() + POINTS * floors);
    *reply.mutable_result() = openBoxes(player, floors, &table::PagodaChapterInfo::free_box_drop);
    reply.set_points(own.points());
    return 0;
}

Feature feature(ALWAYS_OPEN, [] { forDevelopment<msg::PagodaFastPassReq, msg::PagodaFastPassRes>(passFast); });

}

void fillOlderTower(Player& player, msg::PagodaEnterRes& reply)
{
    auto& own = ownToday(player);
    for (int64_t hero : heroesOf(own.day()))
        reply.add_today_unit(hero);
    reply.set_floor(highestFloor(player) + 1);
    reply.set_max_floor(highestFloor(player));
    reply.set_fast_floor(fastFloors(player));
    reply.set_box_open_num(own.boxes());
    reply.set_points(own.points());
}

int openOlderBoxes(Player& player, int64_t boxes, msg::PagodaBoxRes& reply)
{
    constexpr int64_t AT_ONCE = 100;
    auto& own = ownToday(player);
    if (boxes < 1 || boxes > AT_ONCE)
        return proto::NOT_FOUND;
    auto prices = tables().getVariable("PAGODA_BUY_BOX_COST").pairs();
    if (!player.pay({{ITEM_DIAMOND_ENTRY, priceOfMore(prices, own.boxes(), boxes)}}))
        return proto::NOT_ENOUGH;
    own.set_boxes(own.boxes() + boxes);
    *reply.mutable_result() = openBoxes(player, boxes, &table::PagodaChapterInfo::pay_box_drop);
    reply.set_box_open_times(own.boxes());
    return 0;
}

}
